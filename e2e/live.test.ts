/*
 * Plays one live from start to end on two pages, a host's and that of a viewer who arrives as a
 * visitor and signs in on the live itself. What one page does is checked mostly by what the other
 * one shows, so the steps build on each other and can't be reordered freely. At the end both pages
 * must have let go of their media and connections.
 */
import { expect } from 'vitest';
import { desktop, journey, signIn } from './harness.ts';
import { chatLines, goLive, heartsRise, pictureMoves, say } from './live_steps.ts';
import { openResources } from './open_resources.ts';

journey('a host goes live, a guest signs in to take part, and each sees what the other does', async (world) => {
  const host = await world.member('felipe', '/transmitir', desktop);
  await goLive(host, 'Conversa na varanda');
  const viewer = await world.visitor('ana');
  await viewer
    .getByRole('button', { name: /Conversa na varanda/ })
    .first()
    .click();
  await viewer.getByText('Entre para participar da live.').waitFor();
  await signIn(viewer, 'ana');
  await pictureMoves(viewer);
  await host.getByText('1 pessoa').waitFor();

  await say(viewer, 'Oi, Felipe!');
  await host.getByText('Oi, Felipe!').waitFor();
  await say(host, 'Oi, Ana!');
  await viewer.getByText('Oi, Ana!').waitFor();
  // Compares the whole list on both pages, so a line that appears twice or in the wrong order
  // fails here, although the waits above would accept it.
  for (const page of [host, viewer]) expect(await chatLines(page)).toEqual(['Oi, Felipe!', 'Oi, Ana!']);

  // The watch starts before the taps and is awaited after them, because hearts that rise and fade
  // in between would otherwise be missed.
  const hearts = heartsRise(host);
  for (let tap = 0; tap < 3; tap += 1) await viewer.getByRole('button', { name: 'Curtir' }).click();
  await hearts;
  await viewer.getByRole('button', { name: '+ Seguir' }).click();
  await viewer.getByRole('button', { name: 'Seguindo' }).waitFor();
  // Rotating a tablet switches to the wide layout, which has the same functions, without interrupting the video.
  const picture = await viewer.locator('main video').elementHandle();
  await viewer.setViewportSize({ width: 1280, height: 800 });
  await viewer.getByRole('heading', { name: 'Na conversa' }).waitFor();
  await viewer.getByRole('button', { name: 'Seguindo' }).waitFor();
  // The handle dates from before the resize. If the wide layout had created a new video element,
  // this one would no longer be connected.
  expect(await picture!.evaluate((video: HTMLVideoElement) => video.isConnected && !video.paused)).toBe(true);

  await host.getByRole('button', { name: 'Encerrar transmissão' }).first().click();
  await host.getByRole('button', { name: 'Encerrar live' }).click();
  await host.getByText('Obrigado por compartilhar seu momento.').waitFor();
  await viewer.getByRole('heading', { name: 'Live encerrada' }).waitFor();
  // Closing takes a moment after the final screens appear, hence the polling. Only the listed
  // kinds must be empty, and others may remain.
  for (const page of [host, viewer]) {
    await expect
      .poll(() => openResources(page), { timeout: 5_000 })
      .toMatchObject({ connections: [], sockets: [], tracks: [] });
  }
});
