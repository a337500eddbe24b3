const keptSteps = 200;

interface Step {
  /** When it happened last. */
  at: Date;
  readonly text: string;
  times: number;
}

const steps: Step[] = [];

/**
 * Remembers a step of what runs long and breaks unseen: media, sockets, restores. `text` is the program's own, such as
 * "live socket: lost". Nothing of people belongs in it: no names, texts, ids, addresses or tokens.
 */
export function logStep(text: string, failure?: unknown): void {
  const whole = failure === undefined ? text : `${text} (${kindOf(failure)})`;
  if (import.meta.env.MODE === 'development') console.debug(whole);
  const last = steps.at(-1);
  if (last?.text === whole) {
    last.at = new Date();
    last.times++;
    return;
  }
  steps.push({ at: new Date(), text: whole, times: 1 });
  if (steps.length > keptSteps) steps.shift();
}

/** For a failure that changes nothing for the person: `lease.release().catch(logFailure('audio session: not released'))`. */
export function logFailure(text: string): (failure: unknown) => void {
  return (failure) => logStep(text, failure);
}

/** What happened last, oldest first. On a broken page it is read in the browser's console. */
export function recentSteps(): string {
  return steps
    .map(({ at, text, times }) => `${at.toISOString().slice(11, 23)} ${text}${times > 1 ? ` × ${times}` : ''}`)
    .join('\n');
}

Object.assign(globalThis, { recentSteps });

/** A failure's own text can hold an address or what somebody wrote; its kind can't. */
function kindOf(failure: unknown): string {
  const { name, code, status }: { name?: unknown; code?: unknown; status?: unknown } = Object(failure);
  return [name, code, status].filter((part) => part !== undefined && part !== 0).join(' ') || typeof failure;
}
