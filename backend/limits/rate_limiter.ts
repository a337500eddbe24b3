import type { Session } from '../accounts/sessions.ts';
import type { Clock } from '../clock.ts';
import type { Caller } from '../dev_hooks/developer_access.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from './attempt_limiter.ts';

const span = 10_000;
/** A user with several open windows writes a few times per second. A household shares one address. */
const maxRequestsPerUser = 300;
const maxRequestsPerAddress = 2_000;
export const tooFast = new ApiError(
  429,
  'TOO_MANY_REQUESTS',
  'Foram muitas ações em pouco tempo. Aguarde alguns segundos e tente novamente.',
);

/** The rate limits for write requests per user and per address. */
export class RateLimiter {
  private readonly people: AttemptLimiter;
  private readonly addresses: AttemptLimiter;

  constructor(clock: Clock) {
    this.people = new AttemptLimiter(clock, maxRequestsPerUser, span, tooFast);
    this.addresses = new AttemptLimiter(clock, maxRequestsPerAddress, span, tooFast);
  }

  count(session: Session | undefined, { address }: Caller): void {
    if (session) this.people.count(session.personId);
    this.addresses.count(address);
  }
}
