import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { callerOf } from '../dev_hooks/developer_access.ts';
import type { Fault } from '../dev_hooks/faults.ts';
import type { DevTools } from '../dev_hooks/general_hooks.ts';
import { jsonIn, languageIn } from '../i18n/phrases.ts';
import type { Service } from '../service.ts';
import { send } from './file_sending.ts';
import { bodyOf, readToEnd } from './request_body.ts';
import { ApiError, type ResponseBody, type Router, signedOut } from './router.ts';

const prefix = '/api/v1';

const crossOrigin = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE',
  'Access-Control-Allow-Headers': 'Accept, Authorization, Content-Type, X-Orvik-Client, X-Orvik-Device',
  'Access-Control-Max-Age': '86400',
};

/** Handles a request to the REST API. `dev` is undefined in production. */
export async function handleApiRequest(
  service: Service,
  dev: DevTools | undefined,
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
): Promise<void> {
  for (const [name, value] of Object.entries(crossOrigin)) response.setHeader(name, value);
  if (request.method === 'OPTIONS') {
    response.writeHead(204).end();
    return;
  }
  const method = request.method ?? 'GET';
  const path = url.pathname.slice(prefix.length);
  const fault: Fault = dev?.faults.take(method, path) ?? {};
  const session = sessionOf(service, request);
  const language = languageIn(request.headers['accept-language']);
  if (session) session.language = language;
  let body: Record<string, unknown> = {};
  const caller = callerOf(request, service.isProduction);
  const result = await runRequest(request, language, async () => {
    if (method !== 'GET') service.writes.count(session, caller);
    const way = service.router.find(method, path, session);
    const sender = session && { personId: session.personId, address: caller.address };
    body = await bodyOf(request, way.maxBodySize, sender);
    // Otherwise, a request that began before a password reset could open a socket after it.
    if (session && sessionOf(service, request) !== session) throw signedOut;
    if (fault.delay) await sleep(fault.delay);
    if (fault.drop === 'before') return {};
    if (fault.refusal) throw fault.refusal;
    const person = session && service.people.find(session.personId);
    const device = String(request.headers['x-orvik-device'] ?? '').slice(0, 200);
    const origin = originOf(request);
    return way.handle({ method, path, query: url.searchParams, body, device, origin, caller, session, person });
  });
  const status = fault.drop ? 0 : result.status;
  dev?.recordRequest({ method, path: path + url.search, person: session?.personId ?? null, body, status });
  if (fault.drop) {
    breakConnection(response);
    return;
  }
  await sendResult(request, response, fault.raw === undefined ? result : { status: 200, text: fault.raw });
}

/** Handles a request to a test hook. */
export async function handleDevRequest(
  router: Router,
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
): Promise<void> {
  const result = await runRequest(request, undefined, async () => {
    const method = request.method ?? 'GET';
    const path = url.pathname.replace(/\/$/, '');
    const way = router.find(method, path);
    const body = await bodyOf(request, way.maxBodySize);
    return way.handle({
      method,
      path,
      query: url.searchParams,
      body,
      device: '',
      origin: '',
      caller: callerOf(request, false),
    });
  });
  await sendResult(request, response, result);
}

/** Behind a proxy that terminates TLS, only its header tells that the address uses https. */
export function originOf({ headers }: IncomingMessage): string {
  const protocol = headers['x-forwarded-proto'] === 'https' ? 'https' : 'http';
  return `${protocol}://${headers.host ?? 'localhost'}`;
}

/**
 * Breaks the connection in the middle of the response, because browsers silently retry a request whose connection broke
 * before the first byte.
 */
function breakConnection(response: ServerResponse): void {
  response.writeHead(200, { 'Content-Type': 'application/json; charset=utf-8', 'Content-Length': 2 });
  response.write('{', () => response.destroy());
}

interface Result {
  status: number;
  text: string;
}

async function runRequest(
  request: IncomingMessage,
  language: string | undefined,
  run: () => Promise<ResponseBody>,
): Promise<Result> {
  try {
    return { status: 200, text: jsonIn(language, await run()) };
  } catch (error) {
    // An aborted request isn't an error of the back-end.
    if (!(error instanceof ApiError) && error !== request.errored) console.error(error);
    const refusal =
      error instanceof ApiError
        ? error
        : new ApiError(500, 'INTERNAL_ERROR', 'Algo deu errado do nosso lado. Tente novamente em instantes.');
    const { status, code, message } = refusal;
    return { status, text: JSON.stringify({ error: { code, message } }) };
  }
}

async function sendResult(request: IncomingMessage, response: ServerResponse, { status, text }: Result): Promise<void> {
  const body = Buffer.from(text);
  if (status === 200) {
    await send(request, response, { type: 'application/json; charset=utf-8', body, cacheControl: 'no-store' });
    return;
  }
  await readToEnd(request);
  if (!request.complete) response.setHeader('Connection', 'close');
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8', 'Content-Length': body.length });
  response.end(body);
}

function sessionOf(service: Service, request: IncomingMessage) {
  const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];
  return token ? service.sessions.find(token) : undefined;
}
