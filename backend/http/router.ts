import type { Session } from '../accounts/sessions.ts';
import type { Caller } from '../dev_hooks/developer_access.ts';
import { maxBodySize, maxFileSize } from '../limits/body_sizes.ts';
import type { Person } from '../people/people.ts';

/** A refusal with a message for the user. All other errors become a generic 500. */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export const signedOut = new ApiError(401, 'UNAUTHENTICATED', 'Sua sessão terminou. Entre novamente.');

export type ResponseBody = Record<string, unknown>;

export interface OpenCall {
  method: string;
  path: string;
  params: Record<string, string>;
  query: URLSearchParams;
  body: Record<string, unknown>;
  /** The client's device id, or an empty string. */
  device: string;
  /** The origin that the client used, such as `http://localhost:4420`. */
  origin: string;
  caller: Caller;
  person?: Person;
  session?: Session;
}

export interface Call extends OpenCall {
  person: Person;
  session: Session;
}

interface RouteOptions {
  /** The maximum body size in bytes. */
  maxBodySize?: number;
}

interface Route {
  method: string;
  pattern: PathPattern;
  open: boolean;
  maxBodySize: number;
  handle(call: OpenCall): ResponseBody | Promise<ResponseBody>;
}

/** A path with parameters, such as `/lives/:id/join` or `/media/people/:id.svg`. Parameters are URL-decoded. */
export class PathPattern {
  /** The number of literal segments. Routes with more take precedence: `/lives/following` over `/lives/:id`. */
  readonly weight: number;
  private readonly names: string[];
  /** Each request is compared with every route, which takes too long in a crowded live if the path is split each time. */
  private readonly expression: RegExp;

  constructor(path: string) {
    this.weight = path.split('/').filter((segment) => !segment.startsWith(':')).length;
    this.names = [...path.matchAll(/:(\w+)/g)].map(([, name]) => name!);
    this.expression = new RegExp(`^${path.replaceAll('.', '\\.').replace(/:\w+/g, '([^/]+)')}$`);
  }

  match(path: string): Record<string, string> | undefined {
    const values = this.expression.exec(path)?.slice(1).map(decoded);
    if (!values?.every(Boolean)) return undefined;
    return Object.fromEntries(values.map((value, index) => [this.names[index]!, value]));
  }
}

/** The route that matches a request. */
interface MatchedRoute {
  maxBodySize: number;
  handle(call: Omit<OpenCall, 'params'>): ResponseBody | Promise<ResponseBody>;
}

export class Router {
  private readonly routes: Route[] = [];
  private readonly guards: ((call: Omit<OpenCall, 'params'>) => void)[] = [];

  /** Runs before each request. Throwing an `ApiError` refuses the request. */
  guard(check: (call: Omit<OpenCall, 'params'>) => void): void {
    this.guards.push(check);
  }

  /** Adds a route for signed-in users. Others get 401. */
  on(
    method: string,
    path: string,
    handle: (call: Call) => ResponseBody | Promise<ResponseBody>,
    options: RouteOptions = {},
  ): void {
    const pattern = new PathPattern(path);
    this.add({ method, pattern, open: false, maxBodySize, ...options, handle: (call) => handle(call as Call) });
  }

  /** Like `on`, for requests with a photo or a voice note. */
  onFile(path: string, handle: (call: Call) => ResponseBody | Promise<ResponseBody>): void {
    this.on('POST', path, handle, { maxBodySize: maxFileSize });
  }

  /** Adds a public route. `call.person` is set if the request has a valid token. */
  open(
    method: string,
    path: string,
    handle: (call: OpenCall) => ResponseBody | Promise<ResponseBody>,
    options: RouteOptions = {},
  ): void {
    this.add({ method, pattern: new PathPattern(path), open: true, maxBodySize, ...options, handle });
  }

  /** Finds the route before the body is read. Throws if there is none, or if it requires a session. */
  find(method: string, path: string, session?: Session): MatchedRoute {
    const matches = this.routes.flatMap((route) => {
      const params = route.pattern.match(path);
      return params ? [{ route, params }] : [];
    });
    if (matches.length === 0) throw new ApiError(404, 'NOT_FOUND', 'Este recurso não existe.');
    const match = matches.find(({ route }) => route.method === method);
    if (!match) throw new ApiError(405, 'METHOD_NOT_ALLOWED', 'Esta operação não existe neste recurso.');
    const { route, params } = match;
    if (!route.open && !session) throw signedOut;
    return {
      maxBodySize: route.maxBodySize,
      handle: (call) => {
        for (const check of this.guards) check(call);
        return route.handle({ ...call, params });
      },
    };
  }

  private add(route: Route): void {
    this.routes.push(route);
    this.routes.sort((a, b) => b.pattern.weight - a.pattern.weight);
  }
}

/** Accepts only integers. Values such as `true`, `[5]` or `"0x10"` would otherwise be converted to numbers. */
export function isInteger(value: unknown): value is number {
  return Number.isSafeInteger(value);
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return '';
  }
}
