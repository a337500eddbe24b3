import { afterEach, expect, test } from 'vitest';
import { laidWords } from './laid_words.ts';

afterEach(() => document.body.replaceChildren());

test.each([
  ['ltr', [40], { lines: 1, free: 60 }],
  ['ltr', [70, 50], { lines: 2, free: 30 }],
  ['rtl', [50, 70], { lines: 2, free: 30 }],
  // Hidden lines don't count.
  ['ltr', [60, 60, 60, 60, 60, 80, 60, 60], { lines: 6, free: 20 }],
])('measures %s words with widths of %j in a width of 100', (direction, widths, laid) => {
  const room = document.body.appendChild(document.createElement('div'));
  room.dir = direction;
  room.style.cssText = 'width: 100px; line-height: 20px; font-size: 10px';
  const said = room.appendChild(document.createElement('bdi'));
  said.dir = direction;
  said.style.cssText = 'display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 6; overflow: hidden';
  for (const width of widths) {
    const word = said.appendChild(document.createElement('span'));
    word.style.cssText = `display: inline-block; vertical-align: top; width: ${width}px; height: 10px`;
  }
  expect(laidWords(room)).toEqual(laid);
});
