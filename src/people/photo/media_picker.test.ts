/*
 * Checks that a second pick made while the first is pending returns `undefined` without running
 * its action, and that a rejected pick reaches its caller and still lets the next one run.
 */
import { expect, test } from 'vitest';
import { OrvikMediaPicker } from './media_picker.ts';

test("opens one picker at a time; a failed one doesn't block the next", async () => {
  const choice = Promise.withResolvers<string>();
  const first = OrvikMediaPicker.pick(() => choice.promise);
  let opened = false;
  const second = async () => {
    opened = true;
    return 'second';
  };
  expect(await OrvikMediaPicker.pick(second)).toBeUndefined();
  expect(opened).toBe(false);

  choice.reject(new Error('unreadable'));
  await expect(first).rejects.toThrow('unreadable');
  expect(await OrvikMediaPicker.pick(second)).toBe('second');
});
