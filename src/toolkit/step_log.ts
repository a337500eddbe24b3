const maxSteps = 200;

interface Step {
  /** The time of the last occurrence. */
  at: Date;
  readonly text: string;
  times: number;
}

const steps: Step[] = [];

/**
 * The app's logging: logs an event of media, sockets or restores for `recentSteps()`. `text` must be fixed text such as
 * "live socket: lost". Never log personal data: names, messages, ids, addresses or tokens.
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
  if (steps.length > maxSteps) steps.shift();
}

/** Logs an error that doesn't affect the user: `lease.release().catch(logFailure('audio session: not released'))`. */
export function logFailure(text: string): (failure: unknown) => void {
  return (failure) => logStep(text, failure);
}

/** The latest events, oldest first. Call it in the browser's console for a bug report. */
export function recentSteps(): string {
  return steps
    .map(({ at, text, times }) => `${at.toISOString().slice(11, 23)} ${text}${times > 1 ? ` × ${times}` : ''}`)
    .join('\n');
}

Object.assign(globalThis, { recentSteps });

/** Describes an error without its message, which may contain an address or something that a user wrote. */
function kindOf(failure: unknown): string {
  const { name, code, status }: { name?: unknown; code?: unknown; status?: unknown } = Object(failure);
  return [name, code, status].filter((part) => part !== undefined && part !== 0).join(' ') || typeof failure;
}
