import { readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { expect, test } from 'vitest';

const sources = resolve(import.meta.dirname, '../src');

test('every :has() names the element that it applies to', () => {
  // With `:has(> .bar)` instead of `form:has(> .bar)`, Chromium sometimes left the start page blank when a user returned
  // to it. It no longer applied any styles there until the window was resized.
  const files = readdirSync(sources, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.css'));
  const faults = files.filter((file) => /(^|[\s,>+~]):has\(/m.test(readFileSync(resolve(sources, file), 'utf8')));
  expect(files.length).toBeGreaterThan(100);
  expect(faults).toEqual([]);
});
