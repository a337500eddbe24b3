import type { CDPSession } from 'playwright-core';
import { verdict } from './figures.ts';
import type { Visitor } from './visitor.ts';

/** What a page holds after a thorough cleaning. */
interface Holdings {
  kilobytes: number;
  nodes: number;
  listeners: number;
  connections: number;
}

const rooms = 50;
const counted = 10;
/** Some caches fill slowly and the collector never cleans to the last byte. */
const tolerance = 1.03;

/** Whether a page that opens room after room gives back what each has taken. */
export async function measureManyRooms(visitor: Visitor): Promise<void> {
  const page = await visitor.open('/');
  const devTools = await visitor.devTools(page);
  const cards = page.getByRole('main').getByRole('button', { name: /AO VIVO/ });
  await cards.first().waitFor();
  const choice = await cards.count();
  const row = (...cells: unknown[]) => console.log(`  ${cells.map((cell) => `${cell}`.padStart(13)).join('')}`);

  console.log(`What the page holds after opening and leaving ${rooms} rooms, garbage collected`);
  row('rooms', 'heap in KB', 'nodes', 'listeners', 'connections');
  const holdings: Holdings[] = [];
  for (let visited = 0; visited <= rooms; visited += 1) {
    if (visited % counted === 0) {
      const held = await holdingsOf(devTools);
      holdings.push(held);
      row(visited, held.kilobytes, held.nodes, held.listeners, held.connections);
    }
    if (visited === rooms) break;
    await cards.nth(visited % choice).click();
    await page.locator('video[data-showing]').waitFor();
    await page.getByRole('button', { name: 'Sair da live' }).click();
    await page.locator('video[data-showing]').waitFor({ state: 'detached' });
  }
  await page.close();
  const [, tenth] = holdings;
  const last = holdings.at(-1)!;
  const keeps = (what: keyof Holdings) => last[what] > tenth![what] * tolerance;
  const grown = (Object.keys(last) as (keyof Holdings)[]).some(keeps);
  console.log(`  ${verdict(!grown, 'no growth after the tenth')}`);
}

async function holdingsOf(devTools: CDPSession): Promise<Holdings> {
  // Finalizers that run after one collection free what only the next one takes.
  for (let time = 0; time < 3; time += 1) await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await devTools.send('Memory.getDOMCounters');
  return {
    kilobytes: Math.round(usedSize / 1024),
    nodes,
    listeners: jsEventListeners,
    connections: await countLiving(devTools, 'RTCPeerConnection'),
  };
}

/** Counts the objects of a class that the page still holds. */
async function countLiving(devTools: CDPSession, className: string): Promise<number> {
  const objectGroup = 'counted';
  const prototype = await devTools.send('Runtime.evaluate', { expression: `${className}.prototype`, objectGroup });
  const prototypeObjectId = prototype.result.objectId!;
  const { objects } = await devTools.send('Runtime.queryObjects', { prototypeObjectId, objectGroup });
  const count = await devTools.send('Runtime.callFunctionOn', {
    objectId: objects.objectId!,
    functionDeclaration: 'function () { return this.length; }',
    returnByValue: true,
  });
  await devTools.send('Runtime.releaseObjectGroup', { objectGroup });
  return count.result.value;
}
