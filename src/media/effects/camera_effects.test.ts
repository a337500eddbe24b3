import { afterEach, expect, test, vi } from 'vitest';
import { CameraEffects } from './camera_effects.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a retry after a timeout uses the download that is still running', async () => {
  const workers: SlowWorker[] = [];
  class SlowWorker {
    onmessage?: (message: object) => void;
    constructor() {
      workers.push(this);
    }
    postMessage() {}
    terminate() {}
  }
  vi.stubGlobal('Worker', SlowWorker);
  vi.useFakeTimers();
  const effects = new CameraEffects();
  for (let time = 0; time < 2; time++) {
    const attempt = expect(effects.load()).rejects.toThrow();
    await vi.advanceTimersByTimeAsync(60_000);
    await attempt;
  }
  // The download may also end between two attempts.
  workers[0]!.onmessage!({ data: { kind: 'ready' } });
  await effects.load();
  expect(workers).toHaveLength(1);
});
