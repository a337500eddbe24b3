/*
 * Exercises registration, sign-in, confirmation codes, support tickets, account deletion, access
 * review, the public demonstration and legal acceptance, largely over HTTP against one shared
 * server. That server starts once, so users, counted attempts and the moved clock carry over from
 * test to test, and only the sign-in options and the demonstration are reset in between. Many
 * tests therefore use a user, phone number or sender address of their own. Where HTTP can't set
 * something up or show it, they reach into `server.service`, which runs in the same process.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { request } from 'node:http';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { hour } from '../../contract/durations.ts';
import { publicPicture } from '../people/public_picture.ts';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer } from '../testing/test_client.ts';
import { Challenges } from './confirmation_codes.ts';
import { hashPasswordNow } from './passwords.ts';
import { PushDevices } from './push_devices.ts';

let server: TestServer;
/**
 * Several tests sign in with these, so no test may change Ana's password or delete her account.
 */
const ana = { email: 'ana@orvik.test', password: 'orvik1234' };

beforeAll(async () => {
  server = await startTestServer();
});
afterEach(async () => {
  // Runs after failed tests too, so an option that a test switched on can't disturb the next one.
  await server.dev('POST', '/options', { emailVerificationRequired: false, smsProvider: 'local' });
  await server.dev('POST', '/demo', { enabled: false });
});
afterAll(() => server.close());

/**
 * Moves the shared clock forward instead of sleeping. Later tests start from the moved time.
 */
const wait = (milliseconds: number) => server.dev('POST', '/clock', { milliseconds });

test('a new user registers with a code, signs in again and completes the profile', async () => {
  const { guest, dev } = server;
  const account = { email: 'Maria@Example.com', password: 'uma senha longa' };
  // With verification on, registering returns a challenge instead of a session.
  await dev('POST', '/options', { emailVerificationRequired: true });
  const challenge = await guest.post('/auth/register', account);
  // Ten minutes are 600,000 ms, given to the client as 600 seconds. The small `m` shows that the
  // address was put in lower case before it was masked.
  expect(challenge.body).toMatchObject({ maskedDestination: 'm•••@example.com', expiresIn: 600, retryAfter: 60 });
  expect((await guest.post('/auth/login', account)).status).toBe(403);

  // The test code is accepted here because the request comes from this machine, so the test
  // needn't read the random code from the log.
  const confirmation = { challengeId: challenge.body.challengeId, code: '000000' };
  const session = await guest.post('/auth/email/verify', confirmation);
  expect(session.body.user).toMatchObject({ email: 'maria@example.com', profileCompleted: false });
  // The response may have been lost: repeating the confirmation signs in to the same account.
  expect((await guest.post('/auth/email/verify', confirmation)).body.user.id).toBe(session.body.user.id);
  // Without verification there is no challenge to hide behind: a taken address is refused with
  // 409.
  await dev('POST', '/options', { emailVerificationRequired: false });
  expect((await guest.post('/auth/register', account)).status).toBe(409);

  const maria = server.withToken((await guest.post('/auth/login', account)).body.accessToken);
  const pngOf = (file: Buffer) => `data:image/png;base64,${file.toString('base64')}`;
  const png = pngOf(readFileSync('public/assets/orvik/icon-100.png'));
  // Begins like a real PNG but holds no image data, so a check of the first bytes alone wouldn't
  // refuse it.
  const rubbish = pngOf(Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x04\0\0\0\x04\0…picture', 'latin1'));
  // Builds a row for a name that imitates the service. `as const` keeps it a pair, like the rows
  // written out in the table.
  const posing = (displayName: string) => [{ displayName, avatarDataUrl: png }, 422] as const;
  // The order matters. A name without a photo is refused in the second row, while no photo is
  // stored yet, but `Igor Viktor` passes without one because the row with the Persian name has
  // stored it. That name also contains the letters of `orvik` across its space, so a search that
  // merely drops spaces would refuse it wrongly. The Persian name needs its invisible joiner,
  // whereas a name of nothing but invisible characters is refused.
  const attempts = [
    [{ displayName: ' M ', avatarDataUrl: png }, 422],
    [{ displayName: 'Maria' }, 422],
    [{ displayName: 'Maria', avatarDataUrl: 'data:image/png;base64,PHN2Zz4=' }, 422],
    [{ displayName: 'Maria', avatarDataUrl: rubbish }, 422],
    [{ displayName: '\u200b\u200b\u200b', avatarDataUrl: png }, 422],
    [{ displayName: '\u202eairaM', avatarDataUrl: png }, 422],
    [{ displayName: 'Maria\nSuporte', avatarDataUrl: png }, 422],
    [{ displayName: 'می\u200cنا 👩🏽‍🚀', avatarDataUrl: png }, 200],
    ...['Orvik Live', 'ORVIK', 'o r v i k  live', 'Equipe 0rvik', 'Οrvіk', 'ᴏʀᴠɪᴋ', '🅾🆁🆅🅸🅺', 'SuporteOrvik'].map(
      posing,
    ),
    [{ displayName: 'Igor Viktor' }, 200],
    [{ displayName: ' Maria ', avatarDataUrl: png }, 200],
  ] as const;
  // Sent one after another, because later rows rely on the profile that earlier ones left behind.
  for (const [body, status] of attempts) expect((await maria.post('/auth/profile', body)).status).toBe(status);
  const { user } = await maria.get('/auth/me');
  expect(user).toMatchObject({ displayName: 'Maria', profileCompleted: true });
  const photo = await fetch(server.address + user.avatarUrl);
  expect(photo.headers.get('content-type')).toBe('image/png');
  // Even the same picture, uploaded again, gets a new address, and the old one stops working.
  await maria.post('/auth/profile', { displayName: 'Maria', avatarDataUrl: png });
  expect((await fetch(server.address + user.avatarUrl)).status).toBe(404);
});

test('attempts at passwords and codes are limited, and a code is valid for one purpose only', async () => {
  const { guest } = server;
  const login = (password: string) => guest.post('/auth/login', { email: 'kenji@orvik.test', password });
  // Sent all at once, so each try has to be counted before its slow password check ends. Otherwise
  // all 14 would be judged; with a limit of 10, only 10 may get the answer for a wrong password.
  const tries = await Promise.all(Array.from({ length: 14 }, (_, index) => login(`wrong${index}`)));
  expect(tries.filter(({ status }) => status === 403)).toHaveLength(10);
  // Once the limit is reached, even the right password is refused.
  expect((await login('orvik1234')).status).toBe(429);
  await wait(hour);
  expect((await login('orvik1234')).status).toBe(200);

  const { challengeId } = (await guest.post('/auth/phone/start', { phone: '+5521988887777' })).body;
  // The challenge was made for signing in by phone. For another purpose it is treated like an
  // expired one, and this happens before a wrong code is counted.
  expect((await guest.post('/auth/email/verify', { challengeId, code: '000000' })).status).toBe(410);
  // The real code is random, so this one is wrong in all but one of a million runs.
  for (let index = 0; index < 5; index += 1) await guest.post('/auth/phone/verify', { challengeId, code: '123456' });
  // Five wrong codes use up the challenge, so it now refuses even a code that would have been
  // accepted.
  expect((await guest.post('/auth/phone/verify', { challengeId, code: '000000' })).status).toBe(429);
});

test('new codes don’t allow more guesses, and a stranger’s guesses don’t lock out the owner', async () => {
  const phone = '+5521977776666';
  const post = async (path: string, body: object) => {
    // The header makes these requests count for another address than those of `server.guest`,
    // which plays the owner below.
    const request = { method: 'POST', headers: { 'X-Forwarded-For': '192.168.0.30' }, body: JSON.stringify(body) };
    return (await fetch(`${server.address}/api/v1/auth/phone/${path}`, request)).json();
  };
  const refusals: string[] = [];
  for (let codes = 0; codes < 5; codes++) {
    const { challengeId } = await post('start', { phone });
    // A word can't match a random six-digit code by chance, so the count below is exact.
    for (let tries = 0; tries < 5; tries++) {
      refusals.push((await post('verify', { challengeId, code: 'wrong' })).error.code);
    }
  }
  // Five codes with five tries each make 25 guesses. The first 20 are judged, and the last five
  // meet the daily limit for this number and address, although each new challenge starts with no
  // wrong codes.
  expect(refusals.filter((code) => code === 'INVALID_CODE')).toHaveLength(20);
  // The limit lasts a day, so the text must not ask to wait a few minutes.
  const { challengeId: latest } = await post('start', { phone });
  // This challenge is fresh, so the refusal can only come from the daily limit, whose text names
  // tomorrow.
  expect((await post('verify', { challengeId: latest, code: '000000' })).error.message).toContain('amanhã');
  // The same number from the owner's address has its own count and still gets in.
  const { challengeId } = (await server.guest.post('/auth/phone/start', { phone })).body;
  expect((await server.guest.post('/auth/phone/verify', { challengeId, code: '000000' })).status).toBe(200);
});

test('wrong codes don’t lock out everybody else of a mobile network for more than an hour', async () => {
  // A separate instance starts with empty limits, so guesses from other tests don't count. It
  // shares the service's clock, which `wait` moves.
  const challenges = new Challenges(server.service);
  const caller = { address: '192.168.0.31', isDeveloper: true };
  const enter = (address: string, code: string) => {
    // Sending happens at once and confirming in the returned function. Repeated calls thus guess
    // at one challenge, and a refusal to send fails the test instead of passing as the expected
    // error.
    const { challengeId } = challenges.send('register', address, '', caller);
    return () => challenges.confirm('register', { challengeId, code }, caller);
  };
  // 50 addresses with 4 tries each make 200 wrong codes from one sender. No challenge reaches its
  // 5 and no destination its 20, so only the limit over all destinations can be what refuses the
  // next code.
  for (let count = 0; count < 50; count++) {
    const guess = enter(`${count}@orvik.test`, 'wrong');
    for (let tries = 0; tries < 4; tries++) expect(guess).toThrow('não confere');
  }
  expect(enter('maria@orvik.test', '000000')).toThrow('muitas tentativas');
  // The limit over all destinations has a window of an hour, while that of a single destination
  // lasts a day.
  await wait(hour);
  expect(enter('maria@orvik.test', '000000')).not.toThrow();
});

test('the test code opens accounts only for pages and programs of this machine', async () => {
  const production = await startTestServer({ production: true });
  onTestFinished(() => production.close());
  // Registered before the service was published.
  const [phone, passwordHash] = ['+5511999990000', hashPasswordNow(ana.password)];
  // Gives the production server an account with the same e-mail, phone and password as Ana's, so
  // different answers below come from the mode and not from the data.
  production.service.people.add({ email: ana.email, phone, passwordHash, createdAt: production.service.clock.iso() });
  // Signs in by phone with the test code and returns the status: 200 if the caller counts as this
  // machine, 422 if the code is taken for a wrong one.
  const enter = async ({ address }: { address: string }, headers: Record<string, string> = {}) => {
    const post = (path: string, body: object) =>
      fetch(`${address}/api/v1${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    const { challengeId } = await (await post('/auth/phone/start', { phone })).json();
    return (await post('/auth/phone/verify', { challengeId, code: '000000' })).status;
  };
  expect(await enter(server, { Origin: 'http://localhost:4430' })).toBe(200);
  // A browser on this machine may show a foreign page, so the connection alone isn't enough: the
  // origin has to be local too.
  expect(await enter(server, { Origin: 'https://foreign.example' })).toBe(422);
  // A forwarded request comes from elsewhere, even though the connection itself is local.
  expect(await enter(server, { 'X-Forwarded-For': '192.168.0.7' })).toBe(422);
  // In production the test code isn't accepted, even from this machine and without any header.
  expect(await enter(production)).toBe(422);
  expect((await server.guest.post('/auth/login', ana)).status).toBe(200);
  // The stored hash belongs to this very password, so the refusal is due to production mode.
  expect((await production.guest.post('/auth/login', ana)).status).toBe(403);
});

test('attackers who guess passwords lock out only themselves', async () => {
  const login = async (password: string, address: string) => {
    const headers = { 'X-Forwarded-For': address };
    const body = JSON.stringify({ email: 'thiago@orvik.test', password });
    return (await fetch(`${server.address}/api/v1/auth/login`, { method: 'POST', headers, body })).status;
  };
  // Ten guesses use up what one address may try for this account.
  const guess = (address: string) => Promise.all(Array.from({ length: 10 }, () => login('guess', address)));
  const [owner, stranger] = ['192.168.0.2', '192.168.0.3'];
  await guess(stranger);
  expect(await login('orvik1234', stranger)).toBe(429);
  // This has to succeed before the guesses from many addresses below, because it makes the owner's
  // address a known one.
  expect(await login('orvik1234', owner)).toBe(200);
  // Attempts from many addresses are limited too, but an address that has signed in before isn't affected.
  for (let last = 10; last < 20; last += 1) await guess(`192.168.0.${last}`);
  // This address hasn't tried yet. It is refused because of the 110 guesses that eleven other
  // addresses made for the same account.
  expect(await login('orvik1234', '192.168.0.20')).toBe(429);
  expect(await login('orvik1234', owner)).toBe(200);
});

test('registrations from one address are limited, without affecting others', async () => {
  const register = async (address: string, password: string) => {
    const headers = { 'Content-Type': 'application/json', 'X-Forwarded-For': address };
    const body = JSON.stringify({ email: 'joana@example.com', password });
    return (await fetch(`${server.address}/api/v1/auth/register`, { method: 'POST', headers, body })).status;
  };
  // Refused attempts count too. They also avoid hashing a hundred passwords here.
  for (let tries = 0; tries < 100; tries++) expect(await register('192.168.0.20', 'curta')).toBe(422);
  // The request is valid now, but the 100 refused ones have used up the allowance of the address.
  expect(await register('192.168.0.20', 'uma senha longa')).toBe(429);
  // The same e-mail address can be registered from elsewhere, so none of the refused attempts
  // created an account.
  expect(await register('192.168.0.21', 'uma senha longa')).toBe(200);
});

test('a password reset ends all older sessions and their pushes, and doesn’t reveal who has an account', async () => {
  const { guest, signIn } = server;
  const old = await signIn('marina');
  // Gives the reset a device to remove. Without it, the empty list at the end would prove nothing.
  await old.post('/push/devices', { installationId: 'lost phone' });
  const devices = () => server.service.get(PushDevices).of(server.service.people.findByEmail('marina@orvik.test')!.id);
  expect(devices()).toHaveLength(1);
  const unknown = await guest.post('/auth/password/forgot', { email: 'nobody@example.com' });
  const known = await guest.post('/auth/password/forgot', { email: 'marina@orvik.test' });
  // The values differ anyway, such as the challenge id, but an extra or absent field would tell
  // who has an account.
  expect(Object.keys(unknown.body)).toEqual(Object.keys(known.body));
  const reset = (challengeId: string) =>
    guest.post('/auth/password/reset', { challengeId, code: '000000', password: 'nova senha' });
  // The challenge for an unknown address is a decoy: it refuses even the test code, with the same
  // answer as for a wrong code.
  expect((await reset(unknown.body.challengeId)).status).toBe(422);
  expect((await reset(known.body.challengeId)).status).toBe(200);
  expect((await old.request('GET', '/auth/me')).status).toBe(401);
  expect(devices()).toEqual([]);
  expect((await guest.post('/auth/login', { email: 'marina@orvik.test', password: 'nova senha' })).status).toBe(200);
});

test('nothing that began before a password reset gives access after it', async () => {
  const { guest, signIn, service } = server;
  const thief = await signIn('camila');
  // With this `Expect` header the client sends only the headers and holds back the two bytes of
  // the body, so the request stays half done for as long as the test needs.
  const headers = { Authorization: `Bearer ${thief.token}`, 'Content-Length': 2, Expect: '100-continue' };
  const ticket = request(`${server.address}/api/v1/chat/socket-ticket`, { method: 'POST', headers });
  ticket.flushHeaders();
  // The server has now received the headers with the old token, so the request began before the
  // reset.
  await once(ticket, 'continue');

  const email = 'camila@orvik.test';
  const { challengeId } = (await guest.post('/auth/password/forgot', { email })).body;
  const reset = guest.post('/auth/password/reset', { challengeId, code: '000000', password: 'nova senha' });
  // The logins use Camila's old password, which is the same as Ana's, and race with the reset. One
  // that checked the password before the change must not leave a session behind after it.
  await Promise.all([reset, ...Array.from({ length: 4 }, () => guest.post('/auth/login', { ...ana, email }))]);
  expect([...service.sessions.byFingerprint.values()].filter(({ personId }) => personId === thief.id)).toEqual([]);
  // Completes the held request with the two bytes that were announced. Its token was valid at the
  // start but must be refused now.
  ticket.end('{}');
  expect((await once(ticket, 'response'))[0].statusCode).toBe(401);
});

test('with Firebase, only an identity token for the same number opens the account', async () => {
  const { guest, dev } = server;
  await dev('POST', '/options', { smsProvider: 'firebase' });
  // This number belongs to Ana's account, as the last line of the test shows.
  const phone = '+5511999990000';
  const { challengeId } = (await guest.post('/auth/phone/start', { phone })).body;
  const tokenFor = async (number: string) => (await dev('POST', '/firebase-token', { phone: number })).body.idToken;
  const enter = (idToken: string) => guest.post('/auth/social', { provider: 'firebase', challengeId, idToken });
  expect((await enter('made up')).status).toBe(422);
  // A genuine token isn't enough: its number has to be the one that the challenge was sent to.
  expect((await enter(await tokenFor('+5511999990001'))).status).toBe(422);
  // The two refused tokens haven't used up the challenge, so the right one still works with it.
  expect((await enter(await tokenFor(phone))).body.user.email).toBe(ana.email);
});

test('a support ticket is created once per idempotency key, answered after a while, and hidden from other users', async () => {
  const { signIn } = server;
  const [mine, other] = [await signIn('luna'), await signIn('thiago')];
  const requestKey = randomUUID();
  const ticket = {
    subject: 'Não consigo entrar',
    body: 'O código não chega no meu e-mail.',
    department: 'support',
    requestKey,
  };
  // A refused request uses up no key.
  expect((await mine.post('/support/tickets', { ...ticket, body: 'curto' })).status).toBe(422);
  // Sent together with one key, so the second arrives while the first may still be running. Both
  // must get the same ticket.
  const [first, again] = await Promise.all([1, 2].map(() => mine.post('/support/tickets', ticket)));
  expect(again!.body).toEqual(first!.body);
  expect((await mine.get('/support/tickets')).tickets).toHaveLength(1);

  const path = `/support/tickets/${first!.body.ticket.id}`;
  // The answer is 404 and not 403, which would confirm that the ticket exists.
  expect((await other.request('GET', path)).status).toBe(404);
  expect((await other.post(`${path}/messages`, { body: 'Oi', requestKey })).status).toBe(404);
  // Moves past the delay after which support answers by itself.
  await wait(21_000);
  const answered = await mine.get(path);
  expect(answered.ticket.status).toBe('waiting_user');
  expect(answered.messages.map(({ staff }: { staff: boolean }) => staff)).toEqual([false, true]);

  const [notification] = (await mine.get('/notifications')).notifications;
  expect(notification.data.ticketId).toBe(first!.body.ticket.id);
  expect((await other.post(`/notifications/${notification.id}/read`)).status).toBe(404);
  expect((await mine.post(`/notifications/${notification.id}/read`)).status).toBe(200);

  // A new message needs a new key, or it would count as a repetition of the ticket.
  const thanks = { body: 'Deu certo, obrigada!', requestKey: randomUUID() };
  await mine.post(`${path}/messages`, thanks);
  await wait(21_000);
  expect((await mine.get(path)).ticket.status).toBe('resolved');
});

test('an account is deleted with proof of identity, and its receipt can be requested after a lost response', async () => {
  const { guest, dev, signIn } = server;
  const noah = await signIn('noah');
  // 32 bytes make 43 characters of unpadded base64url, exactly the length that the deletion route
  // demands.
  const receiptToken = randomBytes(32).toString('base64url');
  const request = { requestId: randomUUID(), receiptToken, confirmation: 'DELETE' };
  // Every attempt uses the same request id, so a failed proof must not use it up.
  const remove = (proof: object) => noah.post('/me/account-deletion', { ...request, proof });
  expect((await remove({ method: 'password', password: 'wrong' })).status).toBe(403);

  const other = await signIn(ana.email);
  // Leaves a trace of Noah with another user, to check at the end that the deletion removes it
  // there too.
  server.service.notifications.add(other.id, { type: 'live.following_started', about: noah.id });
  const foreign = await other.post('/me/account-deletion/challenge', { method: 'email_code' });
  const { challengeId } = foreign.body;
  // The code is right but was requested by Ana, so it proves nothing about Noah's account.
  expect((await remove({ method: 'email_code', challengeId, code: '000000' })).status).toBe(403);
  expect((await guest.post('/account-deletion/receipt', request)).status).toBe(404);

  // The service carries out the deletion and then drops the connection, so the client can't know
  // whether it worked.
  await dev('POST', '/drop', { path: '/me/account-deletion', method: 'POST', when: 'after' });
  await expect(remove({ method: 'password', password: 'orvik1234' })).rejects.toThrow();
  // The session went with the account, so repeating the request gives 401 and only the open
  // receipt route can tell the outcome.
  expect((await remove({ method: 'password', password: 'orvik1234' })).status).toBe(401);
  const receipt = await guest.post('/account-deletion/receipt', request);
  expect(receipt.body).toMatchObject({ requestId: request.requestId, status: 'completed' });
  expect((await guest.post('/account-deletion/receipt', { ...request, receiptToken: 'guess' })).status).toBe(404);
  expect((await guest.post('/auth/login', { email: 'noah@orvik.test', password: 'orvik1234' })).status).toBe(403);
  expect(JSON.stringify(await other.get('/notifications'))).not.toContain(noah.id);
});

test('a photo that is waiting while its user deletes the account is not stored', async () => {
  const { people, pictures, clock } = server.service;
  // A user made for this test, because the account gets deleted.
  const { id } = people.add({ displayName: 'Maria', createdAt: clock.iso() });
  const maria = await server.signIn(id);
  // The pictures belong to the shared server, so the spy is removed again even if the test fails.
  const store = vi.spyOn(pictures, 'add');
  onTestFinished(() => store.mockRestore());
  const large = sharp({ create: { width: 4096, height: 4096, channels: 3, background: '#c36' } });
  // Started but not awaited: this large picture keeps the processing busy, so the small icon sent
  // next has to wait behind it.
  const earlier = publicPicture('another user', 'image/png', await large.png().toBuffer());
  const icon = readFileSync('public/assets/orvik/icon-100.png', 'base64');
  const photo = maria.post('/auth/profile', { displayName: 'Maria', avatarDataUrl: `data:image/png;base64,${icon}` });
  await earlier;
  // Runs as soon as the large picture is done, while the request with the icon is still under way.
  // The route has to notice afterwards that its user is gone.
  server.service.deleteAccount(id);
  expect((await photo).status).toBe(401);
  expect(store).not.toHaveBeenCalled();
});

test('a user under access review can only reach support, and receives nothing more over an open socket', async () => {
  const { dev, signIn } = server;
  const diego = await signIn('diego');
  // `closed` is a promise of the close code, taken before the review begins so that the event
  // can't be missed.
  const { closed } = await diego.openSocket('/chat');
  await dev('POST', '/review', { person: 'diego@orvik.test' });
  expect(await closed).toBe(4401);
  const refused = await diego.request('GET', '/auth/me');
  // The answer is 403 and not 401, because the session itself survives: the same token works again
  // at the end of the test.
  expect(refused.status).toBe(403);
  expect(refused.body.error.code).toBe('ACCESS_REVIEW');
  expect((await (await signIn(ana.email)).request('GET', '/auth/me')).status).toBe(200);
  const letter = { email: 'diego@orvik.test', body: 'Por que perdi o acesso?', requestKey: randomUUID() };
  // This path is one of those that stay open during a review.
  expect((await diego.post('/access/contact', letter)).status).toBe(200);
  await dev('DELETE', '/review');
  expect((await diego.request('GET', '/auth/me')).status).toBe(200);
});

test('in the public demonstration, personas sign in with their own credentials and share nothing that visitors write', async () => {
  const { guest, dev, signIn } = server;
  expect(await guest.get('/demo/options')).toEqual({ enabled: false });
  const ticket = { subject: 'Meu CPF', body: 'Ele mudou, e agora?', department: 'support', requestKey: randomUUID() };
  // Written by a regular user while the demonstration is off. No visitor may see it later.
  expect((await (await signIn('rafael')).post('/support/tickets', ticket)).status).toBe(200);
  await dev('POST', '/demo', { enabled: true });
  const [persona, second] = (await guest.get('/demo/options')).personas;
  const enter = (credentials: object) => guest.post('/demo/auth/login', { personaId: persona.id, ...credentials });
  expect((await enter(second.credentials)).status).toBe(403);
  // Spends diamonds before the visitor signs in, so the balance of 5000 below must have been set
  // at sign-in and isn't what an earlier visitor left.
  server.service.wallets.diamonds.change(persona.id, -4_000n, 'Presente');
  const { demo, accessToken } = (await enter(persona.credentials)).body;
  const visitor = server.withToken(accessToken);
  expect((await visitor.get('/wallet')).balance).toBe('5000');
  expect(demo).toMatchObject({ enabled: true, accountType: 'persona', profileReadOnly: true });
  const writes = [
    ['/auth/profile', { displayName: 'Outra pessoa' }, 'DEMO_READ_ONLY'],
    ['/me/profile-card', { bio: 'Outra pessoa', eventBadgeIds: [], revision: 1 }, 'DEMO_READ_ONLY'],
    ['/frames/essential/equip', {}, 'DEMO_READ_ONLY'],
    ['/support/tickets', { ...ticket, requestKey: randomUUID() }, 'USER_ACCOUNT_REQUIRED'],
  ] as const;
  for (const [path, body, code] of writes) {
    // The path is compared along with the code, so a failure names the request that caused it.
    expect([path, (await visitor.post(path, body)).body.error?.code]).toEqual([path, code]);
  }
  expect((await visitor.get('/support/tickets')).tickets).toEqual([]);
  const reports = `/lives/${sampleLiveId('kitchen')}/reports`;
  expect((await visitor.post(reports, { category: 'harassment' })).status).toBe(200);
  // The report is accepted but not listed, because other visitors share the same persona.
  expect((await visitor.get('/live-reports/mine')).reports).toEqual([]);

  const own = (await guest.post('/auth/register', { email: 'visita@example.com', password: 'orvik1234' })).body;
  expect(own.demo).toMatchObject({ accountType: 'registered', profileReadOnly: false });
  // Accounts that visitors register during the demonstration don't last: after 25 hours the token
  // is no longer valid.
  await wait(25 * hour);
  expect((await server.withToken(own.accessToken).request('GET', '/auth/me')).status).toBe(401);
  await dev('POST', '/demo', { enabled: false });
  expect((await enter(persona.credentials)).status).toBe(403);
});

test('only the version of the documents that the user has read can be accepted', async () => {
  const reader = await server.signIn(ana.email);
  // Publishes a new version, so whatever Ana accepted before no longer counts.
  const { version } = (await server.dev('POST', '/legal')).body;
  const accept = (number: number) => reader.post('/me/legal-acceptance', { version: number });
  // A page that still shows the previous version must not accept the new one unread.
  expect((await accept(version - 1)).body.error.code).toBe('LEGAL_VERSION_CHANGED');
  expect((await reader.get('/me/legal-acceptance')).required).toBe(true);
  await accept(version);
  expect(await reader.get('/me/legal-acceptance')).toMatchObject({ required: false });
});
