/*
 * Applies `findFixedSides` to every style sheet under `../src` and expects no faults, then checks
 * the function itself with short samples.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { findFixedSides } from './fixed_sides.ts';

const sources = resolve(import.meta.dirname, '../src');

test('styles adapt to right-to-left languages', () => {
  const styles = readdirSync(sources, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.css'));
  const faults = styles.flatMap((file) =>
    findFixedSides(readFileSync(resolve(sources, file), 'utf8')).map((fault) => `${file}: ${fault}`),
  );
  // Without this, a filter that matches nothing would let the test pass without reading any
  // styles.
  expect(styles.length).toBeGreaterThan(100);
  expect(faults).toEqual([]);
});

test('finds a fixed side, however it is written', () => {
  const fixed = ['margin-left: 4px', 'right: 0', 'text-align: left', 'border-top-left-radius: 0'];
  // Spaces within `calc()` don't separate sides, so the second and fourth parts of the padding are
  // the calculation and 1px.
  fixed.push('padding: 0 calc(2 * var(--a)) 0 1px', 'inset:\n auto 0 0 auto');
  const free = ['left: 50%', 'padding: 0 calc(2px + 1px) 4px calc(2px + 1px)', 'margin-inline: 0 4px'];
  free.push('padding: 0 env(safe-area-inset-right) 0 env(safe-area-inset-left)');
  expect(findFixedSides(`.a { ${[...fixed, ...free].join('; ')}; }`)).toHaveLength(fixed.length);
  // The comment exempts only the block that it stands in, so the nested `right: 0` is still found.
  expect(findFixedSides('.a { /* Its own side in every language. */ left: 0; & b { right: 0 } }')).toEqual([
    'right: 0',
  ]);
});
