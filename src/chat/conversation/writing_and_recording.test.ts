import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ChatCallController } from '../../calls/call_controller.ts';
import type { JsonMap } from '../../data/json.ts';
import { Drafts } from '../../session/drafts.ts';
import { FakeChat } from '../../testing/fake_chat.ts';
import { holdTime, settle } from '../../testing/fake_live.ts';
import { unconfirmedGifts, unsentMessage } from '../unsent_message.ts';
import { WritingAndRecording } from './writing_and_recording.ts';

let fake: FakeChat;
let calls: ChatCallController;
let drafts: Drafts;
let pane: WritingAndRecording;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  fake = new FakeChat();
  fake.backend
    .on('GET', '/chat/conversations/:id', () => ({ conversation: { id: 'c1' } }))
    .on('GET', '/chat/conversations/:id/messages', () => ({}))
    .on('POST', '/chat/conversations/:id/messages', ({ body }) => ({ message: sent(body) }));
  calls = new ChatCallController(fake.chat);
  drafts = new Drafts(fake.session);
  await fake.connect();
});
afterEach(() => {
  pane.dispose();
  drafts.dispose();
  calls.dispose();
  fake.chat.dispose();
  sessionStorage.clear();
  localStorage.clear();
  vi.useRealTimers();
});

const sent = (body: JsonMap | undefined) => ({ ...body, id: '5', conversationId: 'c1', sender: { id: 'me' } });

async function open(): Promise<void> {
  pane = new WritingAndRecording(fake.chat, calls, drafts, 'c1');
  await settle();
}

test('what is written while a message is on its way stays', async () => {
  await open();
  pane.write('k');
  const sending = pane.sendText();
  const { pending } = pane.controller.outbox;
  fake.socket.say({ type: 'message', conversationId: 'c1', message: sent(pending) });
  expect(pane.text).toBe('');
  pane.write('kkk');
  await sending;
  expect(pane.text).toBe('kkk');
});

test('a voice note from before a reload, sent again, leaves the one being recorded alone', async () => {
  drafts.write('conversa/c1', { text: '', pending: JSON.stringify({ type: 'audio', clientMessageId: 'a' }) });
  await open();
  pane.recorder.recording = true;
  expect(await pane.controller.outbox.retry()).toBe(true);
  expect(pane.recorder.recording).toBe(true);
});

test('gifts are silent while a voice note is heard, and no longer', async () => {
  await open();
  fake.backend.on('POST', '/chat/audio/:id/ticket', () => ({ url: '/api/v1/chat/audio/nota' }));
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  await pane.playback.play('nota');
  expect(pane.hearsGifts).toBe(false);
  // As at its end.
  (play.mock.contexts[0] as HTMLAudioElement).dispatchEvent(new Event('pause'));
  expect([pane.playback.activeId, pane.hearsGifts]).toEqual(['nota', true]);
  play.mockRestore();
});

test('a gift that nobody has confirmed is known in every tab, and words only where they were written', async () => {
  await open();
  fake.backend.on('POST', '/chat/conversations/:id/messages', () => {
    throw fake.backend.offline();
  });
  await pane.controller.outbox.send({ type: 'gift', clientMessageId: 'g' });
  // Another tab begins without what this one keeps for itself.
  sessionStorage.clear();
  drafts = new Drafts(fake.session);
  pane.dispose();
  await open();
  expect(pane.controller.outbox.pending).toMatchObject({ clientMessageId: 'g' });
  const inbox = () => unsentMessage('c1', drafts, unconfirmedGifts(fake.chat));
  expect(inbox()).toBe('Envio não confirmado');

  localStorage.clear();
  dispatchEvent(new StorageEvent('storage', { key: null }));
  expect([pane.controller.outbox.pending, inbox()]).toEqual([undefined, undefined]);
  pane.write('Até já');
  expect(inbox()).toBe('Rascunho: Até já');
});
