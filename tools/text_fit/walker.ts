import { join } from 'node:path';
import type { BrowserContext, Locator, Page } from 'playwright-core';
import type { Backend } from '../bench/backend.ts';
import { findMisfits } from './cut_texts.ts';
import type { Way } from './views.ts';

/** Uses the app in one language on a small phone. Buttons and fields are identified by their source texts. */
export class Walker {
  /** Texts that don't fit, with the views where they were found. */
  readonly misfits = new Map<string, string[]>();
  readonly unreached: string[] = [];
  views = 0;

  constructor(
    readonly page: Page,
    private readonly table: Readonly<Record<string, string>>,
    private readonly pictures: string | undefined,
  ) {}

  static async arrive(context: BrowserContext, table: Record<string, string>, pictures?: string): Promise<Walker> {
    context.setDefaultTimeout(8_000);
    // esbuild adds calls of this helper to functions, but the page doesn't have it.
    await context.addInitScript('globalThis.__name = (named) => named');
    return new Walker(await context.newPage(), table, pictures);
  }

  read(source: string): string {
    return this.table[source] ?? source;
  }

  async open(path: string): Promise<void> {
    await this.page.goto(path);
    await this.settle();
  }

  /** Presses the elements with these texts, one after another. */
  async press(...sources: string[]): Promise<void> {
    for (const source of sources) {
      const name = this.read(source).replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
      // Prefers an exact match, then one at the start of the name, then one anywhere.
      const wanted = [`^${name}$`, `^${name}`, name].map((pattern) => this.pressable(new RegExp(pattern)));
      await wanted.at(-1)!.waitFor();
      const counts = await Promise.all(wanted.map((found) => found.count()));
      await wanted[counts.findIndex((count) => count > 0)]!.click();
      await this.settle();
    }
  }

  private pressable(name: RegExp): Locator {
    const roles = ['button', 'tab', 'link', 'menuitem', 'radio', 'switch', 'combobox'] as const;
    const [first, ...others] = roles.map((role) => this.page.getByRole(role, { name }));
    const found = others.reduce((found, other) => found.or(other), first!);
    return found.filter({ visible: true }).first();
  }

  async fill(source: string, text: string): Promise<void> {
    await this.page.getByLabel(this.read(source), { exact: true }).first().fill(text);
  }

  async back(): Promise<void> {
    await this.page.keyboard.press('Escape');
    await this.settle();
  }

  /** Records texts that don't fit on the current page. */
  async look(name: string): Promise<void> {
    if (this.pictures) await this.page.screenshot({ path: join(this.pictures, `${name}.png`) });
    this.views += 1;
    for (const { fault, text, place } of await this.page.evaluate(findMisfits, Object.values(this.table))) {
      const misfit = `${fault}: ${JSON.stringify(text.slice(0, 100))} in ${place}`;
      this.misfits.set(misfit, [...new Set([...(this.misfits.get(misfit) ?? []), name])]);
    }
  }

  /** Follows one path through the app. If it fails, it is reported and the others continue. */
  async visit(way: Way, backend: Backend): Promise<void> {
    try {
      await way(this, backend);
    } catch (error) {
      this.unreached.push(`${this.page.url()}: ${String(error).replace(/\s+/g, ' ').slice(0, 200)}`);
    }
  }

  async signIn(email: string, password: string): Promise<void> {
    await this.open('/transmitir');
    await this.fill('E-mail', email);
    await this.fill('Senha', password);
    await this.press('Entrar no Orvik');
    await this.page.getByLabel(this.read('Senha'), { exact: true }).waitFor({ state: 'detached' });
  }

  /** Waits for responses and animations. */
  private async settle(): Promise<void> {
    await this.page.waitForTimeout(700);
  }
}
