import { expect, it, vi } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { SharedWallet } from './shared_wallet.ts';

it("never shows one user's balance to another", async () => {
  const backend = new FakeBackend();
  const responses: Array<(response: JsonMap) => void> = [];
  backend.on('GET', '/wallet', () => new Promise((resolve) => responses.push(resolve)));
  const wallet = new SharedWallet(backend.api());
  const asked = (count: number) => expect.poll(() => responses.length).toBe(count);

  const first = wallet.load('ana');
  await asked(1);
  expect(wallet.label('ana')).toBe('…');
  responses[0]!({ wallet: { balance: '1234567' } });
  await first;
  expect(wallet.label('ana')).toBe('1.234.567');
  // Rendered for the next user before anything was loaded for them.
  expect(wallet.label('bia')).toBe('…');

  const late = wallet.load('ana');
  await asked(2);
  const next = wallet.load('bia');
  await asked(3);
  responses[1]!({ wallet: { balance: 5 } });
  await late;
  wallet.sync('ana', { wallet: { balance: 6 } });
  expect(wallet.label('bia')).toBe('…');
  responses[2]!({ wallet: {} });
  await next;
  expect(wallet.label('bia')).toBe('Ver saldo');
});

it('keeps the balance during a reload, says so when it fails, and retries when the network is back', async () => {
  const backend = new FakeBackend();
  backend.on('GET', '/wallet', () => ({ wallet: { balance: 80 } }));
  const wallet = new SharedWallet(backend.api());
  await wallet.load('ana');
  backend.on('GET', '/wallet', () => {
    throw backend.offline();
  });
  const reload = wallet.load('ana');
  expect(wallet.label('ana')).toBe('80');
  await reload;
  expect(wallet.label('ana')).toBe('Ver saldo');
  backend.on('GET', '/wallet', () => ({ wallet: { balance: 90 } }));
  dispatchEvent(new Event('online'));
  await expect.poll(() => wallet.label('ana')).toBe('90');

  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await wallet.load('ana');
  expect([wallet.label('ana'), backend.sent('GET', '/wallet').length]).toEqual(['90', 3]);
  vi.restoreAllMocks();
});
