import type { KeyboardEvent } from 'react';
import { readingDirection } from '../../toolkit/reading_direction.ts';

/**
 * Takes the line's buttons out of the Tab order, so that the list is a single tab stop. Otherwise a keyboard user would
 * pass two buttons per line on the way to the chat field.
 */
export function leaveToArrows(line: Element | null): void {
  for (const button of line?.querySelectorAll('button') ?? []) button.tabIndex = -1;
}

/** Steps per key: lines down, buttons to the side. */
const ways = new Map<string, readonly [down: number, aside: number]>([
  ['ArrowUp', [-1, 0]],
  ['ArrowDown', [1, 0]],
  ['ArrowLeft', [0, -1]],
  ['ArrowRight', [0, 1]],
]);

/**
 * Moves the focus between the lines with the up and down keys, starting at the newest, and between a line's portrait
 * and its text with the left and right keys.
 */
export function moveWithArrows(event: KeyboardEvent<HTMLElement>): void {
  const way = ways.get(event.key);
  if (!way) return;
  const list = event.currentTarget;
  const lines = [...list.querySelectorAll('li')]
    .map((line) => [...line.querySelectorAll('button')])
    .filter((buttons) => buttons.length > 0);
  const [down, aside] = way;
  const from = lines.findIndex((buttons) => buttons.some((button) => button === event.target));
  if (lines.length === 0 || (from < 0 && down === 0)) return;
  event.preventDefault();
  const line = from < 0 ? lines.at(-1)! : lines[Math.min(Math.max(from + down, 0), lines.length - 1)]!;
  const place = from < 0 ? line.length - 1 : lines[from]!.indexOf(event.target as HTMLButtonElement);
  line[Math.min(Math.max(place + aside * readingDirection(list), 0), line.length - 1)]!.focus();
}
