import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { journey } from './harness.ts';
import { pictureMoves } from './live_steps.ts';
import { openResources } from './open_resources.ts';

journey('leaving a live releases all its resources', async (world) => {
  const page = await world.member('ana', '/perfil');
  await page.getByRole('button', { name: 'Ao vivo', exact: true }).click();
  const visit = async () => {
    await page
      .getByRole('button', { name: /^Live de / })
      .nth(3)
      .click();
    await pictureMoves(page);
    await page.getByRole('button', { name: 'Sair da live' }).click();
    await expect
      .poll(() => openResources(page), { timeout: 5_000 })
      .toMatchObject({ connections: [], sockets: [], sounds: [], workers: [] });
  };

  // The first visit may leave loaded code and a shared listener. Later visits must not add anything.
  await visit();
  const before = await atRest(page);
  for (let time = 0; time < 3; time += 1) await visit();
  const after = await atRest(page);
  expect(newOnes(before.timers, after.timers)).toEqual([]);
  expect(newOnes(before.listeners, after.listeners)).toEqual([]);
});

/**
 * The lowest counts of several looks, because the page below the live polls now and then, and refreshes once two seconds
 * after it is uncovered.
 */
async function atRest(page: Page) {
  const quietest = { timers: [] as string[], listeners: [] as string[] };
  for (let look = 0; look < 30; look += 1) {
    const { timers, listeners } = await openResources(page);
    if (look === 0 || timers.length < quietest.timers.length) quietest.timers = timers;
    if (look === 0 || listeners.length < quietest.listeners.length) quietest.listeners = listeners;
    await page.waitForTimeout(100);
  }
  return quietest;
}

/** If there are more entries than before, returns where the new ones were created. */
function newOnes(before: string[], after: string[]): string[] {
  return after.length > before.length
    ? after.filter((thing) => !before.includes(thing)).concat(`+${after.length - before.length}`)
    : [];
}
