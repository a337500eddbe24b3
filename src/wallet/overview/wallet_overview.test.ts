import { expect, test } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { WalletOverview } from './wallet_overview.ts';
import { unitLabel } from './wallet_response.ts';

const answerWith = (balance: string): JsonMap => ({ wallet: { balance } });

test('only the latest response is shown and passed to the header', async () => {
  const responses: Array<(response: JsonMap) => void> = [];
  const backend = new FakeBackend()
    .on('GET', '/wallet/inventory', () => ({}))
    .on('GET', '/wallet', () => new Promise((resolve) => responses.push(resolve)));
  const heard: JsonMap[] = [];
  const overview = new WalletOverview(backend.api(), (response) => heard.push(response));
  const older = overview.refresh();
  await expect.poll(() => responses.length).toBe(1);
  const newer = overview.refresh();
  await expect.poll(() => responses.length).toBe(2);
  responses[1]!(answerWith('70'));
  await newer;
  responses[0]!(answerWith('100'));
  await older;
  expect(overview.wallet?.balances.diamonds).toBe('70');
  expect(heard).toEqual([answerWith('70')]);

  const afterwards = overview.refresh();
  await expect.poll(() => responses.length).toBe(3);
  overview.dispose();
  responses[2]!(answerWith('5'));
  await afterwards;
  expect(heard).toHaveLength(1);
});

test('a failed wallet request removes the balance, a failed gift request keeps it', async () => {
  const backend = new FakeBackend().on('GET', '/wallet', () => answerWith('80'));
  const overview = new WalletOverview(backend.api(), () => {});
  await overview.refresh();
  expect(overview).toMatchObject({ waiting: false, error: undefined, giftsFailed: true });
  expect(overview.wallet?.balances.diamonds).toBe('80');

  backend.on('GET', '/wallet', () => {
    throw backend.refuse(503, 'BUSY', 'Volte em instantes.');
  });
  await overview.refresh();
  expect(overview).toMatchObject({ wallet: undefined, error: 'Volte em instantes.' });

  backend.on('GET', '/wallet', () => answerWith('81'));
  const again = overview.refresh();
  expect(overview).toMatchObject({ waiting: true, error: undefined });
  await again;
  expect(overview.wallet?.balances.diamonds).toBe('81');
});

test('malformed fields are shown as unknown and leave the others intact', async () => {
  const backend = new FakeBackend()
    .on('GET', '/wallet/inventory', () => ({}))
    .on('GET', '/wallet', () => ({
      wallet: { coins: { balance: 'muito', referenceCurrency: 'EUR', referenceAmount: '1' } },
      entries: [null, {}, { amount: -30, balanceAfter: 12480, reason: 'Rosa', createdAt: 'ontem' }],
      coinEntries: 'nenhum',
    }));
  const overview = new WalletOverview(backend.api(), () => {});
  await overview.refresh();
  const { balances, dollars, movements } = overview.wallet!;
  expect([unitLabel('diamonds', balances.diamonds), unitLabel('coins', balances.coins), dollars]).toEqual([
    '—',
    '—',
    undefined,
  ]);
  expect(movements).toEqual({
    diamonds: [
      { amount: '0', balanceAfter: undefined, reason: undefined, at: undefined },
      { amount: '-30', balanceAfter: '12480', reason: 'Rosa', at: undefined },
    ],
    coins: [],
  });
});
