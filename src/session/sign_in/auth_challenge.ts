import { type JsonMap, requiredText, textOrNothing } from '../../data/json.ts';

function secondsFromNow(value: unknown, name: string, usual: number): Date {
  const seconds = value ?? usual;
  if (typeof seconds !== 'number') throw new TypeError(`${name} must be a number`);
  return new Date(Date.now() + Math.trunc(seconds) * 1000);
}

/** A code was sent and is to be typed in. Times are by the device's clock. */
export class AuthChallenge {
  readonly challengeId: string;
  /** Where the code went, partly hidden; may be empty. */
  readonly maskedDestination: string;
  readonly expiresAt: Date;
  /** From when on another code may be asked for. */
  readonly retryAt: Date;

  constructor(json: JsonMap) {
    this.challengeId = requiredText(json, 'challengeId');
    this.maskedDestination = textOrNothing(json.maskedDestination, 'maskedDestination') ?? '';
    this.expiresAt = secondsFromNow(json.expiresIn, 'expiresIn', 600);
    this.retryAt = secondsFromNow(json.retryAfter, 'retryAfter', 60);
  }
}
