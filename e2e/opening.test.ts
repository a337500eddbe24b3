import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import { journey } from './harness.ts';

journey('a first script is retried if it fails to load; after that, the page shows an error', async (world) => {
  const page = await world.visitor('Guest', '/manifest.webmanifest');
  const script = /\/assets\/index-[\w-]+\.js$/;
  let lost = 0;
  await page.route(script, (route) => (++lost > 2 ? route.continue() : route.abort()));
  await page.goto('/');
  await page.getByRole('heading').first().waitFor();
  expect(lost).toBe(3);

  await page.unroute(script);
  for (const missing of [script, /\/assets\/interface-[\w-]+\.js$/]) {
    await page.route(missing, (route) => route.abort());
    await page.reload();
    await page.getByText('Não foi possível conectar ao Orvik.').waitFor();
    await page.unroute(missing);
    // The first script keeps trying to load the others.
    if (missing === script) await page.getByRole('button', { name: 'Tentar novamente' }).click();
    await page.getByRole('heading').first().waitFor();
  }
  // The app reports each failure.
  world.errors.length = 0;
});

journey('the first screen appears in the user’s language at once', async (world) => {
  const page = await world.visitor('Guest', '/manifest.webmanifest', { locale: 'ja-JP' });
  await page.route('**/i18n/*.json*', async (route) => {
    await sleep(1_500);
    await route.continue();
  });
  await page.goto('/', { waitUntil: 'commit' });
  expect(await page.getByRole('navigation').first().innerText()).toContain('ランキング');
});

journey('the launch film plays until the user taps, but not after a reload', async (world) => {
  // Starts with a small page, because in a new browser the first script takes as long as on a slow connection.
  const page = await world.visitor('Guest', '/manifest.webmanifest', { reducedMotion: 'no-preference' });
  // Browsers paint nothing before the style sheet has loaded. The launch film's dark background must already be there,
  // or a light page flashes.
  const unpainted = await page.context().newPage();
  await unpainted.route(/\.css$/, () => {});
  await unpainted.goto('/', { waitUntil: 'commit' });
  await unpainted.locator('#launch').waitFor({ state: 'attached' });
  await unpainted.close();
  await page.goto('/', { waitUntil: 'commit' });
  const film = page.locator('video');
  const position = () => film.evaluate((video: HTMLVideoElement) => video.currentTime);
  await expect.poll(position, { timeout: 10_000 }).toBeGreaterThan(0);
  await page.getByRole('heading', { includeHidden: true }).first().waitFor({ state: 'attached' });
  await film.click();
  await film.waitFor({ state: 'detached' });
  await page.reload();
  await page.getByRole('heading').first().waitFor();
  expect(await film.count()).toBe(0);
});
