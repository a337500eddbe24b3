import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeChat } from '../../testing/fake_chat.ts';
import { holdTime, settle } from '../../testing/fake_live.ts';
import { SharedWallet } from '../../wallet/shared_wallet.ts';
import { ConversationController } from '../conversation/conversation_controller.ts';
import { ChatGiftChoice } from './chat_gift_choice.ts';

const rose = { id: 'rose', name: 'Rosa', revision: 2, diamonds: '30' };
const crown = { id: 'crown', name: 'Coroa', diamonds: '900' };
const messages = '/chat/conversations/:id/messages';

let fake: FakeChat;
let conversation: ConversationController;
let choice: ChatGiftChoice;
/** The unconfirmed gift that another tab has stored. */
let kept: string | undefined;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  fake = new FakeChat();
  fake.backend
    .on('GET', '/chat/conversations/:id', () => ({ conversation: { id: 'c1', user: { id: 'bia' } } }))
    .on('GET', messages, () => ({ messages: [] }))
    .on('POST', messages, ({ body }) => ({ message: { ...body, id: '9', conversationId: 'c1', sender: { id: 'me' } } }))
    .on('GET', '/chat/gifts', () => ({ gifts: [rose, crown], wallet: { balance: '299' } }))
    .on('GET', '/wallet/inventory', () => ({ gifts: [{ gift: rose, quantity: 4 }] }));
  await fake.connect();
  kept = undefined;
  const writer = { readUnconfirmed: () => kept, keepUnconfirmed() {}, forgetUnconfirmed() {}, arrived() {} };
  conversation = new ConversationController(fake.chat, 'c1', writer);
  choice = new ChatGiftChoice(conversation, '7');
  await settle();
});
afterEach(() => {
  choice.dispose();
  conversation.dispose();
  fake.chat.dispose();
  vi.useRealTimers();
});

const choose = (quantity: number) => {
  choice.chooseGift(choice.offered[0]!);
  choice.chooseQuantity(quantity);
};
const sent = () => fake.backend.sent('POST', messages).map(({ body }) => body);

test('gifts that the user can pay for or owns are sent as a message', async () => {
  choose(10);
  expect([choice.canSend, choice.problem]).toEqual([false, 'Saldo insuficiente para este presente.']);
  choice.chooseSource('inventory');
  choose(5);
  expect([choice.canSend, choice.problem]).toEqual([false, 'Você não tem essa quantidade em Meus presentes.']);
  choose(4);
  expect(await choice.send()).toBe(true);
  const order = { type: 'gift', giftId: 'rose', giftRevision: 2, quantity: 4, source: 'inventory' };
  expect(sent()).toEqual([expect.objectContaining({ ...order, replyToMessageId: '7' })]);
});

test('the error of a failed catalog, with its button, stays until a retry has succeeded', async () => {
  fake.backend.on('GET', '/chat/gifts', () => {
    throw fake.backend.offline();
  });
  const failed = new ChatGiftChoice(conversation);
  await settle();
  expect(failed.catalogState).toBe('failed');
  fake.backend.on('GET', '/chat/gifts', () => ({ gifts: [rose] }));
  const retry = failed.load();
  expect(failed.catalogState).toBe('failed');
  await retry;
  expect(failed.catalogState).toBe('ready');
  failed.dispose();
});

test('the balance is loaded again when a recharge is credited after its panel was closed', async () => {
  fake.backend
    .on('GET', '/wallet', () => ({ wallet: { balance: '900' } }))
    .on('GET', '/chat/gifts', () => ({ gifts: [rose, crown], wallet: { balance: '900' } }));
  await SharedWallet.of(fake.chat.api).load('me');
  await settle();
  expect(choice.balance).toBe(900n);
});

test('a gift whose response was lost is retried with the same id or confirmed by the socket, never sent as a new one', async () => {
  fake.backend.on('POST', messages, () => {
    throw fake.backend.offline();
  });
  choose(1);
  choice.onArrived = vi.fn();
  expect(await choice.send()).toBe(false);
  expect(choice).toMatchObject({ isPending: true, isLocked: true, canSend: true });
  // Retrying stays possible while blocked, because the gift may have been paid for.
  fake.backend.on('GET', '/chat/conversations/:id', () => ({
    conversation: { id: 'c1', user: { id: 'bia' }, interactionBlocked: true },
  }));
  fake.socket.say({ type: 'block', userId: 'bia' });
  await settle();
  expect(conversation.canSend).toBe(false);
  await choice.confirm();
  const [first, second] = sent();
  expect(second).toEqual(first);

  const message = { ...first, id: '9', conversationId: 'c1', sender: { id: 'me' } };
  fake.socket.say({ type: 'message', conversationId: 'c1', message });
  expect([choice.isPending, choice.gift]).toEqual([false, undefined]);
  expect(choice.onArrived).toHaveBeenCalledOnce();
  expect(await choice.confirm()).toBe(false);
  expect(sent()).toHaveLength(2);
});

test('a gift counts as sent if the socket confirms it before the response is lost', async () => {
  fake.backend.on('POST', messages, ({ body }) => {
    const message = { ...body, id: '9', conversationId: 'c1', sender: { id: 'me' } };
    fake.socket.say({ type: 'message', conversationId: 'c1', message });
    throw fake.backend.offline();
  });
  choose(1);
  expect(await choice.send()).toBe(true);
});

test("an unconfirmed gift from another tab replaces the user's choice until it is confirmed", async () => {
  choose(2);
  const other = { type: 'gift', clientMessageId: 'g', giftId: 'crown', quantity: 5, source: 'inventory' };
  kept = JSON.stringify(other);
  conversation.outbox.recall();
  expect(choice).toMatchObject({ isUnconfirmed: true, gift: { id: 'crown' }, quantity: 5, source: 'inventory' });
  expect(await choice.confirm()).toBe(true);
  expect(sent()).toEqual([other]);
});
