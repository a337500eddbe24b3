import type { LaidWords } from './art/bubble_trims.ts';

/** Measures the layout of the text in the first child of `room`. */
export function laidWords(room: HTMLElement): LaidWords {
  const said = room.firstElementChild!;
  const { lineHeight } = getComputedStyle(said);
  const { direction } = getComputedStyle(room);
  const range = document.createRange();
  range.selectNodeContents(said);
  const parts = [...range.getClientRects()];
  const { left, right } = room.getBoundingClientRect();
  const free =
    direction === 'rtl'
      ? Math.min(...parts.map((part) => part.left)) - left
      : right - Math.max(...parts.map((part) => part.right));
  return { lines: Math.round(said.clientHeight / Number.parseFloat(lineHeight)), free };
}
