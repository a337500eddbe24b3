import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { WebSocket } from 'ws';
import { testBrowser } from '../test_browser.ts';

// biome-ignore lint/suspicious/noExplicitAny: the type depends on the command that was sent
type Result = any;

/**
 * Controls Chromium through its DevTools protocol, without Playwright. With Playwright, the browser parses each script
 * twice, which costs more than the time to be measured.
 */
export class PlainBrowser {
  private readonly waiting = new Map<number, { resolve(response: Result): void; reject(error: Error): void }>();
  private readonly listeners = new Set<(method: string, params: Result, session: string | undefined) => void>();
  private lastId = 0;

  private constructor(
    private readonly process: ChildProcess,
    private readonly profile: string,
    private readonly socket: WebSocket,
  ) {
    socket.on('message', (data) => {
      const { id, result, error, method, params, sessionId } = JSON.parse(String(data));
      if (id === undefined) {
        for (const listener of this.listeners) listener(method, params, sessionId);
        return;
      }
      const call = this.waiting.get(id);
      this.waiting.delete(id);
      if (error) call?.reject(new Error(error.message));
      else call?.resolve(result);
    });
  }

  static async start(): Promise<PlainBrowser> {
    const profile = await mkdtemp(join(tmpdir(), 'orvik-bench-'));
    const args = [
      '--headless=new',
      '--remote-debugging-port=0',
      `--user-data-dir=${profile}`,
      '--no-first-run',
      '--accept-lang=pt-BR',
    ];
    if (process.getuid?.() === 0) args.push('--no-sandbox');
    const child = spawn(testBrowser.executablePath, [...args, ...testBrowser.args, 'about:blank'], {
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    for await (const line of createInterface({ input: child.stderr! })) {
      const address = /^DevTools listening on (.*)$/.exec(line)?.[1];
      if (!address) continue;
      child.stderr!.resume();
      const socket = new WebSocket(address);
      await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject));
      return new PlainBrowser(child, profile, socket);
    }
    throw new Error('The browser did not start');
  }

  /** Opens an empty page without cache and session. */
  async openFresh(): Promise<PlainPage> {
    const { browserContextId } = await this.send('Target.createBrowserContext');
    const { targetId } = await this.send('Target.createTarget', { url: 'about:blank', browserContextId });
    const { sessionId } = await this.send('Target.attachToTarget', { targetId, flatten: true });
    return {
      send: (method, params) => this.send(method, params, sessionId),
      event: (name, matches) =>
        new Promise((resolve) => {
          const listener = (method: string, params: Result, session: string | undefined) => {
            if (session !== sessionId || method !== name || !matches(params)) return;
            this.listeners.delete(listener);
            resolve(params);
          };
          this.listeners.add(listener);
        }),
      close: () => this.send('Target.disposeBrowserContext', { browserContextId }),
    };
  }

  private send(method: string, params: object = {}, sessionId?: string): Promise<Result> {
    const id = ++this.lastId;
    this.socket.send(JSON.stringify({ id, method, params, sessionId }));
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }));
  }

  async [Symbol.asyncDispose](): Promise<void> {
    const ended = new Promise((resolve) => this.process.once('exit', resolve));
    await this.send('Browser.close').catch(() => {});
    await ended;
    await rm(this.profile, { recursive: true, force: true, maxRetries: 5 });
  }
}

export interface PlainPage {
  send(method: string, params?: object): Promise<Result>;
  /** Resolves with the next event of this name that matches. */
  event(name: string, matches: (params: Result) => boolean): Promise<Result>;
  close(): Promise<unknown>;
}
