/** More would delay the requests of other users noticeably. */
const maxPerTurn = 20;
const waiting: (() => void)[] = [];

/**
 * Holds back requests that all viewers of a live send at the same moment, and lets a few continue in each turn of the
 * event loop. Otherwise everybody else would have to wait until thousands of them have their response.
 */
export function waitForTurn(): Promise<void> {
  return new Promise((resolve) => {
    if (waiting.push(resolve) === 1) setImmediate(continueSome);
  });
}

function continueSome(): void {
  for (const resolve of waiting.splice(0, maxPerTurn)) resolve();
  if (waiting.length > 0) setImmediate(continueSome);
}
