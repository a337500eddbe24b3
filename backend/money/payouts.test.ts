/*
 * Tests conversions, withdrawals, their review and the statement, mostly over HTTP against one
 * server that is started once. Balances, settings and the shifted clock carry over from one test
 * to the next, so most tests sign in as a different user and read the current revision first.
 * Development routes stand in for the passing of time and for the reviewer.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestServer, type TestServer } from '../testing/test_client.ts';
import { currentState } from '../testing/unsaved_changes.ts';
import { Payouts } from './payouts.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/**
 * The key is an email address, so it is accepted for both Pix and PayPal.
 */
const recipient = { name: 'Ana Beatriz', key: 'ana@orvik.test' };

test('earnings are converted and paid out exactly, once per request', async () => {
  const { get, post } = await server.signIn('ana');
  const before = await get('/wallet/withdrawals');
  expect(before.wallet).toEqual({ balance: '1703.5', withdrawal: { available: '5', held: '0' } });

  // 1000.123456 coins leave 703.376544 of 1703.5. At 100 coins per dollar they add 10.00123456 to
  // the 5 dollars that were there.
  const conversion = { amount: '1000.123456', requestKey: randomUUID() };
  // The three requests share one key, so one converts and the others must report the same balances
  // without converting again.
  const responses = await Promise.all([1, 2, 3].map(() => post('/wallet/convert', conversion)));
  for (const { body } of responses) {
    expect(body.wallet).toEqual({ balance: '703.376544', withdrawal: { available: '15.00123456', held: '0' } });
  }
  expect(responses[0]!.body.conversions[0].usd).toBe('10.00123456');
  // All but one of these are malformed or zero. "703.376545" is well formed but one millionth more
  // than the remaining balance.
  for (const amount of ['0', '-1', '01', '1e3', '1.1234567', '703.376545', 'NaN']) {
    expect((await post('/wallet/convert', { amount, requestKey: randomUUID() })).status).toBeGreaterThan(400);
  }

  const { revision } = before.settings;
  // 15 dollars fit into the available 15.00123456, so this request is valid and each refusal below
  // comes from the details that replace a part of it.
  const request = { amountCents: '1500', method: 'pix', recipient, revision, requestKey: randomUUID() };
  // The limits are 5 and 50000 cents, so 4 and 50001 are just outside. The latter also exceeds the
  // balance, but the limit is checked first. 1501 cents are within the limits and exceed the
  // balance by less than a cent.
  const refusals = [
    [{ amountCents: '4' }, 'WITHDRAWAL_LIMIT'],
    [{ amountCents: '50001' }, 'WITHDRAWAL_LIMIT'],
    [{ amountCents: '1501' }, 'INSUFFICIENT_BALANCE'],
    [{ revision: 0 }, 'WITHDRAWAL_RULES_CHANGED'],
    [{ method: 'paypal', recipient: { name: 'Ana', key: '11999990000' } }, 'INVALID_RECIPIENT'],
  ] as const;
  for (const [details, code] of refusals) {
    expect((await post('/wallet/withdrawals', { ...request, ...details })).body.error.code).toBe(code);
  }
  for (const { body } of await Promise.all([1, 2, 3].map(() => post('/wallet/withdrawals', request)))) {
    // The amount has moved from available to held once, not three times. An array must match in
    // length, so the two empty objects also prove that only one request was added to the two older
    // ones.
    expect(body).toMatchObject({
      canRequest: false,
      wallet: { withdrawal: { available: '0.00123456', held: '15' } },
      requests: [{ amountCents: '1500', status: 'reviewing' }, {}, {}],
    });
  }
  // A new key makes this a request of its own. Its 5 cents aren't covered either, but the period
  // is checked before the balance.
  const another = { ...request, amountCents: '5', requestKey: randomUUID() };
  expect((await post('/wallet/withdrawals', another)).body.error.code).toBe('WITHDRAWAL_PERIOD');
});

test('a refused withdrawal returns the reserved amount once, and doesn’t use up the period', async () => {
  const person = 'camila@orvik.test';
  const { get, post } = await server.signIn('camila');
  const { people, wallets } = server.service;
  // Dollars have eight decimals, so this adds 15.00123456.
  wallets.dollars.change(people.findByEmail(person)!.id, 1_500_123_456n, 'Ajuste de teste');
  const { revision } = (await get('/wallet/withdrawals')).settings;
  // Each call creates a new key, so no request is taken for a repetition of an earlier one.
  const request = (amountCents = '500') => {
    return { amountCents, method: 'pix', recipient, revision, requestKey: randomUUID() };
  };
  expect((await post('/wallet/withdrawals', request('1500'))).body.wallet.withdrawal.held).toBe('15');
  await server.dev('POST', '/withdrawal', { person, status: 'rejected', reason: 'Chave inválida' });
  // Passes the 30 seconds after which the scheduled review would pay. It must leave the rejected
  // request alone, and the amount must have come back exactly once.
  await server.dev('POST', '/clock', { milliseconds: 60_000 });
  const after = await get('/wallet/withdrawals');
  expect(after).toMatchObject({ canRequest: true, wallet: { withdrawal: { available: '15.00123456', held: '0' } } });
  expect(after.requests[0]).toMatchObject({ status: 'rejected', reason: 'Chave inválida' });

  // Still the same period: the rejected request doesn't count, but this one will once it is paid.
  expect((await post('/wallet/withdrawals', request())).status).toBe(200);
  await server.dev('POST', '/clock', { milliseconds: 60_000 });
  expect((await get('/wallet/withdrawals')).requests[0].status).toBe('paid');
  expect((await post('/wallet/withdrawals', request())).body.error.code).toBe('WITHDRAWAL_PERIOD');

  // Moves on to the next week, so that the freeze is the only obstacle left.
  await server.dev('POST', '/clock', { milliseconds: 7 * 24 * 3_600_000 });
  await server.dev('POST', '/payout-access', { person, frozen: true });
  expect((await post('/wallet/withdrawals', request())).body.error.code).toBe('WITHDRAWAL_FROZEN');
});

test('an account can only be deleted after the review of its withdrawal', async () => {
  const person = 'diego@orvik.test';
  const { id, get, post } = await server.signIn('diego');
  // 500 million units are 5 dollars, exactly the 500 cents requested below.
  server.service.wallets.dollars.change(id, 500_000_000n, 'Ajuste de teste');
  // Users may not withdraw by default.
  await server.dev('POST', '/payout-access', { person, canWithdraw: true });
  const { revision } = (await get('/wallet/withdrawals')).settings;
  const request = { amountCents: '500', method: 'pix', recipient, revision, requestKey: randomUUID() };
  expect((await post('/wallet/withdrawals', request)).status).toBe(200);
  // A function, so that the second attempt has its own request id and token instead of repeating
  // the refused one.
  const deletion = () => ({
    requestId: randomUUID(),
    receiptToken: randomBytes(32).toString('base64url'),
    confirmation: 'DELETE',
    proof: { method: 'password', password: 'orvik1234' },
  });
  expect((await post('/me/account-deletion', deletion())).body.error.code).toBe('WITHDRAWAL_UNDER_REVIEW');
  await server.dev('POST', '/clock', { milliseconds: 60_000 });
  expect((await post('/me/account-deletion', deletion())).status).toBe(200);
});

test('tiny conversions can’t fill the memory, and push out only those of the same user', async () => {
  const { service, signIn } = server;
  const [flooding, other] = [await signIn('luna'), await signIn('thiago')];
  // Calls `Payouts` directly, with the smallest possible amount of one millionth of a coin.
  const convert = (personId: string) => service.get(Payouts).convert(personId, randomUUID(), 1n);
  for (const { id } of [flooding, other]) service.wallets.coins.change(id, 1_000n, 'Ajuste de teste');
  // Converts first, so this is the oldest conversion of the test. A limit shared by all users
  // would push it out before the others.
  convert(other.id);
  for (let count = 0; count < 250; count++) convert(flooding.id);
  // Looks at the persisted records rather than the view, because the view lists at most 50
  // conversions.
  const kept = [...currentState(service.persistedState)].flatMap(([key, json]) =>
    key.startsWith('conversions/') ? [JSON.parse(json).personId] : [],
  );
  const countOf = (personId: string) => kept.filter((id) => id === personId).length;
  expect([countOf(flooding.id), countOf(other.id)]).toEqual([200, 1]);
});

test('Pix and PayPal can be switched off separately', async () => {
  const { post } = await server.signIn('isabela');
  // This user has too few dollars, and the balance is the last thing that `withdraw` checks.
  // `INSUFFICIENT_BALANCE` therefore shows that the method itself was accepted.
  const codesAfter = async (changes: object) => {
    // Each change raises the revision, so the requests must use the one from this response.
    const { revision } = (await server.dev('POST', '/payouts', changes)).body.settings;
    const request = (method: string) =>
      post('/wallet/withdrawals', { amountCents: '500', method, recipient, revision, requestKey: randomUUID() });
    return [(await request('pix')).body.error.code, (await request('paypal')).body.error.code];
  };
  expect(await codesAfter({ pixEnabled: false })).toEqual(['METHOD_UNAVAILABLE', 'INSUFFICIENT_BALANCE']);
  // Settings outlast the previous call, so Pix has to be switched on again explicitly.
  const onlyPix = { pixEnabled: true, paypalEnabled: false };
  expect(await codesAfter(onlyPix)).toEqual(['INSUFFICIENT_BALANCE', 'METHOD_UNAVAILABLE']);
});

test('pages of the statement neither repeat nor skip a line, even if the balance changes in between', async () => {
  const { get } = await server.signIn('ana');
  const keys: string[] = [];
  let next: string | null = '';
  while (next !== null) {
    const page = await get(`/wallet/statement?currency=diamonds&kind=all&limit=7${next && `&cursor=${next}`}`);
    keys.push(...page.entries.map(({ key }: { key: string }) => key));
    next = page.next;
    // Adds a line after each page. If the cursor were a plain offset, the lines would shift and
    // the next page would repeat one.
    await server.dev('POST', '/diamonds', { person: 'ana@orvik.test', amount: 1 });
  }
  const all = (await get('/wallet/statement?currency=diamonds&limit=100')).entries as Record<string, string>[];
  expect(keys).toEqual(all.map(({ key }) => key).filter((key) => keys.includes(key!)));
  // The lines added while paging are in the full list but not among the keys. More than five of
  // them show that the balance changed between several pages.
  expect(all.length - keys.length).toBeGreaterThan(5);

  // The amounts of all lines that changed the balance add up to it.
  const moved = all.filter(({ after }) => after !== undefined);
  const sum = moved.reduce((sum, { amount }) => sum + BigInt(amount!), 0n);
  expect(`${sum}`).toBe((await get('/wallet')).balance);
  // Lines without a balance afterwards are recharges that failed and so moved nothing.
  expect(all.filter(({ after }) => after === undefined).map(({ status }) => status)).toEqual(['declined', 'expired']);

  // Uses the server's clock, because earlier tests have moved it days ahead of the real time.
  const recent = await get(`/wallet/statement?from=${encodeURIComponent(server.service.clock.iso(-60_000))}`);
  expect(new Set(recent.entries.map(({ label }: { label: string }) => label))).toEqual(new Set(['Ajuste de teste']));
  expect((await get('/wallet/statement?cursor=x')).error.code).toBe('INVALID_FILTER');
});
