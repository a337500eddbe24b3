import type { Session } from '../accounts/sessions.ts';
import type { Caller } from '../dev_hooks/developer_access.ts';
import { largestBody, largestFile } from '../limits/upload_sizes.ts';
import type { Person } from '../people/people.ts';

/** A refusal that a person can read. Everything else that is thrown becomes a general 500. */
export class ApiError extends Error {
  readonly status: number;
  readonly code: string;

  constructor(status: number, code: string, message: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export type Answer = Record<string, unknown>;

export interface OpenCall {
  method: string;
  path: string;
  params: Record<string, string>;
  query: URLSearchParams;
  body: Record<string, unknown>;
  /** The device's own name for itself, or an empty text. */
  device: string;
  /** The address under which the request reached the service, such as `http://localhost:4420`. */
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
  /** The longest body that it takes, in bytes. */
  largestBody?: number;
}

interface Route {
  method: string;
  pattern: PathPattern;
  open: boolean;
  largestBody: number;
  handle(call: OpenCall): Answer | Promise<Answer>;
}

interface Segment {
  /** The parameter's name, or undefined for a literal segment. */
  name?: string;
  /** The literal text, or what follows the parameter: `.svg` in `:id.svg`. */
  text: string;
}

/** Paths such as `/lives/:id/join` or `/media/people/:id.svg`; a parameter arrives decoded. */
export class PathPattern {
  private readonly segments: Segment[];

  constructor(path: string) {
    this.segments = path.split('/').map((segment) => {
      const named = /^:(\w+)(.*)$/.exec(segment);
      return named ? { name: named[1]!, text: named[2]! } : { text: segment };
    });
  }

  /** How many segments are literal: `/lives/following` wins over `/lives/:id`. */
  get weight(): number {
    return this.segments.filter(({ name }) => name === undefined).length;
  }

  match(path: string): Record<string, string> | undefined {
    const given = path.split('/');
    if (given.length !== this.segments.length) return undefined;
    const params: Record<string, string> = {};
    for (const [index, { name, text }] of this.segments.entries()) {
      const part = given[index]!;
      if (name === undefined) {
        if (part !== text) return undefined;
        continue;
      }
      const value = part.endsWith(text) ? decoded(part.slice(0, part.length - text.length)) : '';
      if (!value) return undefined;
      params[name] = value;
    }
    return params;
  }
}

/** A route that a request may take. */
interface Way {
  largestBody: number;
  answer(call: Omit<OpenCall, 'params'>): Answer | Promise<Answer>;
}

export class Router {
  private readonly routes: Route[] = [];
  private readonly guards: ((call: Omit<OpenCall, 'params'>) => void)[] = [];

  /** Runs before every request; what it throws is the answer. */
  guard(check: (call: Omit<OpenCall, 'params'>) => void): void {
    this.guards.push(check);
  }

  /** For signed-in people; everybody else gets 401. */
  on(method: string, path: string, handle: (call: Call) => Answer | Promise<Answer>, options: RouteOptions = {}): void {
    const pattern = new PathPattern(path);
    this.add({ method, pattern, open: false, largestBody, ...options, handle: (call) => handle(call as Call) });
  }

  /** The same for what brings a photo or a voice note. */
  onFile(path: string, handle: (call: Call) => Answer | Promise<Answer>): void {
    this.on('POST', path, handle, { largestBody: largestFile });
  }

  /** For everybody; `call.person` is there when the request came with a valid token. */
  open(
    method: string,
    path: string,
    handle: (call: OpenCall) => Answer | Promise<Answer>,
    options: RouteOptions = {},
  ): void {
    this.add({ method, pattern: new PathPattern(path), open: true, largestBody, ...options, handle });
  }

  /** Decided before anybody reads the body: refuses what leads nowhere, and whoever has to sign in first. */
  find(method: string, path: string, session?: Session): Way {
    const matches = this.routes.flatMap((route) => {
      const params = route.pattern.match(path);
      return params ? [{ route, params }] : [];
    });
    if (matches.length === 0) throw new ApiError(404, 'NOT_FOUND', 'Este recurso não existe.');
    const match = matches.find(({ route }) => route.method === method);
    if (!match) throw new ApiError(405, 'METHOD_NOT_ALLOWED', 'Esta operação não existe neste recurso.');
    const { route, params } = match;
    if (!route.open && !session) throw new ApiError(401, 'UNAUTHENTICATED', 'Sua sessão terminou. Entre novamente.');
    return {
      largestBody: route.largestBody,
      answer: (call) => {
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

/** Of what a request counts, nothing but a plain number is one: `true`, `[5]` or `"0x10"` would pass for others. */
export function isWhole(value: unknown): value is number {
  return Number.isSafeInteger(value);
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return '';
  }
}
