import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import { journey } from './harness.ts';

journey(
  'a first script that is lost on its way is asked for again; when that doesn’t help, the page says so',
  async (world) => {
    const page = await world.visitor('Guest', '/manifest.webmanifest');
    const script = /\/assets\/index-[\w-]+\.js$/;
    let lost = 0;
    await page.route(script, (route) => (++lost > 2 ? route.continue() : route.abort()));
    await page.goto('/');
    await page.getByRole('heading').first().waitFor();
    expect(lost).toBe(3);

    await page.unroute(script);
    await page.route(script, (route) => route.abort());
    await page.reload();
    await page.getByText('Não foi possível conectar ao Orvik.').waitFor();
    await page.unroute(script);
    await page.getByRole('button', { name: 'Tentar novamente' }).click();
    await page.getByRole('heading').first().waitFor();
  },
);

journey('nobody sees the app in Portuguese first who reads something else', async (world) => {
  const page = await world.visitor('Guest', '/manifest.webmanifest', { locale: 'ja-JP' });
  await page.route('**/i18n/*.json*', async (route) => {
    await sleep(1_500);
    await route.continue();
  });
  await page.goto('/', { waitUntil: 'commit' });
  expect(await page.getByRole('navigation').first().innerText()).toContain('ランキング');
});

journey('a film opens the app, until somebody taps; a page that is loaded again opens without', async (world) => {
  // In a browser that has just started, the first script takes as long as on a slow line.
  const page = await world.visitor('Guest', '/manifest.webmanifest', { reducedMotion: 'no-preference' });
  // Nothing is painted before the style sheet is here. The film's dark ground is there by then, or a light page flashes up.
  const unpainted = await page.context().newPage();
  await unpainted.route(/\.css$/, () => {});
  await unpainted.goto('/', { waitUntil: 'commit' });
  await unpainted.locator('#launch').waitFor({ state: 'attached' });
  await unpainted.close();
  await page.goto('/', { waitUntil: 'commit' });
  const film = page.locator('video');
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0);
  await page.getByRole('heading', { includeHidden: true }).first().waitFor({ state: 'attached' });
  await film.click();
  await film.waitFor({ state: 'detached' });
  await page.reload();
  await page.getByRole('heading').first().waitFor();
  expect(await film.count()).toBe(0);
});
