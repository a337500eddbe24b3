import { randomUUID } from 'node:crypto';
import { ApiError } from '../../http/router.ts';
import type { Person } from '../../people/people.ts';

/** The app shows as many. */
export const seatCount = 4;
export const hostSeat = 0;

const mostPending = 50;
/** Whoever was just refused or sent off their seat waits this long before asking again. */
const pauseAfterRefusal = 30_000;

export interface SeatRequest {
  id: string;
  person: Person;
  status: 'pending' | 'accepted' | 'rejected' | 'removed' | 'left';
  createdAt: number;
  decidedAt?: number;
  /** When its person was last in the room. */
  seenAt: number;
  /** They came with a browser: it goes with them, also where the crowd has somebody of their name. */
  visits?: boolean;
}

export interface Seat {
  index: number;
  person: Person;
  microphoneEnabled: boolean;
  /** The accepted request that a guest sits here by. */
  requestId?: string;
}

/** Who sits where in one audio room, and who would like to. The host's seat is always theirs. */
export class Seats {
  /** In the order of the seats. */
  taken: Seat[];
  /** Everybody's latest request, in the order in which they came. */
  readonly requests = new Map<string, SeatRequest>();
  private readonly now: () => number;

  constructor(host: Person, now: () => number) {
    this.taken = [{ index: hostSeat, person: host, microphoneEnabled: true }];
    this.now = now;
  }

  of({ id }: Person): Seat | undefined {
    return this.taken.find(({ person }) => person.id === id);
  }

  get pending(): SeatRequest[] {
    return [...this.requests.values()].filter(({ status }) => status === 'pending');
  }

  /** Of those who want a seat or have one. */
  get open(): SeatRequest[] {
    return [...this.requests.values()].filter(({ status }) => status === 'pending' || status === 'accepted');
  }

  /** Asking twice is asking once. */
  ask(person: Person): SeatRequest {
    if (this.of(person)) throw new ApiError(409, 'AUDIO_SEAT_TAKEN', 'Você já está em um assento desta sala.');
    const earlier = this.requests.get(person.id);
    if (earlier?.status === 'pending') return earlier;
    const isRefused = earlier?.status === 'rejected' || earlier?.status === 'removed';
    if (isRefused && this.now() - earlier.decidedAt! < pauseAfterRefusal) {
      throw new ApiError(409, 'AUDIO_REQUEST_TOO_SOON', 'Espere um pouco antes de pedir para falar de novo.');
    }
    if (this.pending.length >= mostPending) {
      throw new ApiError(409, 'AUDIO_REQUESTS_FULL', 'Há muitos pedidos nesta sala. Tente novamente em instantes.');
    }
    const now = this.now();
    const request: SeatRequest = { id: randomUUID(), person, status: 'pending', createdAt: now, seenAt: now };
    this.requests.delete(person.id);
    this.requests.set(person.id, request);
    return request;
  }

  /** The same decision may arrive twice. */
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

  /** Takes somebody's seat, or their wish for one. */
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
