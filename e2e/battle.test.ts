/*
 * Plays one battle between two hosts, each with a viewer in their own live, and compares what all
 * four pages show at every stage. The hosts go live first, since the viewers' addresses come from
 * the hosts' URLs. After the invitation, a gift sets the score, a jump of the back-end's clock
 * ends the battle, and leaving the shared live must bring every page back to one video. Frame
 * counters, not the mere presence of video elements, decide whether a picture is moving.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { desktop, journey } from './harness.ts';
import { goLive } from './live_steps.ts';

/** How many videos are playing on this page. */
const movingPictures = (page: Page) =>
  page.locator('main video').evaluateAll(async (videos) => {
    const frames = () =>
      (videos as HTMLVideoElement[]).map((video) => video.getVideoPlaybackQuality().totalVideoFrames);
    const before = frames();
    await new Promise((resolve) => setTimeout(resolve, 500));
    // The list of elements is fixed when the call starts, so the indexes of both samples match. A
    // video must gain at least three frames in half a second: from 40 to 43 counts, from 40 to 42
    // doesn't.
    return frames().filter((count, index) => count > before[index]! + 2).length;
  });

const points = (page: Page) => page.getByTestId('pk-scoreboard').getByRole('img').evaluateAll(names);
/**
 * Runs inside the page, so it must not use variables from this module.
 */
const names = (elements: Element[]) => elements.map((element) => element.ariaLabel);

journey('two hosts battle, a gift counts at once, and everybody sees who won', async (world) => {
  const [felipe, rafael] = await Promise.all([
    world.member('felipe', '/transmitir', desktop),
    world.member('rafael', '/transmitir'),
  ]);
  await Promise.all([goLive(felipe, 'Conversa na varanda'), goLive(rafael, 'Violão na rede')]);
  const [ana, luna] = await Promise.all([
    world.member('ana', new URL(felipe.url()).pathname),
    world.member('luna', new URL(rafael.url()).pathname, desktop),
  ]);
  const everybody = [felipe, rafael, ana, luna];

  await felipe.getByRole('button', { name: 'Batalha PK' }).click();
  await felipe
    .getByRole('dialog')
    .getByRole('listitem')
    .filter({ hasText: 'Rafael' })
    .getByRole('button', { name: 'Convidar' })
    .click();
  await rafael.getByRole('button', { name: 'Ver convite' }).click();
  await rafael.getByRole('button', { name: 'Aceitar e começar PK' }).click();
  for (const page of everybody) await page.getByRole('img', { name: 'Batalha PK' }).waitFor();
  // Checks the pages side by side, because each sample alone takes half a second.
  await Promise.all(everybody.map((page) => expect.poll(() => movingPictures(page), { timeout: 20_000 }).toBe(2)));

  // A gift from one live to the host of the other.
  await ana.getByRole('button', { name: 'Enviar presente' }).click();
  await ana
    .getByRole('dialog')
    .getByRole('button', { name: /Rafael/ })
    .click();
  await ana.getByRole('button', { name: 'Rosa, 19 Diamantes' }).click();
  await ana.getByRole('button', { name: 'Enviar · ◇ 19' }).click();
  // Each page lists its own side first. The gift of 19 diamonds goes to Rafael, so Felipe's side
  // reads 0 then 19, and Rafael's side 19 then 0.
  const scores = [
    ['0 pontos', '19 pontos'],
    ['19 pontos', '0 pontos'],
  ];
  // Luna watches Rafael's live, so her page shows the score in his order.
  const withRafael = [rafael, luna];
  for (const page of everybody) {
    await expect.poll(() => points(page), { timeout: 5_000 }).toEqual(scores[withRafael.includes(page) ? 1 : 0]);
  }

  // In landscape, the message field needs enough width beside the videos.
  await ana.setViewportSize({ width: 640, height: 360 });
  const field = ana.locator('textarea[data-live-chat]');
  await field.fill('Que batalha!');
  // Polls because the layout may settle only after the viewport has changed.
  await expect.poll(async () => (await field.boundingBox())!.width).toBeGreaterThan(120);
  await field.fill('');
  await ana.setViewportSize({ width: 390, height: 844 });

  // Three minutes pass on the back-end alone, which is enough to end the battle; the browsers'
  // clocks don't move.
  world.passTime(180_000);
  for (const page of everybody) {
    const result = page.getByTestId('pk-status-panel');
    await result.getByText(/^Rafael.* venceu o PK!$/).waitFor();
    // The same score as in the bar below it.
    await result.getByText(withRafael.includes(page) ? /^19 × 0 pontos/ : /^0 × 19 pontos/).waitFor();
  }
  // The lives stay together. The relay has received no media for minutes of simulated time, so the other video must
  // recover by itself.
  await Promise.all(everybody.map((page) => expect.poll(() => movingPictures(page), { timeout: 20_000 }).toBe(2)));
  await rafael.getByRole('button', { name: 'Continuar em dupla · novo PK' }).click();
  await rafael.getByRole('button', { name: 'Sair somente da live dupla' }).click();
  for (const page of everybody) {
    // The label must go first, then the partner's video: one moving picture remains on each page.
    await page.getByRole('img', { name: 'Live em dupla' }).waitFor({ state: 'detached' });
    await expect.poll(() => movingPictures(page), { timeout: 10_000 }).toBe(1);
  }
});
