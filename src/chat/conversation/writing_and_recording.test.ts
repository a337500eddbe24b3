/*
 * Exercises an open conversation pane together with its outbox, drafts, stored gifts and recorder,
 * against a fake back-end and socket. The tests share one set of variables that is rebuilt before
 * each test, and `open` replaces `pane`, so a conversation can be closed and opened again on the
 * same chat. Many tests hold a response back through a promise, to act while a message is in
 * flight, and then compare what was posted with what the pane and the inbox still show.
 */
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ChatCallController } from '../../calls/call_controller.ts';
import type { JsonMap } from '../../data/json.ts';
import { Drafts } from '../../session/drafts.ts';
import { markShownOnPage } from '../../session/outcome_snack_bar.ts';
import { FakeChat } from '../../testing/fake_chat.ts';
import { holdTime, settle } from '../../testing/fake_live.ts';
import { SnackBarHost } from '../../toolkit/snack_bar.tsx';
import { SharedWallet } from '../../wallet/shared_wallet.ts';
import { ChatConversation, ChatMessage } from '../conversation_types.ts';
import { settleArrived, unconfirmedGifts, unsentMessage } from '../unsent_message.ts';
import { BrowserMicrophone } from '../voice/microphone.ts';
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
// Tests that close their pane themselves have it disposed a second time here, so `dispose` has to
// bear that. Both storages are emptied because drafts and unconfirmed gifts would otherwise turn
// up in the next test. Restoring the mocks matters for spies on shared prototypes such as
// `BrowserMicrophone`.
afterEach(() => {
  pane.dispose();
  drafts.dispose();
  calls.dispose();
  fake.chat.dispose();
  sessionStorage.clear();
  localStorage.clear();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The back-end's copy of a posted message. It keeps the `clientMessageId` of the body, by which
 * the outbox recognises its own message.
 */
const sent = (body: JsonMap | undefined) => ({ ...body, id: '5', conversationId: 'c1', sender: { id: 'me' } });

/**
 * Doesn't dispose the previous pane. If that one is still open, or its message is still in flight,
 * the new pane joins the same outbox; otherwise a new outbox reads what was kept in storage.
 */
async function open(): Promise<void> {
  pane = new WritingAndRecording(fake.chat, calls, drafts, 'c1');
  await settle();
}

test('text that is typed while a message is being sent stays in the field', async () => {
  await open();
  pane.write('k');
  const sending = pane.sendText();
  // Can be read without waiting: `sendText` runs synchronously up to the request, and the message
  // is made pending before that.
  const { pending } = pane.controller.outbox;
  fake.socket.say({ type: 'message', conversationId: 'c1', message: sent(pending) });
  expect(pane.text).toBe('');
  // The draft begins with the sent "k" again. If the response settled the message a second time,
  // that "k" could be cut from the new text; the outbox avoids it by settling only what is still
  // pending.
  pane.write('kkk');
  await sending;
  expect(pane.text).toBe('kkk');
});

const messages = '/chat/conversations/:id/messages';
/**
 * What the inbox says about this conversation: an unconfirmed sending, a draft, or undefined if
 * nothing is left unsent.
 */
const inbox = () => unsentMessage('c1', drafts, unconfirmedGifts(fake.chat));

test('a message that is in flight when the conversation is closed arrives once, and its draft is deleted', async () => {
  await open();
  // Replaced once the request reaches the handler, so `settle` has to run before `respond` is
  // called; until then it does nothing.
  let respond = () => {};
  fake.backend.on('POST', messages, async ({ body }) => {
    await new Promise<void>((resolve) => (respond = resolve));
    return { message: sent(body) };
  });
  for (const comesBack of [false, true]) {
    pane.write('Oi');
    void pane.sendText();
    await settle();
    pane.dispose();
    if (comesBack) await open();
    // With `comesBack` this is a new pane that must have found the old outbox; without it, the
    // closed pane's own outbox, which goes on sending.
    expect(pane.controller.outbox).toMatchObject({ sending: true, sendError: undefined });
    respond();
    await settle();
    // The text and the inbox are read from the drafts, not from the page, so this holds for a
    // disposed pane too.
    expect([pane.text, pane.controller.outbox.pending, inbox()]).toEqual(['', undefined, undefined]);
    if (!comesBack) await open();
  }
  // One request for each of the two rounds: opening the conversation again didn't send anything
  // twice.
  expect(fake.backend.sent('POST', messages)).toHaveLength(2);
});

test('after the page was left, a lost response shows no error if the socket has confirmed the message', async () => {
  await open();
  let lose = () => {};
  fake.backend.on('POST', messages, async () => {
    await new Promise<void>((resolve) => (lose = resolve));
    throw fake.backend.offline();
  });
  pane.write('Oi');
  const sending = pane.sendText();
  await settle();
  pane.dispose();
  const { outbox } = pane.controller;
  // The page is closed, so the outbox has to hear this itself. It clears `pending`, and the
  // failure that follows then counts as a lost answer, not as a lost message.
  fake.socket.say({ type: 'message', conversationId: 'c1', message: sent(outbox.pending) });
  lose();
  await sending;
  expect([pane.text, inbox(), outbox.sendError]).toEqual(['', undefined, undefined]);
});

test('the inbox settles a message that arrived before a reload, and keeps what was typed since', async () => {
  const message = { type: 'text', text: 'Oi', clientMessageId: 'a' };
  // The state after a reload: "Oi" was sent without confirmation, and the draft still holds it
  // together with what was typed after it.
  drafts.write('conversa/c1', { text: 'Oi Tudo bem?', pending: JSON.stringify(message) });
  const gifts = unconfirmedGifts(fake.chat);
  const look = (lastMessage: JsonMap) =>
    settleArrived(fake.chat, new ChatConversation({ id: 'c1', lastMessage }), drafts, gifts);
  // Another message's id proves nothing about the pending one, so it stays unconfirmed.
  await look({ clientMessageId: 'b' });
  expect(inbox()).toBe('Envio não confirmado');
  // Another tab sends a gift: its confirmation says nothing about the text.
  const gift = { type: 'gift', clientMessageId: 'g' };
  gifts.store('conversa/c1', JSON.stringify(gift));
  // This confirms the text, but the gift is still open, so the inbox says the same as before. Only
  // when the gift is settled too does the rest of the draft show, without "Oi".
  await look(message);
  expect(inbox()).toBe('Envio não confirmado');
  await look(gift);
  expect(inbox()).toBe('Rascunho: Tudo bem?');

  // The other user has replied since, so the message is only in the history.
  drafts.write('conversa/c1', { text: 'Oi', pending: JSON.stringify({ ...message, clientMessageId: 'c' }) });
  const reply = { id: '7', clientMessageId: 'r' };
  // The newest message is "r", so "c" can only be found by looking through the history.
  fake.backend.on('GET', messages, () => ({ messages: [{ id: '6', clientMessageId: 'c' }, reply] }));
  await look(reply);
  await look(reply);
  expect(inbox()).toBeUndefined();
});

// Drafts are cut step by step. While "Oi" is in flight, the unsent part of "Oi Tudo bem?" is "Tudo
// bem?", which is queued. Each confirmation then removes its own text from the front, until "E" is
// left.
test.each([false, true])('a text sent while another is in flight is queued behind it (left: %s)', async (leaves) => {
  await open();
  let respond = () => {};
  fake.backend.on('POST', messages, async ({ body }) => {
    await new Promise<void>((resolve) => (respond = resolve));
    return { message: sent(body) };
  });
  pane.write('Oi');
  const first = pane.sendText();
  // The second tap of a double tap is ignored.
  await pane.sendText();
  pane.write('Oi Tudo bem?');
  await pane.sendText();
  pane.write('Oi Tudo bem? E');
  if (leaves) pane.dispose();
  respond();
  await first;
  await settle();
  // By now `respond` belongs to the second request, which the outbox started when the first one
  // ended.
  respond();
  await settle();
  expect(fake.backend.sent('POST', messages).map(({ body }) => body?.text)).toEqual(['Oi', 'Tudo bem?']);
  expect(pane.text).toBe('E');
});

// Each round gives two entries in `quotes`, the voice note's and then the text's. In the second
// round both would quote "1", so the text goes without; in the third the text has chosen "2" and
// keeps it.
test("a text that is queued behind a voice note has its own quote, but doesn't repeat that of the voice note", async () => {
  const quoted = (id: string) =>
    new ChatMessage({ id, conversationId: 'c1', type: 'text', text: 'Vamos?', sender: {} });
  await open();
  fake.backend.on('POST', '/chat/conversations/:id/audio', () => ({ audio: { id: 'nota' } }));
  for (const [voice, text] of [
    [undefined, '1'],
    ['1', '1'],
    ['1', '2'],
  ]) {
    pane.recorder.restore(new Uint8Array(48_044));
    if (voice) pane.beginReply(quoted(voice));
    const sending = pane.sendVoice();
    // Lets `sendVoice` get past the stopped recorder. It reads the reply only then, so a quote
    // chosen earlier would go to the voice note, and the text wouldn't find the outbox sending.
    await Promise.resolve();
    if (text !== voice) pane.beginReply(quoted(text!));
    pane.write('Sim');
    await pane.sendText();
    await sending;
    await settle();
  }
  const quotes = fake.backend.sent('POST', messages).map(({ body }) => body?.replyToMessageId);
  expect(quotes).toEqual([undefined, '1', '1', undefined, '1', '2']);
});

test('a voice note that fails after its page was left shows a snack bar, and is restored in the conversation', async () => {
  await open();
  const { recorder } = pane;
  recorder.restore(new Uint8Array(48_044));
  fake.backend.on('POST', '/chat/conversations/:id/audio', () => {
    throw fake.backend.offline();
  });
  const sending = pane.sendVoice();
  // `sendVoice` is still waiting for the recorder here. `dispose` puts off disposing of the
  // recorder until that wait is over, so the bytes can still be read.
  pane.dispose();
  await sending;
  const shown = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => shown.unmount());
  shown.render(createElement(SnackBarHost));
  await expect.element(page.getByText('Não foi possível enviar sua mensagem de voz.')).toBeVisible();
  shown.unmount();
  // A draft and not an unconfirmed sending: the upload failed before there was a message that the
  // back-end might have received.
  expect(inbox()).toBe('Rascunho: Mensagem de voz');

  await open();
  // The stored bytes are loaded asynchronously once the conversation allows voice notes, so they
  // aren't there yet when `open` returns.
  await expect.poll(() => pane.recorder.waveBytes?.length).toBe(48_044);
  fake.backend.on('POST', '/chat/conversations/:id/audio', () => ({ audio: { id: 'nota' } }));
  await pane.sendVoice();
  expect([pane.recorder.waveBytes, inbox()]).toEqual([undefined, undefined]);
});

test.each([
  ['reopened', true],
  ['open a second time', false],
])('a voice note and a queued text are sent although the conversation is loading, %s', async (_, closes) => {
  await open();
  const uploaded = Promise.withResolvers<void>();
  fake.backend.on('POST', '/chat/conversations/:id/audio', () =>
    uploaded.promise.then(() => ({ audio: { id: 'nota' } })),
  );
  const first = pane;
  // `open` puts another pane into `pane`, and `afterEach` would dispose only that one.
  onTestFinished(() => first.dispose());
  first.recorder.restore(new Uint8Array(48_044));
  const sending = first.sendVoice();
  await settle();
  first.write('Oi');
  await first.sendText();
  if (closes) first.dispose();
  // Never answers, so the second page is still loading when the outbox, which goes by its newest
  // page, decides whether the note and the text may go out.
  fake.backend.on('GET', '/chat/conversations/:id', () => new Promise(() => {}));
  await open();
  uploaded.resolve();
  await sending;
  await settle();
  expect(fake.backend.sent('POST', messages).map(({ body }) => body?.type)).toEqual(['audio', 'text']);
  // A first page that stayed open must drop its recording too, although the outbox reports the
  // arrival to the newest page: it notices that the stored draft has lost the recording.
  expect([pane.text, inbox(), closes || first.recorder.waveBytes]).toEqual(['', undefined, closes || undefined]);
});

/**
 * Feeds samples to the recorder as the microphone would. It has no effect until a recording has
 * started.
 */
let hear = (_: Uint8Array) => {};
const fakeMicrophone = () =>
  vi.spyOn(BrowserMicrophone.prototype, 'start').mockImplementation(async ({ samples }) => {
    hear = samples;
  });

test.each(['finished', 'running'])('a %s recording can still be sent after a declined call', async (state) => {
  fakeMicrophone();
  await open();
  await pane.startRecording();
  hear(new Uint8Array(48_000));
  if (state === 'finished') await pane.recorder.stop();
  const call = { id: 'k1', caller: { id: 'bia' }, callee: { id: 'me' } };
  fake.socket.say({ type: 'call', call: { ...call, status: 'ringing' } });
  // Makes sure that the call really came in; otherwise the recording would survive for the wrong
  // reason.
  expect(calls.incoming).toBe(true);
  await settle();
  fake.socket.say({ type: 'call', call: { ...call, status: 'ended' } });
  await settle();
  // The call stops a running recording instead of cancelling it. The 48,000 bytes heard become
  // 48,044, since a WAV header of 44 bytes comes before them.
  expect([pane.recorder.recording, pane.recorder.waveBytes?.length]).toEqual([false, 48_044]);
});

test('a call opens the microphone only after that of a recording is closed', async () => {
  const closed = Promise.withResolvers<void>();
  fakeMicrophone();
  vi.spyOn(BrowserMicrophone.prototype, 'stop').mockReturnValue(closed.promise);
  await open();
  await pane.startRecording();
  fake.socket.say({ type: 'call', call: { id: 'k1', status: 'ringing', callee: { id: 'me' } } });
  await settle();
  const steps: string[] = [];
  const released = calls.mediaOwner.releaseOtherMedia(false).then(() => steps.push('released'));
  // Gives a release that doesn't wait for the microphone the time to finish too early, which would
  // put "released" first.
  await settle();
  steps.push('closed');
  closed.resolve();
  await released;
  expect(steps).toEqual(['closed', 'released']);
});

test('a voice note is sent although a call takes the microphone while its recording is finishing', async () => {
  const closed = Promise.withResolvers<void>();
  fakeMicrophone();
  vi.spyOn(BrowserMicrophone.prototype, 'stop').mockReturnValue(closed.promise);
  fake.backend.on('POST', '/chat/conversations/:id/audio', () => ({ audio: { id: 'nota' } }));
  await open();
  await pane.startRecording();
  hear(new Uint8Array(48_000));
  const sending = pane.sendVoice();
  // `sendVoice` has already stored the promise of the stopping recorder, and the release waits for
  // that same promise, so it can't take the bytes away before they are read.
  const released = calls.mediaOwner.releaseOtherMedia(false);
  closed.resolve();
  await Promise.all([sending, released]);
  expect(fake.backend.sent('POST', messages).map(({ body }) => body?.type)).toEqual(['audio']);
});

test('sending a voice note again retries it if it is unconfirmed, and otherwise says what has to be confirmed first', async () => {
  await open();
  markShownOnPage(pane.controller);
  pane.recorder.restore(new Uint8Array(48_044));
  fake.backend
    .on('POST', '/chat/conversations/:id/audio', () => ({ audio: { id: 'nota' } }))
    .on('POST', messages, () => {
      throw fake.backend.offline();
    });
  await pane.sendVoice();
  pane.dispose();
  await open();
  await expect.poll(() => pane.recorder.waveBytes?.length).toBe(48_044);
  fake.backend.on('POST', messages, ({ body }) => ({ message: sent(body) }));
  // The restored bytes are remembered as those already sent, so this retries the pending message
  // under its old id instead of uploading the note again.
  await pane.sendVoice();
  const ids = fake.backend.sent('POST', messages).map(({ body }) => body?.clientMessageId);
  expect([ids.length, ids[1] === ids[0], pane.recorder.waveBytes, inbox()]).toEqual([2, true, undefined, undefined]);

  const shown = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => shown.unmount());
  shown.render(createElement(SnackBarHost));
  unconfirmedGifts(fake.chat).store('conversa/c1', JSON.stringify({ type: 'gift', clientMessageId: 'g' }));
  pane.controller.outbox.recall();
  // A new array is another recording, and the pending message is now a gift, so `sendVoice`
  // neither retries nor sends but shows the message.
  pane.recorder.restore(new Uint8Array(48_044));
  await pane.sendVoice();
  await expect.element(page.getByText(/^Confirme o envio anterior em Reenviar/)).toBeVisible();
});

test("retrying a voice note from before a reload doesn't stop the current recording", async () => {
  drafts.write('conversa/c1', { text: '', pending: JSON.stringify({ type: 'audio', clientMessageId: 'a' }) });
  await open();
  // Set by hand, without a microphone. Confirming the old note clears the stored recording, but
  // the recorder is cancelled only if it holds the very bytes that were sent.
  pane.recorder.recording = true;
  expect(await pane.controller.outbox.retry()).toBe(true);
  expect(pane.recorder.recording).toBe(true);
});

test('gifts are silent only while a voice note is playing', async () => {
  await open();
  fake.backend.on('POST', '/chat/audio/:id/ticket', () => ({ url: '/api/v1/chat/audio/nota' }));
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  await pane.playback.play('nota');
  expect(pane.hearsGifts).toBe(false);
  // The mocked `play` never plays anything, so the pause is reported by hand on the audio element
  // it was called on. The note stays active, but gifts are heard again.
  (play.mock.contexts[0] as HTMLAudioElement).dispatchEvent(new Event('pause'));
  expect([pane.playback.activeId, pane.hearsGifts]).toEqual(['nota', true]);
});

test('a gift that is confirmed after its page was left updates the balance in the header', async () => {
  await open();
  const wallet = SharedWallet.of(fake.chat.api);
  fake.backend.on('GET', '/wallet', () => ({ wallet: { balance: 100 } }));
  await wallet.load('me');
  const sending = pane.controller.outbox.send({ type: 'gift', clientMessageId: 'g' });
  pane.dispose();
  fake.backend.on('GET', '/wallet', () => ({ wallet: { balance: 81 } }));
  await sending;
  // The gift's arrival starts loading the balance without waiting for it, so `sending` may be over
  // before 81 is there.
  await settle();
  expect(wallet.label('me')).toBe('81');
});

test('an unconfirmed gift is known in all tabs, and a draft only in its own', async () => {
  await open();
  fake.backend.on('POST', '/chat/conversations/:id/messages', () => {
    throw fake.backend.offline();
  });
  await pane.controller.outbox.send({ type: 'gift', clientMessageId: 'g' });
  // Drafts belong to a tab, so another tab starts empty.
  sessionStorage.clear();
  drafts = new Drafts(fake.session);
  // Nothing is in flight any more, so closing the last page removes the outbox, and the next
  // `open` has to read the gift from storage.
  pane.dispose();
  await open();
  expect(pane.controller.outbox.pending).toMatchObject({ clientMessageId: 'g' });
  expect(inbox()).toBe('Envio não confirmado');

  localStorage.clear();
  // Browsers send `storage` events only to other documents, so the event is made by hand. A null
  // key means that the whole storage was cleared.
  dispatchEvent(new StorageEvent('storage', { key: null }));
  expect([pane.controller.outbox.pending, inbox()]).toEqual([undefined, undefined]);
  pane.write('Até já');
  expect(inbox()).toBe('Rascunho: Até já');
});

test('an unconfirmed gift from another tab and a text from this one are settled separately', async () => {
  await open();
  const { outbox } = pane.controller;
  let respond = () => {};
  fake.backend.on('POST', messages, async ({ body }) => {
    await new Promise<void>((resolve) => (respond = resolve));
    return { message: sent(body) };
  });
  pane.write('Oi');
  const sending = pane.sendText();
  await settle();
  const elsewhere = unconfirmedGifts(fake.chat);
  onTestFinished(() => elsewhere.dispose());
  // The outbox ignores this while it is sending, and looks again at what is stored once the text
  // has been settled.
  elsewhere.store('conversa/c1', JSON.stringify({ type: 'gift', clientMessageId: 'g' }));
  respond();
  await sending;
  // No other gift can be sent until the first is confirmed: it would be paid twice.
  expect(outbox.pending).toMatchObject({ clientMessageId: 'g' });
  elsewhere.delete('conversa/c1');
  // The gift's entry is gone, so `recall` clears both the pending message and its error.
  outbox.recall();
  expect([outbox.pending, outbox.sendError, inbox()]).toEqual([undefined, undefined, undefined]);
});
