import type { Backend } from './backend.ts';
import { visitorEmail } from './visitor.ts';

const linesPerSecond = 20;
const likesPerSecond = 10;
/** Every tenth like is a golden one. */
const goldenEvery = 10;

const texts = [
  'Oi, gente!',
  'Que música linda 😍',
  'Primeira vez aqui, já gostei muito do papo de vocês',
  'kkkkkkkkk',
  'Manda um beijo pra Recife!',
  'Essa voz arrepia até quem está no trabalho agora',
  '👏👏👏',
  'Alguém sabe o nome dessa?',
];

/** Many viewers who write and like at the same time. */
export class Crowd {
  private readonly timers: NodeJS.Timeout[] = [];
  private number = Date.now();
  private failure: unknown;

  private constructor(
    private readonly backend: Backend,
    private readonly live: string,
    private readonly people: unknown[],
  ) {}

  /** Uses the live's real viewers, with their pictures and frames. */
  static async begin(backend: Backend, live: string): Promise<Crowd> {
    const token = await backend.tokenOf(visitorEmail);
    const { participants } = await backend.request('GET', `/api/v1/lives/${live}/events?after=0`, undefined, token);
    const crowd = new Crowd(backend, live, participants as unknown[]);
    crowd.repeat(linesPerSecond, () => crowd.say());
    crowd.repeat(likesPerSecond, () => crowd.like());
    return crowd;
  }

  /** Throws if any message or like failed, because a quiet live is smooth anyway. */
  stop(): void {
    for (const timer of this.timers) clearInterval(timer);
    if (this.failure) throw this.failure;
  }

  private repeat(perSecond: number, act: () => Promise<unknown>): void {
    const fail = (error: unknown) => {
      this.failure ??= error;
    };
    this.timers.push(setInterval(() => act().catch(fail), 1_000 / perSecond));
  }

  private say(): Promise<unknown> {
    const id = this.number++;
    const user = this.people[id % this.people.length];
    const line = { id: `${id}`, type: 'chat', text: texts[id % texts.length], user, createdAt: now() };
    return this.send({ type: 'messages', serverTime: now(), messages: [line] });
  }

  private like(): Promise<unknown> {
    const id = this.number++;
    const style = id % goldenEvery === 0 ? 'golden' : 'standard';
    const effect = { id: `${id}`, roomId: this.live, style, createdAt: now() };
    return this.send({ type: 'like_effects', serverTime: now(), effects: [effect] });
  }

  private send(frame: Record<string, unknown>): Promise<unknown> {
    return this.backend.request('POST', '/dev/frame', { to: { kind: 'live', live: this.live }, frame });
  }
}

function now(): string {
  return new Date().toISOString();
}
