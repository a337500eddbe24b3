import { chromium, type Page } from 'playwright-core';
import { createServer } from 'vite';
import { testBrowser } from './test_browser.ts';

/**
 * Opens a page in headless Chromium that can import the project's modules, so that artwork is drawn with the same
 * canvas as in the app: `page.evaluate((path) => import(path), '/tools/some_art.ts')`.
 */
export async function withDrawingPage<T>(work: (page: Page) => Promise<T>, browserArgs: string[] = []): Promise<T> {
  const server = await createServer({
    configFile: false,
    logLevel: 'error',
    server: { port: 0, hmr: false, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  await server.listen();
  const browser = await chromium.launch({ executablePath: testBrowser.executablePath, args: browserArgs });
  try {
    const page = await browser.newPage();
    await page.route('**/blank', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
    await page.goto(`${server.resolvedUrls!.local[0]}blank`);
    return await work(page);
  } finally {
    await browser.close();
    await server.close();
  }
}
