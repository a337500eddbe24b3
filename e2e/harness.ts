import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { type RunningServer, startServer } from '../backend/server.ts';
import type { JsonMap } from '../src/data/json.ts';
import { testBrowser } from '../tools/test_browser.ts';
import { type IPhoneOptions, imitateIPhone, safari } from './iphone/imitate_iphone.ts';
import { MediaServer } from './livekit_server/media_server.ts';
import { watchOpenResources } from './open_resources.ts';
import { type Devices, giveDevices, rememberPlayers } from './seen_and_heard.ts';

/**
 * Longer than any step on a busy machine, but shorter than a whole journey, so that the error names the missing
 * element.
 */
const stepTimeout = 30_000;
const journeyTimeout = 170_000;
const password = 'orvik1234';

export const phone: BrowserContextOptions = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
export const desktop: BrowserContextOptions = { viewport: { width: 1280, height: 800 } };

/**
 * `devices`: a simulated camera and microphone that other users' browsers can recognise. `iphone`: the browser behaves
 * like Safari on an iPhone (see iphone/README.md).
 */
type PersonOptions = BrowserContextOptions & { devices?: Devices; iphone?: IPhoneOptions };

/** The front camera is green, like Chromium's fake camera. */
const devicesOfIPhone: Devices = { cameras: ['green', 'blue'], microphones: ['low'] };

/** The built app with its own back-end and browser, and all users of a journey. */
export class World {
  private readonly people = new Map<string, Page>();
  /** Uncaught errors of all pages. They fail the journey even if the page continues. */
  readonly errors: string[] = [];

  private constructor(
    private server: RunningServer,
    private readonly browser: Browser,
    private readonly stateFolder: string,
    private readonly mediaServer: MediaServer | undefined,
  ) {}

  static async open(overLiveKit: boolean): Promise<World> {
    const stateFolder = await mkdtemp(join(tmpdir(), 'orvik-journey-'));
    const mediaServer = overLiveKit ? await MediaServer.start() : undefined;
    for (const [name, value] of Object.entries(mediaServer?.environment ?? {})) vi.stubEnv(name, value);
    const [server, browser] = await Promise.all([startBackend(0, stateFolder), chromium.launch(testBrowser)]);
    return new World(server, browser, stateFolder, mediaServer);
  }

  /** Only in journeys over LiveKit. */
  get media(): MediaServer {
    return this.mediaServer!;
  }

  get address(): string {
    return this.server.address;
  }

  get service() {
    return this.server.service;
  }

  /** Opens a page of the app in a new browser context. */
  async visitor(name: string, path = '/', { devices, iphone, ...options }: PersonOptions = phone): Promise<Page> {
    const imitated = iphone ?? (process.env.IPHONE ? {} : undefined);
    const context = await this.browser.newContext({
      baseURL: this.address,
      locale: 'pt-BR',
      // Makes times independent of the machine.
      timezoneId: 'UTC',
      permissions: ['camera', 'microphone'],
      // Skips the launch film.
      reducedMotion: 'reduce',
      ...options,
      ...(imitated && safari),
    });
    context.setDefaultTimeout(stepTimeout);
    await context.addInitScript(rememberPlayers);
    if (imitated) {
      await giveDevices(context, { ...devicesOfIPhone, ...devices, ofPhone: true });
      await imitateIPhone(context, imitated);
    } else if (devices) await giveDevices(context, devices);
    await context.addInitScript(shiftHalfSecondTimers);
    await context.addInitScript(watchOpenResources);
    const page = await context.newPage();
    page.on('pageerror', (error) => this.errors.push(`${name}: ${error.stack ?? error.message}`));
    page.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) this.errors.push(`${name}: ${message.text()}`);
    });
    this.people.set(name, page);
    await page.goto(path, { waitUntil: 'commit' });
    return page;
  }

  /** Signs in as a sample person, on a page that requires an account. */
  async member(firstName: string, path: string, options?: PersonOptions): Promise<Page> {
    const page = await this.visitor(firstName, path, options);
    const email = page.getByLabel('E-mail', { exact: true });
    const enter = page.getByRole('button', { name: 'Entrar no Orvik' });
    // Some pages show the sign-in form directly, others a button that leads to it.
    await email.or(enter).first().waitFor();
    if (!(await email.isVisible())) await enter.click();
    await signIn(page, firstName);
    return page;
  }

  /** Calls a test hook of the back-end. */
  async dev(hook: string, body: object): Promise<JsonMap> {
    const headers = { 'Content-Type': 'application/json' };
    const response = await fetch(`${this.address}/dev${hook}`, { method: 'POST', headers, body: JSON.stringify(body) });
    expect(response.status).toBe(200);
    return response.json();
  }

  /** Moves the back-end's clock forward. Everything that becomes due runs at once. */
  passTime(milliseconds: number): void {
    this.server.service.clock.shift(milliseconds);
  }

  /** Returns a function that tells how many diamonds a sample person has received or spent (negative) since this call. */
  watchDiamonds(firstName: string): () => bigint {
    const { id } = this.service.people.findByEmail(`${firstName}@orvik.test`)!;
    const balance = () => this.service.wallets.diamonds.balance(id);
    const start = balance();
    return () => balance() - start;
  }

  /** Restarts the back-end on the same port. */
  async restartServer(): Promise<void> {
    const port = Number(new URL(this.address).port);
    await this.server.close();
    this.server = await startBackend(port, this.stateFolder);
  }

  /** Takes screenshots of all pages, to explain a failure. */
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
    await this.mediaServer?.close();
    vi.unstubAllEnvs();
    await rm(this.stateFolder, { recursive: true });
  }
}

/**
 * Runs in the page before the app. Chromium's fake microphone beeps twice a second. The app measures voices at the same
 * interval, so it could miss every beep; this shifts the interval.
 */
function shiftHalfSecondTimers(): void {
  const begin = window.setInterval as (run: TimerHandler, time?: number, ...rest: unknown[]) => number;
  const uneven = (run: TimerHandler, time?: number, ...rest: unknown[]) =>
    begin(run, time === 500 ? 430 : time, ...rest);
  Object.assign(window, { setInterval: uneven });
}

/** Fills in the sign-in form for a sample person. */
export async function signIn(page: Page, firstName: string): Promise<void> {
  await page.getByLabel('E-mail', { exact: true }).fill(`${firstName}@orvik.test`);
  await page.getByLabel('Senha', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Entrar no Orvik' }).click();
}

/** Starts a back-end without simulated users. */
export async function startBackend(port = 0, stateFolder?: string): Promise<RunningServer> {
  const server = await startServer({ port, stateFolder, quiet: true, app: process.env.DIST });
  server.service.audience = false;
  return server;
}

/** Shorter than the test's timeout, to leave time for screenshots. */
async function failAfterTimeout(): Promise<never> {
  await sleep(journeyTimeout, undefined, { ref: false });
  throw new Error(`This takes longer than ${journeyTimeout / 1000} seconds`);
}

/** An end-to-end test of a main use case. With `overLiveKit`, lives use a LiveKit server instead of the relay. */
export function journey(name: string, walk: (world: World) => Promise<void>, { overLiveKit = false } = {}): void {
  test(name, async () => {
    const world = await World.open(overLiveKit);
    try {
      await Promise.race([walk(world), failAfterTimeout()]);
      expect(world.errors).toEqual([]);
    } catch (error) {
      console.error(`What was seen last: ${await world.photograph()}`, ...world.errors);
      throw error;
    } finally {
      await world.close();
    }
  });
}
