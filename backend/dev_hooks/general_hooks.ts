import { ApiError, type OpenCall } from '../http/router.ts';
import type { SocketLabels } from '../http/sockets.ts';
import { ownProfile, type Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { Faults } from './faults.ts';

interface SeenRequest {
  at: string;
  method: string;
  path: string;
  person: string | null;
  body: Record<string, unknown>;
  /** 0 if the connection was broken instead of a response. */
  status: number;
}

const maxRequests = 500;
const maxTextLength = 500;
const maxOutlineLength = 10_000;
const secretFields = new Set(['password', 'idToken', 'accessToken', 'receiptToken', 'token', 'avatarDataUrl']);

/** General hooks: faults, time, sockets, sign-in and the list of requests. */
export class DevTools {
  readonly faults = new Faults();
  private requests: SeenRequest[] = [];

  constructor(private readonly service: Service) {
    const { dev } = service;
    dev.on(
      'POST',
      '/dev/fail',
      'refuses the next matching request: {path, method?, status, code?, message?, times?}',
      (call) => {
        const { status = 500, code = 'PLANNED_FAILURE', message = 'Não foi possível concluir agora.' } = call.body;
        return this.plan(call, { refusal: new ApiError(Number(status), String(code), String(message)) });
      },
    );
    dev.on('POST', '/dev/delay', 'delays it: {path, method?, milliseconds, times?}', (call) =>
      this.plan(call, { delay: Number(call.body.milliseconds) }),
    );
    dev.on(
      'POST',
      '/dev/drop',
      'breaks its connection: {path, method?, when: "before" or "after" it takes effect}',
      (call) => this.plan(call, { drop: call.body.when === 'after' ? 'after' : 'before' }),
    );
    dev.on('POST', '/dev/garble', 'responds with this text instead of JSON: {path, method?, text, times?}', (call) =>
      this.plan(call, { raw: String(call.body.text ?? '<html>') }),
    );
    dev.on('DELETE', '/dev/faults', 'removes all planned faults', () => {
      this.faults.clear();
      return {};
    });
    dev.on('POST', '/dev/clock', 'moves the clock forward: {milliseconds}', (call) => {
      service.clock.shift(Number(call.body.milliseconds) || 0);
      return { now: service.clock.iso() };
    });
    dev.on('POST', '/dev/act-as', 'signs in as a user: {person: id, public id, e-mail or phone}', (call) => {
      const person = personNamed(service, call.body.person);
      const session = { personId: person.id, device: '', createdAt: service.clock.iso() };
      return { accessToken: service.sessions.open(session), user: ownProfile(person) };
    });
    dev.on('GET', '/dev/requests', 'lists the received requests, newest last: ?path=&method=', ({ query }) => ({
      requests: this.requests.filter(
        ({ path, method }) =>
          (!query.has('path') || path.split('?')[0] === query.get('path')) &&
          (!query.has('method') || method === query.get('method')),
      ),
    }));
    dev.on('DELETE', '/dev/requests', 'clears that list', () => {
      this.requests = [];
      return {};
    });
    dev.on('POST', '/dev/frame', 'sends a message to open sockets: {to: {kind, person, live…}, frame}', (call) => {
      const { frame } = call.body;
      const sockets = this.socketsOf(call);
      for (const socket of sockets) socket.send(typeof frame === 'string' ? frame : JSON.stringify(frame));
      return { sockets: sockets.length };
    });
    dev.on('POST', '/dev/hang-up', 'breaks open sockets: {to: {kind, person, live…}}', (call) => {
      const sockets = this.socketsOf(call);
      for (const socket of sockets) socket.terminate();
      return { sockets: sockets.length };
    });
  }

  recordRequest(request: Omit<SeenRequest, 'at'>): void {
    const seen = { at: this.service.clock.iso(), ...request, body: outlineOf(request.body) };
    this.requests = [...this.requests, seen].slice(-maxRequests);
  }

  private plan(call: OpenCall, fault: Parameters<Faults['plan']>[1]) {
    this.faults.plan(call.body, fault);
    return {};
  }

  private socketsOf(call: OpenCall) {
    const { to = {} } = call.body;
    return this.service.sockets.labelled(to as SocketLabels);
  }
}

export function personNamed(service: Service, name: unknown): Person {
  const text = String(name);
  return service.people.findByEmail(text) ?? service.people.findByPhone(text) ?? service.people.get(text);
}

/**
 * Removes secrets and shortens long texts. Serialising and parsing creates new strings, so that the whole body isn't
 * kept in memory.
 */
function outlineOf(body: Record<string, unknown>): Record<string, unknown> {
  const text = JSON.stringify(body, (key, value) => {
    if (secretFields.has(key)) return '…';
    return typeof value === 'string' && value.length > maxTextLength ? `${value.slice(0, maxTextLength)}…` : value;
  });
  return text.length > maxOutlineLength ? { omitted: `${text.length} characters` } : JSON.parse(text);
}
