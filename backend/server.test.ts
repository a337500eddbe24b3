/*
 * Tests the server from outside, over real connections. Most tests share one production server,
 * which serves a small built app from a temporary folder. Tests that sign in, add routes or use
 * the `/dev` hooks start a server of their own and close it when they finish. Two tests use
 * `AppFiles` directly on the shared folder, and the files they add stay there for later tests. Raw
 * requests and sockets replace `fetch` where it would change, forbid or hide what is being tested.
 */
import { createHash } from 'node:crypto';
import { link, mkdir, mkdtemp, rm, rmdir, utimes, writeFile } from 'node:fs/promises';
import { IncomingMessage, request } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { AppFiles } from './http/app_files.ts';
import { startServer } from './server.ts';
import { startTestServer } from './testing/test_client.ts';

let folder: string;
let app: Awaited<ReturnType<typeof startServer>>;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'orvik-'));
  await mkdir(join(folder, 'dist/assets/orvik'), { recursive: true });
  // Lies beside `dist`, one level above the served folder, so a path that escapes has something to
  // find.
  await writeFile(join(folder, 'secret.txt'), 'secret');
  // The policy test hashes exactly the text between the script tags, so both must change together.
  await writeFile(join(folder, 'dist/index.html'), '<title>Orvik</title><script>start()</script>');
  // 6,003 characters of repetition: long enough to show that the text arrives whole, and easy to
  // compress below 500 bytes.
  await writeFile(join(folder, 'dist/assets/index-a1B2c3D4.js'), `// ${'words '.repeat(1000)}`);
  // Each byte is the digit of its own offset, so a range such as 2-4 must return `234`.
  await writeFile(join(folder, 'dist/assets/orvik/film.mp4'), '0123456789');
  app = await startServer({ port: 0, quiet: true, production: true, app: join(folder, 'dist') });
});
afterAll(async () => {
  await app.close();
  await rm(folder, { recursive: true });
});

// `/suporte/12` has no file of its own and still gets the page, while the missing script and icon
// get 404 instead of HTML. `null` means that the header must be absent, so that a 404 carries no
// cache rule.
test.each([
  ['/', 200, 'text/html', 'no-cache'],
  ['/suporte/12', 200, 'text/html', 'no-cache'],
  ['/assets/index-a1B2c3D4.js', 200, 'text/javascript', 'public, max-age=31536000, immutable'],
  ['/assets/orvik/film.mp4', 200, 'video/mp4', 'public, max-age=600, stale-while-revalidate=86400'],
  ['/assets/gone.js', 404, 'text/plain', null],
  ['/favicon.ico', 404, 'text/plain', null],
])('%s gets a response with status %i', async (path, status, type, cacheControl) => {
  const response = await fetch(app.address + path);
  expect(response.status).toBe(status);
  expect(response.headers.get('content-type')).toContain(type);
  expect(response.headers.get('cache-control')).toBe(cacheControl);
});

test('a file is read once for all requests, and again after it has changed', async () => {
  const path = '/assets/orvik/notes.txt';
  const files = new AppFiles(join(folder, 'dist'));
  const read = async () => (await files.find(path))!.body;
  await writeFile(join(folder, 'dist', path), 'old');
  // Both calls start before either is awaited, so the second arrives while the first is still
  // under way.
  const [one, other] = await Promise.all([read(), read()]);
  // The compressed copy and the hash are cached for this object, so both requests must get the same one.
  expect(one).toBe(other);
  // One file has two paths, as on a file system that ignores case.
  await link(join(folder, 'dist', path), join(folder, 'dist/assets/orvik/same_notes.txt'));
  // `toBe` compares identity: a second read with equal content would fail here.
  expect((await files.find('/assets/orvik/same_notes.txt'))!.body).toBe(one);
  await writeFile(join(folder, 'dist', path), 'new');
  // `old` and `new` have the same length, and both writes may fall within the same moment. Setting
  // the time to one second after the epoch makes the change visible in any case.
  await utimes(join(folder, 'dist', path), 1, 1);
  expect(`${await read()}`).toBe('new');
});

test('a file that could not be read is read again at the next request', async () => {
  const place = join(folder, 'dist/assets/late.txt');
  const files = new AppFiles(join(folder, 'dist'));
  // A folder in the file's place exists but can't be read as a file.
  await mkdir(place);
  await utimes(place, 1, 1);
  expect(await files.find('/assets/late.txt')).toBeUndefined();
  await rmdir(place);
  await writeFile(place, 'here');
  // The same time as the folder had, so a remembered failure can't be dropped merely because the
  // time differs.
  await utimes(place, 1, 1);
  expect(`${(await files.find('/assets/late.txt'))?.body}`).toBe('here');
});

test.each(['/', '/index.html'])('the page at %s runs only its own scripts, and cannot be framed', async (path) => {
  const policy = (await fetch(app.address + path)).headers.get('content-security-policy')!;
  // Browsers compare the policy with the base64 SHA-256 of the inline script's exact text.
  const hash = createHash('sha256').update('start()').digest('base64');
  expect(policy).toContain(`script-src 'self' blob: 'wasm-unsafe-eval' 'sha256-${hash}' https:`);
  expect(policy).toContain("frame-ancestors 'none'");
});

test('no path leads outside the app’s folder', async () => {
  // URL parsing already resolves `..` and `%2e%2e`, which leaves `/secret.txt`. An encoded slash
  // survives it: `/..%2fsecret.txt` becomes `/../secret.txt` only when the server decodes the
  // path. The last path needs two steps up, because it starts in `assets`.
  for (const path of ['/../secret.txt', '/%2e%2e/secret.txt', '/..%2fsecret.txt', '/assets/..%2f..%2fsecret.txt']) {
    const status = await new Promise((resolve, reject) => {
      // `fetch` would normalise the path before sending it.
      const asked = request(app.address, { path }, (response) => resolve(response.resume().statusCode));
      asked.on('error', reject).end();
    });
    expect(status).toBe(404);
  }
});

test('texts are compressed, films support range requests, unchanged files are not sent again', async () => {
  const script = await fetch(`${app.address}/assets/index-a1B2c3D4.js`, { headers: { 'Accept-Encoding': 'br, gzip' } });
  expect(script.headers.get('content-encoding')).toBe('br');
  expect(Number(script.headers.get('content-length'))).toBeLessThan(500);
  // `fetch` has decompressed the body by now, so this measures the original text.
  expect((await script.text()).length).toBeGreaterThan(5000);

  const film = (range: string) => fetch(`${app.address}/assets/orvik/film.mp4`, { headers: { Range: range } });
  const parts = [
    ['bytes=2-4', 206, '234'],
    ['bytes=7-', 206, '789'],
    ['bytes=-2', 206, '89'],
    ['bytes=10-', 416, ''],
  ] as const;
  // The film has offsets 0 to 9. `bytes=-2` asks for the last two bytes, and `bytes=10-` starts
  // just past the end, hence 416.
  for (const [range, status, text] of parts) {
    const response = await film(range);
    expect([response.status, await response.text()]).toEqual([status, text]);
  }

  const page = await fetch(app.address);
  const known = await fetch(app.address, { headers: { 'If-None-Match': page.headers.get('etag')! } });
  expect(known.status).toBe(304);
});

test('production has no test hooks', async () => {
  expect((await fetch(`${app.address}/dev`)).status).toBe(404);
});

test('the test hooks respond only to pages and programs of this machine', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const statusFor = (headers: Record<string, string>) =>
    new Promise((resolve, reject) => {
      // `fetch` doesn't allow setting the Host header.
      const asked = request(`${server.address}/dev`, { headers }, (response) => resolve(response.resume().statusCode));
      asked.on('error', reject).end();
    });
  // All these requests really come from this machine; only their headers differ. One foreign
  // address in `X-Forwarded-For` is enough for a refusal, even after a local one, and `X-Real-IP`
  // is refused although it names this machine.
  const callers = [
    [{}, 200],
    [{ Host: 'localhost:4430', Origin: 'http://localhost:4430', 'X-Forwarded-For': '::ffff:127.0.0.1' }, 200],
    [{ Host: 'foreign.example' }, 404],
    [{ Origin: 'https://localhost.foreign.example' }, 404],
    [{ Origin: 'null' }, 404],
    [{ 'X-Forwarded-For': '127.0.0.1,192.168.0.7' }, 404],
    [{ 'X-Real-IP': '127.0.0.1' }, 404],
    [{ Forwarded: 'for=192.168.0.7' }, 404],
  ] as const;
  // The headers are part of the comparison so that a failure shows which caller it was.
  for (const [headers, status] of callers) expect([headers, await statusFor(headers)]).toEqual([headers, status]);
});

test('a client may disconnect before its refused socket gets a response', async () => {
  const { hostname, port } = new URL(app.address);
  // The delay grows from 0 to 4 ms, so that the disconnection meets the server at different stages
  // of its response.
  for (let attempt = 0; attempt < 5; attempt += 1) {
    const caller = connect(Number(port), hostname);
    await new Promise((connected) => caller.once('connect', connected));
    caller.write('GET /nowhere HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
    await new Promise((written) => setTimeout(written, attempt));
    // Sends a reset instead of a normal end, which the other side sees as a socket error.
    caller.resetAndDestroy();
  }
  // Without a listener, a socket error would end this process and the test.
  expect((await fetch(app.address)).status).toBe(200);
});

test.each([
  'HEAD / HTTP/1.1\r\nHost: localhost\r\n\r\n',
  'GET /api/v1/rankings/availability HTTP/1.1\r\nHost: localhost\r\nContent-Length: 2\r\n\r\n{}',
])('a client that sends %j many times without waiting for responses is disconnected', async (request) => {
  const { hostname, port } = new URL(app.address);
  const send = (count: number) => {
    const caller = connect(Number(port), hostname).on('error', () => {});
    caller.write(request.repeat(count));
    return caller.setEncoding('utf8');
  };
  // 100 requests far exceed the 10 unanswered ones the server allows. `resume` discards the
  // responses, since unread data would hold back `close`.
  const flooding = send(100).resume();
  await new Promise((resolve) => flooding.once('close', resolve));
  // Clients on this machine can have read a large response before Node reports it as sent.
  const other = send(2);
  let received = '';
  other.on('data', (text) => {
    received += text;
  });
  // Until a response arrives, `match` returns null and the check throws, which makes `waitFor` try
  // again.
  await vi.waitFor(() => expect(received.match(/200 OK/g)).toHaveLength(2));
  other.destroy();
});

test('planned faults happen before or after the effect, as often as requested', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const ana = await server.signIn('ana');
  const rename = (displayName: string) => ana.post('/auth/profile', { displayName });
  const name = async () => (await ana.get('/auth/me')).user.displayName;

  await server.dev('POST', '/drop', { path: '/auth/profile', when: 'before' });
  // The client sees the same failure in both cases; only the name read afterwards shows whether
  // the change was made.
  await expect(rename('Antes')).rejects.toThrow();
  expect(await name()).toBe('Ana Beatriz');
  await server.dev('POST', '/drop', { path: '/auth/profile', when: 'after' });
  await expect(rename('Depois')).rejects.toThrow();
  expect(await name()).toBe('Depois');

  const fault = { path: '/notifications/:id/read', method: 'POST', status: 503, code: 'BUSY', times: 2 };
  await server.dev('POST', '/fail', fault);
  const read = () => ana.post('/notifications/unknown/read');
  // The fault is used up after two requests, so the third reaches the real route, which knows no
  // such notification.
  expect([(await read()).status, (await read()).status, (await read()).status]).toEqual([503, 503, 404]);

  const { requests } = (await server.dev('GET', '/requests?path=/auth/profile')).body;
  expect(requests.map(({ body }: { body: object }) => body)).toEqual([
    { displayName: 'Antes' },
    { displayName: 'Depois' },
  ]);
});

test('a body that is too long, not JSON or not an object is refused with a message', async () => {
  const post = (body: string) => fetch(`${app.address}/api/v1/auth/login`, { method: 'POST', body });
  // The last body is a valid JSON object, but converting its `email` to a string would throw. It
  // must count as invalid input, not as a server error.
  const cases = [
    [`{"email":"${'a'.repeat(9 * 1024 * 1024)}"}`, 413],
    ['{"email"', 400],
    ['[1]', 400],
    ['{"email":{"toString":null}}', 422],
  ] as const;
  for (const [body, status] of cases) {
    const response = await post(body);
    expect(response.status).toBe(status);
    expect((await response.json()).error.message).toMatch(/\.$/);
  }
});

test('the body of an unauthorised request is not read, and no body is logged in full', async () => {
  const megabyte = 1024 * 1024;
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const ana = await server.signIn('ana');
  const { router } = server.service;
  // This route has its own limit, so the 9 MB film below passes here but is refused at
  // `/auth/profile`.
  router.on('POST', '/films', ({ body }) => ({ length: String(body.film).length }), { maxBodySize: 17 * megabyte });
  /** Announces a large body and sends none of it. */
  const announce = (path: string, authorization: string) =>
    new Promise((resolve, reject) => {
      const headers = { Authorization: authorization, 'Content-Length': 900 * megabyte };
      const asked = request(`${server.address}/api/v1${path}`, { method: 'POST', headers }, (response) => {
        resolve(response.statusCode);
        asked.destroy();
      });
      // Sends the headers without ending the request, so a server that waited for the body would
      // never respond.
      asked.on('error', reject).flushHeaders();
    });
  // The order of the checks shows in the statuses: the token is checked before the announced size,
  // so a wrong one gives 401, not 413.
  expect(await announce('/nowhere', `Bearer ${ana.token}`)).toBe(404);
  expect(await announce('/auth/profile', 'Bearer guess')).toBe(401);
  expect(await announce('/auth/profile', `Bearer ${ana.token}`)).toBe(413);
  const text = 'a'.repeat(100_000);
  expect((await ana.post('/lives/any/chat', { text })).status).toBe(413);

  const film = 'a'.repeat(9 * megabyte);
  expect((await ana.post('/films', { film })).body).toEqual({ length: film.length });
  expect((await ana.post('/auth/profile', { film })).status).toBe(413);
  // Parsing 3 million values would block all other requests for seconds.
  const zeros = Array(3 * megabyte).fill(0);
  // About 6 MB as JSON, two bytes for each zero. The status is 400 and not 413, so the number of
  // values is refused here, not the size.
  expect((await ana.post('/auth/profile', { zeros })).status).toBe(400);
  expect(JSON.stringify((await server.dev('GET', '/requests')).body).length).toBeLessThan(10_000);
});

test('an aborted request is not logged as an error', async () => {
  onTestFinished(() => void vi.restoreAllMocks());
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The spy still runs the real method. Its call shows that the server has noticed the abort, as
  // both ends run in this process.
  const received = vi.spyOn(IncomingMessage.prototype, '_destroy');
  const asked = request(`${app.address}/api/v1/auth/login`, { method: 'POST', headers: { 'Content-Length': 100 } });
  asked.on('error', () => {});
  asked.write('{', () => setTimeout(() => asked.destroy(), 50));
  await vi.waitFor(() => expect(received).toHaveBeenCalled());
  // Leaves time for an error to be reported; checking at once could pass too early.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(report).not.toHaveBeenCalled();
});

test('an endless body is cut off', async () => {
  const { hostname, port } = new URL(app.address);
  const sender = connect(Number(port), hostname);
  sender.on('error', () => {});
  const closed = new Promise((resolve) => sender.once('close', resolve));
  sender.write('POST /api/v1/auth/login HTTP/1.1\r\nHost: localhost\r\nContent-Length: 900000000\r\n\r\n');
  const megabyte = Buffer.alloc(1024 * 1024);
  const sendOn = () => sender.write(megabyte, () => sender.bytesWritten < 200_000_000 && sendOn());
  sendOn();
  await closed;
  // Far less than the 900 million bytes announced, so the server must have closed the connection
  // midway.
  expect(sender.bytesWritten).toBeLessThan(100_000_000);
});
