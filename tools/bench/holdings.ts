import type { CDPSession } from 'playwright-core';
import { verdict } from './figures.ts';

/** What a page holds in memory after a garbage collection. */
interface Holdings {
  kilobytes: number;
  nodes: number;
  listeners: number;
  connections: number;
}

/** Some caches fill slowly, and the garbage collector leaves a small rest. */
const tolerance = 1.03;

/** Prints a table of what a page holds while an action is repeated. */
export class Ledger {
  private readonly entries: Holdings[] = [];

  constructor(
    private readonly devTools: CDPSession,
    /** The repeated action, for the heading of the first column. */
    what: string,
  ) {
    printRow(what, 'heap in KB', 'nodes', 'listeners', 'connections');
  }

  async write(done: number): Promise<void> {
    const held = await holdingsOf(this.devTools);
    this.entries.push(held);
    printRow(done, held.kilobytes, held.nodes, held.listeners, held.connections);
  }

  /** Ignores the first row, because the page loads code and pictures for the action only after it. */
  verdict(aim: string): string {
    const [, first] = this.entries;
    const last = this.entries.at(-1)!;
    const grown = (Object.keys(last) as (keyof Holdings)[]).some((what) => last[what] > first![what] * tolerance);
    return verdict(!grown, aim);
  }
}

function printRow(...cells: unknown[]): void {
  console.log(`  ${cells.map((cell) => `${cell}`.padStart(13)).join('')}`);
}

async function holdingsOf(devTools: CDPSession): Promise<Holdings> {
  // Several times, because finalizers free more objects after each collection.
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

/** Counts the living objects of a class. */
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
