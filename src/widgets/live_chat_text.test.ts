/*
 * Checks how `chatRuns` splits a text, with emoji runs written in brackets.
 */
import { expect, test } from 'vitest';
import { chatRuns } from './live_chat_text.tsx';

// Neighbouring emoji share a run. A bare `1`, `#` or `%` stays text, and so does a heart followed
// by U+FE0E.
test.each([
  ['Oi 😊!', ['Oi ', '[😊]', '!']],
  ['👨‍👩‍👧‍👦👍🏽', ['[👨‍👩‍👧‍👦👍🏽]']],
  ['1️⃣ de #1', ['[1️⃣]', ' de #1']],
  ['❤️ ❤︎', ['[❤️]', ' ❤︎']],
  ['100% sem', ['100% sem']],
  ['', ['']],
])('emoji are found in "%s"', (text, runs) => {
  expect(chatRuns(text).map(({ text, emoji }) => (emoji ? `[${text}]` : text))).toEqual(runs);
});
