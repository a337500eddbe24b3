import { Transport } from '../data/http_transport.ts';
import type { JsonMap } from '../data/json.ts';
import { OrvikUser, type OrvikUserFields } from '../people/orvik_user.ts';
import { SessionApi } from '../session/session_api.ts';
import { SessionController } from '../session/session_controller.ts';

export interface FakeRequest {
  method: string;
  /** The path under "/api/v1", without the query. */
  path: string;
  query: URLSearchParams;
  /** The values of ":name" segments. */
  params: Record<string, string>;
  headers: Headers;
  body: JsonMap | undefined;
  keepalive: boolean;
}

/**
 * Returns the JSON object of the response or a promise of it, a whole `Response`, or undefined for an empty response.
 */
export type FakeHandler = (request: FakeRequest) => unknown;

class Refusal {
  constructor(
    readonly status: number,
    readonly code: string,
    readonly message: string,
  ) {}
}

/**
 * Replaces the network in tests of controllers. The API client and the session are the real ones.
 *
 *   const backend = new FakeBackend();
 *   backend.on('POST', '/lives/:id/join', ({ params }) => ({ peerId: `peer-of-${params.id}` }));
 *   const live = new LiveController(backend.session().api, 'me');
 */
export class FakeBackend {
  /** All requests so far. */
  readonly requests: FakeRequest[] = [];
  private readonly handlers = new Map<string, FakeHandler>();

  /** Sets the handler of an address, and replaces an earlier one. Segments like ":id" match any text. */
  on(method: string, path: string, handler: FakeHandler): this {
    this.handlers.set(`${method} ${path}`, handler);
    return this;
  }

  /** Throw this in a handler to respond with an error status and code. */
  refuse(status: number, code = 'REFUSED', message = 'Recusado.'): Refusal {
    return new Refusal(status, code, message);
  }

  /** Throw this in a handler to simulate a lost connection. */
  offline(): TypeError {
    return new TypeError('Failed to fetch');
  }

  /** The requests to an address, in order. */
  sent(method: string, path: string): FakeRequest[] {
    return this.requests.filter((request) => request.method === method && matchPath(path, request.path));
  }

  /** An API client without a signed-in user. */
  api(): SessionApi {
    return new FakeSessionApi(this.transport());
  }

  /** A session with a signed-in user. */
  session(user: Partial<OrvikUserFields> = {}): SessionController {
    const person = new OrvikUser({
      id: 'me',
      publicId: '1001',
      displayName: 'Ana Lima',
      email: 'ana@example.com',
      profileCompleted: true,
      avatarUrl: undefined,
      phone: undefined,
      ...user,
    });
    const api = new FakeSessionApi(this.transport());
    api.signIn(person.id);
    const session = new SessionController(api);
    session.user = person;
    session.phase = 'authenticated';
    return session;
  }

  transport(): Transport {
    return new Transport((address, init) => this.fetch(address, init));
  }

  private async fetch(address: string, init: RequestInit): Promise<Response> {
    const url = new URL(address);
    const request: FakeRequest = {
      method: init.method ?? 'GET',
      path: url.pathname.replace('/api/v1', ''),
      query: url.searchParams,
      params: {},
      headers: new Headers(init.headers),
      body: typeof init.body === 'string' ? JSON.parse(init.body) : undefined,
      keepalive: init.keepalive === true,
    };
    this.requests.push(request);
    try {
      const response = await this.handle(request);
      if (response instanceof Response) return response;
      return response === undefined ? new Response('') : Response.json(response);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      const { status, code, message } = error;
      return Response.json({ error: { code, message } }, { status });
    }
  }

  private handle(request: FakeRequest): unknown {
    for (const [address, handler] of [...this.handlers].reverse()) {
      const [method, path] = address.split(' ') as [string, string];
      const params = method === request.method && matchPath(path, request.path);
      if (params) return handler(Object.assign(request, { params }));
    }
    throw this.refuse(404, 'NOT_FOUND', `O teste não responde a ${request.method} ${request.path}.`);
  }
}

function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const names = pattern.split('/');
  const segments = path.split('/');
  if (names.length !== segments.length) return undefined;
  const params: Record<string, string> = {};
  for (const [i, name] of names.entries()) {
    const segment = segments[i]!;
    if (name.startsWith(':')) params[name.slice(1)] = decodeURIComponent(segment);
    else if (name !== segment) return undefined;
  }
  return params;
}

/** Stores its token in memory, so that tests leave nothing on the device. */
class FakeSessionApi extends SessionApi {
  private readonly kept: { token: string | undefined };

  constructor(transport: Transport) {
    const kept: { token: string | undefined } = { token: undefined };
    super({
      base: 'https://orvik.test',
      transport,
      tokens: {
        read: async () => kept.token,
        write: async (token) => {
          kept.token = token;
        },
      },
      readDeviceIdentity: async () => 'android:test',
    });
    this.kept = kept;
  }

  signIn(userId: string): void {
    this.accessToken = 'token';
    this.kept.token = this.accessToken;
    this.userId = userId;
  }
}
