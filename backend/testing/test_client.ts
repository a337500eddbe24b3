import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { type ServerOptions, startServer } from '../server.ts';
import { watchSavedState } from './unsaved_changes.ts';

export type TestServer = Awaited<ReturnType<typeof startTestServer>>;
export type TestClient = TestServer['guest'];
/** A signed-in user. */
export type TestUser = Awaited<ReturnType<TestServer['signIn']>>;

interface TestResponse {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: tests read responses of every type.
  body: any;
}

interface TestOptions extends Partial<ServerOptions> {
  /** Saves the state for `restart`, in a folder that `close` deletes. */
  savesState?: boolean;
}

/** Opens a socket and collects its messages. Also returns if the socket is refused. */
export async function openSocket(address: string) {
  const socket = new WebSocket(address);
  // biome-ignore lint/suspicious/noExplicitAny: tests read messages of every type.
  const received: any[] = [];
  socket.on('message', (data) => received.push(JSON.parse(String(data))));
  const closed = new Promise<number>((resolve) => socket.once('close', resolve));
  await Promise.race([closed, new Promise((ready) => socket.once('message', ready))]);
  return { socket, received, closed };
}

/** Starts a back-end without simulated users, and returns functions for requests to it. */
export async function startTestServer({ savesState = false, ...options }: TestOptions = {}) {
  if (savesState) options.stateFolder = await mkdtemp(join(tmpdir(), 'orvik-state-'));
  async function start(changes: Partial<ServerOptions> = {}) {
    const server = await startServer({ port: 0, quiet: true, ...options, ...changes });
    server.service.audience = false;
    return { ...server, checkSavedState: watchSavedState(server.service.persistedState, options.stateFolder) };
  }
  let running = await start();
  let isRunning = true;

  async function stop(): Promise<void> {
    if (!isRunning) return;
    isRunning = false;
    // Without it, a test imitates a crash.
    const isSaving = running.service.persistedState.save !== undefined;
    await running.close();
    if (isSaving) running.checkSavedState();
  }

  async function close(): Promise<void> {
    await stop();
    if (savesState) await rm(options.stateFolder!, { recursive: true });
  }

  async function send(method: string, path: string, body?: object, token?: string): Promise<TestResponse> {
    // A service with a folder saves each second. Otherwise, a missing `touch` right after the record's creation would
    // have no effect.
    if (options.stateFolder === undefined) running.service.persistedState.saveNow();
    const response = await fetch(running.address + path, {
      method,
      headers: {
        ...(body && { 'Content-Type': 'application/json' }),
        ...(token && { Authorization: `Bearer ${token}` }),
      },
      body: body && JSON.stringify(body),
    });
    const text = await response.text();
    return { status: response.status, body: text ? JSON.parse(text) : {} };
  }

  const dev = (method: string, path: string, body?: object) => send(method, `/dev${path}`, body);

  function withToken(token?: string) {
    const request = (method: string, path: string, body?: object) => send(method, `/api/v1${path}`, body, token);
    const socketAddress = async (path: string) => {
      const { body } = await request('POST', `${path}/socket-ticket`);
      return `${running.address.replace('http', 'ws')}${body.path}?ticket=${body.ticket}`;
    };
    return {
      request,
      /** Returns an address that opens the socket of `/chat` or of a live once. */
      socketAddress,
      openSocket: async (path: string) => openSocket(await socketAddress(path)),
      /** Returns only the body. `request` also returns the status. */
      get: async (path: string) => (await request('GET', path)).body,
      post: (path: string, body: object = {}) => request('POST', path, body),
      put: (path: string, body: object) => request('PUT', path, body),
    };
  }

  return {
    get address() {
      return running.address;
    },
    get service() {
      return running.service;
    },
    close,
    /** Starts again with the saved state, on another port. Users stay signed in. */
    async restart(changes?: Partial<ServerOptions>): Promise<void> {
      await stop();
      running = await start(changes);
      isRunning = true;
    },
    dev,
    /** Sends requests without signing in. */
    guest: withToken(),
    /** For access tokens that a test has from a response. */
    withToken,
    /** Signs in as a sample user, given by first name, or as any user, given by id, e-mail or phone. */
    async signIn(person: string) {
      const isName = /^[a-z]+$/.test(person);
      const { body } = await dev('POST', '/act-as', { person: isName ? `${person}@orvik.test` : person });
      const token: string = body.accessToken;
      return { ...withToken(token), id: body.user.id as string, token };
    },
  };
}
