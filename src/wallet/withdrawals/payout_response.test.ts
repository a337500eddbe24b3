import { expect, test } from 'vitest';
import { readPayouts } from './payout_response.ts';

test('each amount is read from its own field', () => {
  const snapshot = readPayouts({
    settings: { minimumCents: '10', maximumCents: '50000', presets: ['500', '1000'] },
    wallet: { balance: '1200', withdrawal: { available: '3.5', held: '12.5' } },
    requests: [{ amountCents: '1250', status: 'pending' }],
    conversions: [{ coins: '700', usd: '7' }],
  });
  expect(snapshot).toMatchObject({
    minimumCents: 10n,
    maximumCents: 50_000n,
    presets: [500n, 1_000n],
    coins: '1200',
    available: '3.5',
    held: '12.5',
    requests: [{ amountCents: '1250' }],
    conversions: [{ dollars: '7' }],
  });
});
