import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, type CDPSession, chromium, type Page } from 'playwright-core';
import { testBrowser } from '../test_browser.ts';
import type { Backend } from './backend.ts';

export const visitorEmail = 'ana@orvik.test';

/** A signed-in user with a phone, who has the app in the browser's cache. */
export class Visitor {
  private constructor(
    private readonly context: BrowserContext,
    private readonly profile: string,
  ) {}

  static async arrive({ address }: Backend): Promise<Visitor> {
    // Only a persistent profile caches compiled scripts, as phones do.
    const profile = await mkdtemp(join(tmpdir(), 'orvik-bench-'));
    const context = await chromium.launchPersistentContext(profile, {
      executablePath: testBrowser.executablePath,
      args: [
        '--autoplay-policy=no-user-gesture-required',
        '--disable-quic',
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
      ],
      baseURL: address,
      locale: 'pt-BR',
      viewport: { width: 390, height: 844 },
      isMobile: true,
      hasTouch: true,
    });
    const visitor = new Visitor(context, profile);
    const page = await visitor.open('/perfil');
    await page.getByRole('button', { name: 'Entrar no Orvik' }).click();
    await page.getByLabel('E-mail', { exact: true }).fill(visitorEmail);
    await page.getByLabel('Senha', { exact: true }).fill('orvik1234');
    await page.getByRole('button', { name: 'Entrar no Orvik' }).click();
    await page.getByText('Ana Beatriz').first().waitFor();
    await page.close();
    return visitor;
  }

  /** Opens a page in a new tab. */
  async open(path: string, prepare?: (page: Page) => Promise<unknown>): Promise<Page> {
    const page = await this.context.newPage();
    await prepare?.(page);
    await page.goto(path, { waitUntil: 'commit' });
    return page;
  }

  devTools(page: Page): Promise<CDPSession> {
    return this.context.newCDPSession(page);
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.context.close();
    await rm(this.profile, { recursive: true, force: true, maxRetries: 5 });
  }
}
