import { expect, test } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { Statement } from './statement.ts';

const entry = (label: string) => ({ key: label, label, amount: '1', currency: 'diamonds', reference: label });

test('all pages use the lower time bound of the first page', async () => {
  const pages: JsonMap[] = [
    { entries: [entry('a')], next: 'c~*1' },
    { entries: [entry('b')], next: null },
  ];
  const backend = new FakeBackend();
  const addresses: string[] = [];
  backend.on('GET', '/wallet/statement', ({ query }) => {
    addresses.push([...query].map(([name, value]) => `${name}=${value}`).join(' '));
    return pages.shift();
  });
  const statement = new Statement(backend.api(), 'all');
  const before = Date.now();
  await statement.choose({ period: '7' });
  const [, from = ''] = /^currency=all kind=all limit=30 from=(\S+)$/.exec(addresses[0]!) ?? [];
  expect(Math.abs(before - 7 * 86_400_000 - Date.parse(from))).toBeLessThan(5000);
  await statement.load({ append: true });
  expect(addresses[1]).toBe(`currency=all kind=all limit=30 cursor=c~*1 from=${from}`);
  expect(statement.entries.map(({ label }) => label)).toEqual(['a', 'b']);
  expect(statement.next).toBeUndefined();
});

test('only the response to the latest choice is shown', async () => {
  const responses = new Map<string, (response: JsonMap) => void>();
  const backend = new FakeBackend().on('GET', '/wallet/statement', ({ query }) => {
    return new Promise((resolve) => responses.set(query.get('kind')!, resolve));
  });
  const statement = new Statement(backend.api(), 'orvik');
  const first = statement.choose({ kind: 'recharge' });
  const second = statement.choose({ kind: 'refund' });
  await expect.poll(() => responses.size).toBe(2);
  responses.get('recharge')!({ entries: [entry('old')], next: 'more' });
  await first;
  expect(statement).toMatchObject({ entries: [], loading: true, next: undefined });
  responses.get('refund')!({ entries: [entry('new')], next: null });
  await second;
  expect(statement.entries.map(({ label }) => label)).toEqual(['new']);
  expect(statement.loading).toBe(false);
});

test('a page that fails to load leaves the previous ones and can be retried', async () => {
  const responses: unknown[] = [
    { entries: [entry('a')], next: 'c1' },
    { entries: [entry('b'), 'odd'], next: 'c2' },
    { entries: [entry('b')], next: null },
  ];
  const backend = new FakeBackend().on('GET', '/wallet/statement', () => responses.shift());
  const statement = new Statement(backend.api(), 'all');
  await statement.load();
  await statement.load({ append: true });
  expect(statement.error).toBe('O servidor enviou uma resposta inesperada. Tente novamente.');
  expect(statement.entries).toHaveLength(1);
  await statement.load({ append: true });
  expect(backend.sent('GET', '/wallet/statement').map(({ query }) => query.get('cursor'))).toEqual([null, 'c1', 'c1']);
  expect(statement.entries.map(({ label }) => label)).toEqual(['a', 'b']);
});
