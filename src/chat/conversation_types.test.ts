import { expect, test } from 'vitest';
import { ChatConversation, ChatMessage, ChatSettings } from './conversation_types.ts';

test.each([
  [{}, true],
  [{ requestStatus: 'declined' }, false],
  [{ interactionBlocked: true }, false],
  [{ requestStatus: 'accepted', canSendMessage: false }, false],
  [{ requestStatus: 'pending', canSendMessage: true }, true],
])('whether the user can write in %o', (json, canSendMessage) => {
  expect(new ChatConversation(json).canSendMessage).toBe(canSendMessage);
});

test('a malformed photo address is ignored', () => {
  const { user } = new ChatConversation({ user: { displayName: 'Bia', avatarUrl: { url: 'a.png' } } });
  expect(user).toMatchObject({ displayName: 'Bia', avatarUrl: undefined });
});

test('messages are sorted by ids of any length, and quotes contain no quotes', () => {
  const order = ['10', '9', '123456789012345678901', '123456789012345678900'].map((id) => new ChatMessage({ id }));
  order.sort((a, b) => (a.sequence < b.sequence ? -1 : 1));
  expect(order.map(({ id }) => id)).toEqual(['9', '10', '123456789012345678900', '123456789012345678901']);
  const reply = new ChatMessage({ id: 3, replyTo: { id: 2, type: 'gift', replyTo: { id: 1 } } });
  expect(reply.replyTo).toMatchObject({ id: '2', preview: 'Presente: Orvik', replyTo: undefined });
});

test('a public demo allows only text', () => {
  const all = { enabled: true, voiceMessages: true, audioCalls: true, videoCalls: true, gifts: true };
  const none = { voiceMessages: false, audioCalls: false, videoCalls: false, gifts: false };
  expect(ChatSettings.fromJson(all)).toMatchObject(all);
  const settings = { ...all, demoMode: 'registered-text' };
  expect(ChatSettings.fromJson(settings, { demo: true })).toMatchObject({ ...none, demoMode: 'registered-text' });
});
