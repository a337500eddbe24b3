import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type RunningServer, startServer } from '../backend/server.ts';
import { testBrowser } from '../tools/test_browser.ts';
import { watchOpenThings } from './open_things.ts';

/** Longer than anything takes on a busy machine, shorter than a journey may last: what is missing is named. */
const patience = 30_000;
const longestWalk = 170_000;
const password = 'orvik1234';

const phone: BrowserContextOptions = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
export const desktop: BrowserContextOptions = { viewport: { width: 1280, height: 800 } };

/** The built app with a back-end and a browser of its own, and everybody who takes part in a journey. */
export class World {
  private readonly people = new Map<string, Page>();
  /** Programs must not fail unnoticed, even where the page goes on. */
  readonly errors: string[] = [];

  private constructor(
    private server: RunningServer,
    private readonly browser: Browser,
    private readonly keepIn: string,
  ) {}

  static async open(): Promise<World> {
    const keepIn = await mkdtemp(join(tmpdir(), 'orvik-journey-'));
    const [server, browser] = await Promise.all([startBackend(0, keepIn), chromium.launch(testBrowser)]);
    return new World(server, browser, keepIn);
  }

  get address(): string {
    return this.server.address;
  }

  get service() {
    return this.server.service;
  }

  /** Somebody with a browser, on the given page of the app. */
  async visitor(name: string, path = '/', options: BrowserContextOptions = phone): Promise<Page> {
    const context = await this.browser.newContext({
      baseURL: this.address,
      locale: 'pt-BR',
      // The same clocks, wherever the tests run.
      timezoneId: 'UTC',
      permissions: ['camera', 'microphone'],
      // Without the launch film.
      reducedMotion: 'reduce',
      ...options,
    });
    context.setDefaultTimeout(patience);
    await context.addInitScript(leaveTheBeat);
    await context.addInitScript(watchOpenThings);
    const page = await context.newPage();
    page.on('pageerror', (error) => this.errors.push(`${name}: ${error.stack ?? error.message}`));
    page.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) this.errors.push(`${name}: ${message.text()}`);
    });
    this.people.set(name, page);
    await page.goto(path, { waitUntil: 'commit' });
    return page;
  }

  /** A sample person, signed in, on a page that needs an account. */
  async member(firstName: string, path: string, options?: BrowserContextOptions): Promise<Page> {
    const page = await this.visitor(firstName, path, options);
    const email = page.getByLabel('E-mail', { exact: true });
    const enter = page.getByRole('button', { name: 'Entrar no Orvik' });
    // Some pages show the form at once, others first say that they are for members.
    await email.or(enter).first().waitFor();
    if (!(await email.isVisible())) await enter.click();
    await signIn(page, firstName);
    return page;
  }

  /** One of the back-end's test hooks. */
  async dev(hook: string, body: object): Promise<void> {
    const headers = { 'Content-Type': 'application/json' };
    const answer = await fetch(`${this.address}/dev${hook}`, { method: 'POST', headers, body: JSON.stringify(body) });
    expect(answer.status).toBe(200);
  }

  /** Moves the back-end's time forward: what falls due until then happens at once. */
  passTime(milliseconds: number): void {
    this.server.service.clock.shift(milliseconds);
  }

  /** The back-end goes and comes back under the same address. */
  async restartServer(): Promise<void> {
    const port = Number(new URL(this.address).port);
    await this.server.close();
    this.server = await startBackend(port, this.keepIn);
  }

  /** What everybody saw at the end, for whoever looks into a failure. */
  async photograph(): Promise<string> {
    const folder = await mkdtemp(join(tmpdir(), 'orvik-failure-'));
    const shots = [...this.people].map(([name, page]) =>
      page.screenshot({ path: join(folder, `${name}.png`), timeout: 5_000 }).catch(() => {}),
    );
    await Promise.all(shots);
    return folder;
  }

  async close(): Promise<void> {
    await this.browser.close();
    await this.server.close();
    await rm(this.keepIn, { recursive: true });
  }
}

/**
 * Runs in the page before the app. The browser's microphone beeps twice a second, and so often voices are measured: some
 * would be found silent for ever.
 */
function leaveTheBeat(): void {
  const begin = window.setInterval as (run: TimerHandler, time?: number, ...rest: unknown[]) => number;
  const uneven = (run: TimerHandler, time?: number, ...rest: unknown[]) =>
    begin(run, time === 500 ? 430 : time, ...rest);
  Object.assign(window, { setInterval: uneven });
}

/** A sample person fills in the form that is there. */
export async function signIn(page: Page, firstName: string): Promise<void> {
  await page.getByLabel('E-mail', { exact: true }).fill(`${firstName}@orvik.test`);
  await page.getByLabel('Senha', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Entrar no Orvik' }).click();
}

/** Only who takes part in a journey speaks in it. */
async function startBackend(port: number, keepIn: string): Promise<RunningServer> {
  const server = await startServer({ port, keepIn, quiet: true, app: process.env.DIST });
  server.service.audience = false;
  return server;
}

/** Before the test's own limit, so that there is time for pictures of what it hangs on. */
async function tooLong(): Promise<never> {
  await sleep(longestWalk, undefined, { ref: false });
  throw new Error(`This takes longer than ${longestWalk / 1000} seconds`);
}

/** One main road through the app, from end to end. */
export function journey(name: string, walk: (world: World) => Promise<void>): void {
  test(name, async () => {
    const world = await World.open();
    try {
      await Promise.race([walk(world), tooLong()]);
      expect(world.errors).toEqual([]);
    } catch (error) {
      console.error(`What was seen last: ${await world.photograph()}`, ...world.errors);
      throw error;
    } finally {
      await world.close();
    }
  });
}
