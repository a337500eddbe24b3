import { expect, test } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NotificationList } from './notification_list.ts';

const unread = { id: 'a b', type: 'account.news', title: 'Novidade', body: '', readAt: null };

function begin() {
  const backend = new FakeBackend();
  const list = new NotificationList(backend.api());
  const isRead = () => list.value?.map((notification) => notification.isRead);
  return { backend, list, isRead };
}

test('a stale poll does not mark a notification as unread again', async () => {
  const { backend, list, isRead } = begin();
  let answerPoll = (_: unknown) => {};
  backend.on('GET', '/notifications', () => new Promise((resolve) => (answerPoll = resolve)));
  const poll = list.load({ quiet: true });
  await expect.poll(() => backend.requests.length).toBe(1);

  backend.on('GET', '/notifications', () => ({ notifications: [{ ...unread, readAt: '2026-12-30T10:00:00Z' }] }));
  backend.on('POST', '/notifications/:id/read', () => ({}));
  await Promise.all([list.markRead(unread.id), list.markRead(unread.id)]);
  answerPoll({ notifications: [unread] });
  await poll;

  expect(isRead()).toEqual([true]);
  expect(backend.sent('POST', '/notifications/:id/read')).toHaveLength(1);
  expect(backend.requests.at(1)?.params.id).toBe(unread.id);
});

test('an error keeps the last list until a load succeeds, and malformed notifications are left out', async () => {
  const { backend, list } = begin();
  backend.on('GET', '/notifications', () => ({ notifications: [{ title: 'sem id' }, unread, { id: '2', title: 5 }] }));
  await list.load();
  expect(list.value?.map(({ id }) => id)).toEqual([unread.id]);

  backend.on('GET', '/notifications', () => {
    throw backend.refuse(503, 'DOWN', 'Em manutenção.');
  });
  await list.load();
  expect(list).toMatchObject({ error: 'Em manutenção.', loading: false, value: { length: 1 } });

  backend.on('GET', '/notifications', () => ({ notifications: 'nothing' }));
  await list.load({ quiet: true });
  expect(list.error).toBe('Não foi possível consultar suas notificações.');

  backend.on('GET', '/notifications', () => ({ notifications: [] }));
  await list.load({ quiet: true });
  expect(list).toMatchObject({ error: undefined, value: [] });
});
