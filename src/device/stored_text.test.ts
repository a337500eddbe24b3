import { afterEach, expect, test } from 'vitest';
import { storedText } from './stored_text.ts';

afterEach(() => localStorage.clear());

test("in full storage, an older text doesn't stay for other tabs and for this one after a reload", () => {
  storedText.write('text', 'old');
  for (let size = 2 ** 23; size >= 1; size /= 2) {
    try {
      localStorage.setItem(`filler${size}`, 'x'.repeat(size));
    } catch {
      // Fills the rest with smaller texts.
    }
  }
  storedText.write('text', 'newer, and longer than before');
  expect([storedText.read('text'), localStorage.getItem('text')]).toEqual(['newer, and longer than before', null]);
  localStorage.clear();
  localStorage.setItem('text', 'newest, from another tab');
  expect(storedText.read('text')).toBe('newest, from another tab');
});
