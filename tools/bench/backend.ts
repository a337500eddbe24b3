import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';

type Json = Record<string, unknown>;

/** The local back-end with the built app, in a separate process. */
export class Backend {
  private constructor(
    private readonly process: ChildProcess,
    readonly address: string,
    readonly app: string,
  ) {}

  /**
   * `roundTrip` simulates the latency of a network in milliseconds. `audience` lets sample users talk and fight
   * battles, for measurements that this doesn't disturb.
   */
  static async start(app: string, { roundTrip = 0, audience = false } = {}): Promise<Backend> {
    const env = { ...process.env, AUDIENCE: audience ? '1' : '0', ROUND_TRIP: `${roundTrip}` };
    const child = fork(fileURLToPath(new URL('./backend_process.ts', import.meta.url)), [app], { env });
    const failed = once(child, 'exit').then(() => {
      throw new Error('The back-end did not start');
    });
    const [address] = await Promise.race([once(child, 'message'), failed]);
    failed.catch(() => {});
    return new Backend(child, address, app);
  }

  /** The ids of the running sample lives. */
  async lives(): Promise<string[]> {
    const { lives } = (await this.request('GET', '/api/v1/lives?limit=50')) as { lives: { id: string }[] };
    return lives.map(({ id }) => id);
  }

  /** The id of a sample live of this kind. */
  async liveOf(kind: 'camera' | 'audio' | 'battle'): Promise<string> {
    const { battles } = (await this.request('GET', '/api/v1/pk')) as { battles: { challenger: { id: string } }[] };
    if (kind === 'battle') return battles[0]!.challenger.id;
    const { lives } = (await this.request('GET', '/api/v1/lives?limit=50')) as {
      lives: { id: string; source: string }[];
    };
    return lives.find(({ source }) => (source === 'audio') === (kind === 'audio'))!.id;
  }

  async request(method: string, path: string, body?: Json, token?: string): Promise<Json> {
    const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) };
    const response = await fetch(this.address + path, { method, headers, body: body && JSON.stringify(body) });
    if (!response.ok) throw new Error(`${method} ${path}: ${response.status} ${await response.text()}`);
    return (await response.json()) as Json;
  }

  /** An access token for a sample user. */
  async tokenOf(person: string): Promise<string> {
    return String((await this.request('POST', '/dev/act-as', { person })).accessToken);
  }

  stop(): void {
    if (this.process.connected) this.process.disconnect();
  }
}
