import { type ServerOptions, startServer } from '../server.ts';
import { watchSavedState } from './unsaved_changes.ts';

interface TestResponse {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: tests read responses of every type.
  body: any;
}

/** Starts a back-end without simulated users, and returns functions for requests to it. */
export async function startTestService(options: Partial<ServerOptions> = {}) {
  const server = await startServer({ port: 0, quiet: true, ...options });
  server.service.audience = false;
  const { persistedState } = server.service;
  const checkSavedState = watchSavedState(persistedState, options.stateFolder);

  async function send(method: string, path: string, body?: object, token?: string): Promise<TestResponse> {
    // A service with a folder saves each second. Otherwise, a missing `touch` right after the record's creation would
    // have no effect.
    if (options.stateFolder === undefined) persistedState.saveNow();
    const response = await fetch(server.address + path, {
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

  return {
    ...server,
    async close(): Promise<void> {
      // Without it, a test imitates a crash.
      const isSaving = persistedState.save !== undefined;
      await server.close();
      if (isSaving) checkSavedState();
    },
    api: (method: string, path: string, body?: object, token?: string) => send(method, `/api/v1${path}`, body, token),
    dev: (method: string, path: string, body?: object) => send(method, `/dev${path}`, body),
    /** Signs in as a user, given by id, e-mail or phone. */
    tokenOf: async (person: string): Promise<string> =>
      (await send('POST', '/dev/act-as', { person })).body.accessToken,
  };
}
