import { expect, test, vi } from 'vitest';
import { ChatDraft } from './chat_draft.ts';

const family = '👨‍👩‍👧‍👦';

test.each([
  ['a pasted paragraph becomes one line', '', 'Oi,\n\n\tgente\u0085!', 'Oi, gente !'],
  ['too long a text is cut', '', 'a'.repeat(80), 'a'.repeat(56)],
  ['a family counts as one', '', family.repeat(60), family.repeat(56)],
  ['a full line takes nothing more', 'b'.repeat(56), `x${'b'.repeat(56)}`, 'b'.repeat(56)],
])('%s', (_, before, typed, line) => {
  const draft = new ChatDraft();
  draft.value = before;
  draft.type(typed);
  expect(draft.value).toBe(line);
});

test('an emoji takes the place of the selection, unless the line is full', () => {
  const draft = new ChatDraft();
  draft.value = 'ab';
  expect([draft.insert('🔥', { start: 1, end: 1 }), draft.value]).toEqual([3, 'a🔥b']);
  draft.value = 'a'.repeat(56);
  draft.insert('🔥', { start: 56, end: 56 });
  expect(draft.value).toBe('a'.repeat(56));
});

test('a line that failed stays and travels again under its key; what was typed meanwhile is not lost', async () => {
  const sendChat = vi.fn<(text: string, key?: string) => Promise<void>>();
  const room = { sendingChat: false, sendChat };
  const draft = new ChatDraft();
  const send = async (text: string) => {
    draft.value = text;
    await draft.send(room).catch(() => {});
    return sendChat.mock.lastCall?.[1];
  };
  await send('   ');
  expect(sendChat).not.toHaveBeenCalled();

  sendChat.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const key = await send('Oi');
  expect(draft.value).toBe('Oi');
  expect(await send(' Oi ')).toBe(key);
  expect(draft.value).toBe('');
  expect(await send('Oi')).not.toBe(key);

  sendChat.mockImplementationOnce(async () => {
    draft.value = 'Oi de novo';
  });
  await send('Oi');
  expect(draft.value).toBe('Oi de novo');
});
