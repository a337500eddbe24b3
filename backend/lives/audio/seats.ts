import { randomUUID } from 'node:crypto';
import { seatCount } from '../../../contract/request_limits.ts';
import { ApiError } from '../../http/router.ts';
import type { Person } from '../../people/people.ts';

export const hostSeat = 0;

const maxPendingRequests = 50;
/** How long a user must wait before asking again after being refused or removed from a seat. */
const pauseAfterRefusal = 30_000;

export interface SeatRequest {
  id: string;
  person: Person;
  status: 'pending' | 'accepted' | 'rejected' | 'removed' | 'left';
  createdAt: number;
  decidedAt?: number;
  /** When the user was last in the room. */
  seenAt: number;
  /**
   * Whether the user was in the room with a browser since the request. Then only a browser counts as presence, not the
   * simulated listener who is the same person.
   */
  visits?: boolean;
}

export interface Seat {
  index: number;
  person: Person;
  microphoneEnabled: boolean;
  /** The accepted request through which a guest got this seat. */
  requestId?: string;
}

/** The seats and requests of an audio room. The first seat always belongs to the host. */
export class Seats {
  /** Sorted by index. */
  taken: Seat[];
  /** Each user's latest request, in order of creation. */
  readonly requests = new Map<string, SeatRequest>();

  constructor(
    host: Person,
    private readonly now: () => number,
  ) {
    this.taken = [{ index: hostSeat, person: host, microphoneEnabled: true }];
  }

  of({ id }: Person): Seat | undefined {
    return this.taken.find(({ person }) => person.id === id);
  }

  get pending(): SeatRequest[] {
    return [...this.requests.values()].filter(({ status }) => status === 'pending');
  }

  /** Requests of users who are waiting for a seat or have one. */
  get open(): SeatRequest[] {
    return [...this.requests.values()].filter(({ status }) => status === 'pending' || status === 'accepted');
  }

  /** Requests a seat. Repeated calls return the pending request. */
  ask(person: Person): SeatRequest {
    if (this.of(person)) throw new ApiError(409, 'AUDIO_SEAT_TAKEN', 'Você já está em um assento desta sala.');
    const earlier = this.requests.get(person.id);
    if (earlier?.status === 'pending') return earlier;
    const isRefused = earlier?.status === 'rejected' || earlier?.status === 'removed';
    if (isRefused && this.now() - earlier.decidedAt! < pauseAfterRefusal) {
      throw new ApiError(409, 'AUDIO_REQUEST_TOO_SOON', 'Espere um pouco antes de pedir para falar de novo.');
    }
    if (this.pending.length >= maxPendingRequests) {
      throw new ApiError(409, 'AUDIO_REQUESTS_FULL', 'Há muitos pedidos nesta sala. Tente novamente em instantes.');
    }
    const now = this.now();
    const request: SeatRequest = { id: randomUUID(), person, status: 'pending', createdAt: now, seenAt: now };
    this.requests.delete(person.id);
    this.requests.set(person.id, request);
    return request;
  }

  /** Accepts or rejects a request. Repeating the same decision has no effect. */
  review(requestId: string, accept: boolean): void {
    const request = [...this.requests.values()].find(({ id }) => id === requestId);
    const decision = accept ? 'accepted' : 'rejected';
    if (request?.status === decision) return;
    if (request?.status !== 'pending') {
      throw new ApiError(409, 'AUDIO_REQUEST_GONE', 'Este pedido não está mais aberto.');
    }
    if (accept) this.seat(request.person, request.id);
    this.decide(request, decision);
  }

  private seat(person: Person, requestId: string): void {
    const index = Array.from({ length: seatCount }, (_, seat) => seat).find(
      (seat) => !this.taken.some((each) => each.index === seat),
    );
    if (index === undefined) {
      throw new ApiError(409, 'AUDIO_SEATS_FULL', 'Todos os assentos estão ocupados. Libere um deles primeiro.');
    }
    const seat = { index, person, requestId, microphoneEnabled: true };
    this.taken = [...this.taken, seat].sort((one, other) => one.index - other.index);
  }

  /** Frees a user's seat, or withdraws their request. */
  free({ id }: Person, why: 'removed' | 'left'): void {
    this.taken = this.taken.filter(({ index, person }) => index === hostSeat || person.id !== id);
    const request = this.requests.get(id);
    if (request?.status === 'pending' || request?.status === 'accepted') this.decide(request, why);
  }

  private decide(request: SeatRequest, status: SeatRequest['status']): void {
    request.status = status;
    request.decidedAt = this.now();
  }
}
