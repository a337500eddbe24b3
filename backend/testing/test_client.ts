import { type ServerOptions, startServer } from '../server.ts';

interface TestAnswer {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: tests read whatever the service sent.
  body: any;
}

/** A running service, in which only those speak whom a test lets speak, and short ways to talk to it. */
export async function startTestService(options: Partial<ServerOptions> = {}) {
  const server = await startServer({ port: 0, quiet: true, ...options });
  server.service.audience = false;

  async function send(method: string, path: string, body?: object, token?: string): Promise<TestAnswer> {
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
    api: (method: string, path: string, body?: object, token?: string) => send(method, `/api/v1${path}`, body, token),
    dev: (method: string, path: string, body?: object) => send(method, `/dev${path}`, body),
    /** A session of somebody, named by id, e-mail or phone. */
    tokenOf: async (person: string): Promise<string> =>
      (await send('POST', '/dev/act-as', { person })).body.accessToken,
  };
}
