import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import type { Readable } from 'node:stream';
import { vi } from 'vitest';
import { findControl, type JourneyPage, patience } from './journey_page.ts';

const responseTimeout = 20_000;

/**
 * A page in WebKitGTK, whose engine all browsers on iPhones share, driven over W3C WebDriver. Playwright's own WebKit
 * can't be installed from a package registry.
 *
 * This build has no WebRTC and no camera, so lives, calls and recordings can't be tested in it.
 */
export class WebKitPage implements JourneyPage {
  private constructor(
    private readonly address: string,
    private readonly programs: readonly ChildProcess[],
  ) {}

  /** `browser` is the path of WebKitGTK's MiniBrowser. */
  static async open(browser: string, { width = 390, height = 844 } = {}): Promise<WebKitPage> {
    // A window can't be as narrow as a phone, so the page fills a screen of that size. Xvfb picks a free display and
    // writes its number to the fourth stream.
    const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', `${width}x${height}x24`], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    const [display] = await once(screen.stdio[3] as Readable, 'data');
    const port = await freePort();
    const driver = spawn('WebKitWebDriver', [`--port=${port}`], {
      env: {
        ...process.env,
        DISPLAY: `:${String(display).trim()}`,
        // Shows pages in English on every machine. Another language would need its locale to be installed.
        LC_ALL: 'C.UTF-8',
        // Containers have neither a nested sandbox nor a graphics card.
        WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
        WEBKIT_DISABLE_DMABUF_RENDERER: '1',
      },
      stdio: 'ignore',
    });
    const programs = [driver, screen];
    const server = `http://127.0.0.1:${port}`;
    try {
      await vi.waitFor(() => send('GET', `${server}/status`), { timeout: patience });
      const options = { binary: browser, args: ['--automation', '--full-screen'] };
      const alwaysMatch = { browserName: 'MiniBrowser', 'webkitgtk:browserOptions': options };
      const { sessionId } = await send<{ sessionId: string }>('POST', `${server}/session`, {
        capabilities: { alwaysMatch },
      });
      const page = new WebKitPage(`${server}/session/${sessionId}`, programs);
      await page.send('POST', '/window/rect', { x: 0, y: 0, width, height });
      return page;
    } catch (error) {
      for (const program of programs) program.kill();
      throw error;
    }
  }

  async close(): Promise<void> {
    await this.send('DELETE', '').catch(() => {});
    for (const program of this.programs) program.kill();
  }

  async goto(url: string): Promise<void> {
    await this.send('POST', '/url', { url });
  }

  async reload(): Promise<void> {
    await this.send('POST', '/refresh', {});
  }

  async goBack(): Promise<void> {
    await this.run('history.back()');
  }

  async goForward(): Promise<void> {
    await this.run('history.forward()');
  }

  async run<T>(script: string): Promise<T> {
    return this.send('POST', '/execute/sync', { script, args: [] });
  }

  /**
   * Clicks the control with this text or label, like a user, because WebKit lets a page play sound only after a real
   * click. If there are several, takes the last one, which is on top.
   */
  async click(name: string): Promise<void> {
    // WebDriver refuses to click a control that is covered, for example by the launch film.
    await vi.waitFor(
      async () => {
        const control = await this.findControl(name);
        if (!control) throw new Error(`There is no “${name}” to click`);
        await this.send('POST', `/element/${elementId(control)}/click`, {});
      },
      { timeout: patience, interval: 100 },
    );
  }

  async type(selector: string, text: string): Promise<void> {
    const element = await vi.waitFor(
      () => this.send<object>('POST', '/element', { using: 'css selector', value: selector }),
      { timeout: patience, interval: 100 },
    );
    await this.send('POST', `/element/${elementId(element)}/value`, { text });
  }

  async screenshot(path: string): Promise<void> {
    // WebKit takes the screenshot with the next frame, but an idle page draws none. A flickering dot makes it draw.
    await this.run(`const dot = document.documentElement.appendChild(document.createElement('i'));
      dot.style.cssText = 'position: fixed; top: 0; left: 0; width: 1px; height: 1px; z-index: 9999';
      let frame = 0;
      const timer = setInterval(() => { dot.style.background = frame++ % 2 ? '#000' : '#111'; }, 30);
      setTimeout(() => { clearInterval(timer); dot.remove(); }, 1000);`);
    await writeFile(path, Buffer.from(await this.send<string>('GET', '/screenshot'), 'base64'));
  }

  private findControl(name: string): Promise<object | null> {
    return this.send('POST', '/execute/async', {
      script: `const [name, done] = arguments; (${findControl})(name).then(done);`,
      args: [name],
    });
  }

  private send<T>(method: string, path: string, body?: object): Promise<T> {
    return send(method, this.address + path, body);
  }
}

async function send<T>(method: string, url: string, body?: object): Promise<T> {
  const response = await fetch(url, {
    method,
    body: body && JSON.stringify(body),
    headers: { 'Content-Type': 'application/json' },
    signal: AbortSignal.timeout(responseTimeout),
  });
  const { value } = (await response.json()) as { value: T & { error?: string; message?: string } };
  if (value?.error) throw new Error(`${method} ${url}: ${value.error}: ${value.message}`);
  return value;
}

/** WebDriver names an element in an object with one fixed key. */
function elementId(element: object): string {
  return Object.values(element)[0];
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as { port: number };
  server.close();
  await once(server, 'close');
  return port;
}
