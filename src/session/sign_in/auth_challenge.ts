import { type JsonMap, requiredText, textOrNothing } from '../../data/json.ts';

function secondsFromNow(value: unknown, name: string, usual: number): Date {
  const seconds = value ?? usual;
  if (typeof seconds !== 'number') throw new TypeError(`${name} must be a number`);
  return new Date(Date.now() + Math.trunc(seconds) * 1000);
}

/** A code that was sent to the user. Timestamps are by the device's clock. */
export class AuthChallenge {
  readonly challengeId: string;
  /** The partly hidden address or number that the code was sent to. May be empty. */
  readonly maskedDestination: string;
  readonly expiresAt: Date;
  /** When another code may be requested. */
  readonly retryAt: Date;

  constructor(json: JsonMap) {
    this.challengeId = requiredText(json, 'challengeId');
    this.maskedDestination = textOrNothing(json.maskedDestination, 'maskedDestination') ?? '';
    this.expiresAt = secondsFromNow(json.expiresIn, 'expiresIn', 600);
    this.retryAt = secondsFromNow(json.retryAfter, 'retryAfter', 60);
  }
}
