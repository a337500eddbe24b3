import { afterEach, expect, test } from 'vitest';
import { pause } from './pause.ts';
import { holdContent } from './scroll_anchor.ts';

let stop: () => void;
afterEach(() => {
  stop();
  document.body.replaceChildren();
});

test('the content that is visible stays in its place when something above it grows, but not when a row moves away', async () => {
  document.body.innerHTML = `<main style="height: 200px; overflow: auto; overflow-anchor: none"><section>${Array.from(
    { length: 40 },
    (_, row) => `<p style="height: 50px; margin: 0">${row}</p>`,
  ).join('')}</section></main>`;
  const list = document.querySelector('main')!;
  const rows = [...list.querySelectorAll('p')];
  stop = holdContent(list);
  list.scrollTop = 510;
  await pause(200);

  rows[2]!.style.height = '80px';
  rows[0]!.before(document.createElement('hr'), 'A notice');
  await expect
    .poll(() => Math.round(rows[10]!.getBoundingClientRect().top - list.getBoundingClientRect().top))
    .toBe(-10);

  const { scrollTop } = list;
  rows[0]!.before(rows[10]!);
  rows[39]!.style.height = '60px';
  await pause(200);
  expect(list.scrollTop).toBe(scrollTop);

  list.scrollTop = 0;
  await pause(200);
  rows[0]!.before('A notice at the top');
  await pause(200);
  expect(list.scrollTop).toBe(0);
});
