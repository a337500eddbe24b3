/*
 * Checks the text rules of the chat draft and what remains in it after sending. The first tests
 * edit a draft directly. The later ones pass a fake chat to `send`, whose `sending` flag decides
 * whether a line goes out at once or waits.
 */
import { expect, test, vi } from 'vitest';
import { maxLiveChatLength as max } from '../../../contract/text_lengths.ts';
import { ChatDraft } from './chat_draft.ts';

/**
 * Four emojis joined by invisible joiners: 11 UTF-16 units, but one character to a reader. Cutting
 * by `length` would tear it apart.
 */
const family = '👨‍👩‍👧‍👦';

test.each([
  ['a pasted paragraph becomes one line', '', 'Oi,\n\n\tgente\u0085!', 'Oi, gente !'],
  ['a text that is too long is cut', '', 'a'.repeat(max + 9), 'a'.repeat(max)],
  ['a family emoji counts as one character', '', family.repeat(max + 9), family.repeat(max)],
  ['a full line takes no further input', 'b'.repeat(max), `x${'b'.repeat(max)}`, 'b'.repeat(max)],
])('%s', (_, before, typed, line) => {
  const draft = new ChatDraft();
  draft.value = before;
  draft.type(typed);
  expect(draft.value).toBe(line);
});

test('an emoji replaces the selection, unless the line is full', () => {
  const draft = new ChatDraft();
  draft.value = 'ab';
  // The returned cursor counts UTF-16 units as a text field does: 1 for the "a" plus 2 for the
  // emoji.
  expect([draft.insert('🔥', { start: 1, end: 1 }), draft.value]).toEqual([3, 'a🔥b']);
  draft.value = 'a'.repeat(max);
  draft.insert('🔥', { start: max, end: max });
  expect(draft.value).toBe('a'.repeat(max));
});

test('a line that failed stays in the field, together with what was typed meanwhile', async () => {
  // `sending` stays false here, so no line is queued.
  const chat = { sending: false, send: vi.fn<(text: string) => Promise<void>>() };
  const draft = new ChatDraft();
  await draft.send(chat);
  expect(chat.send).not.toHaveBeenCalled();

  draft.value = ' Oi ';
  chat.send.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await expect(draft.send(chat)).rejects.toThrow();
  expect(draft.value).toBe(' Oi ');
  // The retry uses the text that the failure left in the field. It is sent trimmed, though the
  // draft kept its spaces.
  await draft.send(chat);
  expect(chat.send.mock.calls.map(([text]) => text)).toEqual(['Oi', 'Oi']);
  expect(draft.value).toBe('');

  // "Oi, tudo bem?" starts with the sent "Oi,", so just the rest stays. "Tudo bem?" doesn't, so it
  // counts as a new text and stays whole.
  for (const [meanwhile, next] of [
    ['Oi, tudo bem?', 'tudo bem?'],
    ['Tudo bem?', 'Tudo bem?'],
  ] as const) {
    draft.value = 'Oi,';
    chat.send.mockImplementationOnce(async () => {
      draft.value = meanwhile;
    });
    await draft.send(chat);
    expect(draft.value).toBe(next);
  }
});

test('a line that is sent while another is in flight is queued as it was at that time', async () => {
  const responses: Array<() => void> = [];
  const sent: string[] = [];
  const chat = {
    sending: false,
    // Each call hangs until the test takes its resolver from `responses`, which keeps the line in
    // flight for as long as needed.
    async send(text: string) {
      sent.push(text);
      chat.sending = true;
      await new Promise<void>((resolve) => responses.push(resolve));
      chat.sending = false;
    },
  };
  const draft = new ChatDraft();
  draft.value = 'Oi';
  const sending = draft.send(chat);
  // An accidental second press sends nothing.
  await draft.send(chat);
  // This later press overwrites the queued "Oi". After the first response the sent "Oi" is removed
  // from its start, which leaves "gente" to send.
  draft.value = 'Oi gente';
  await draft.send(chat);
  draft.value = 'Oi gente, tu';
  responses.shift()!();
  // The queued line goes out only after the first response has been handled, so its resolver
  // appears with a delay.
  await vi.waitFor(() => expect(responses).toHaveLength(1));
  responses.shift()!();
  await sending;
  expect([sent, draft.value]).toEqual([['Oi', 'gente'], ', tu']);
});
