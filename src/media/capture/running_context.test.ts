/*
 * Drives `keepAudioRunning` with a fake context whose `resume` only counts its calls.
 */
import { expect, test, vi } from 'vitest';
import { keepAudioRunning } from './running_context.ts';

test('resumes a suspended context, but not an interrupted or closed one', () => {
  const resume = vi.fn(async () => {});
  const context = Object.assign(new EventTarget(), { state: 'suspended', resume });
  keepAudioRunning(context as unknown as AudioContext);
  expect(resume).toHaveBeenCalledTimes(1);
  const become = (state: string) => {
    context.state = state;
    context.dispatchEvent(new Event('statechange'));
    dispatchEvent(new Event('pointerup'));
    return resume.mock.calls.length;
  };
  // The start accounts for one call. `suspended` adds two, for `statechange` and the touch;
  // `closed` removes both listeners, so the last `suspended` adds none.
  expect(['running', 'interrupted', 'suspended', 'closed', 'suspended'].map(become)).toEqual([1, 1, 3, 3, 3]);
});
