import type { OrvikApi } from '../../data/api.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal, isGone } from '../../data/refusal.ts';
import { retryUntilResponse } from '../../data/retry.ts';
import type { GiftSource } from '../../gifts/choosing/gift_choice.ts';
import { LiveGift } from '../../gifts/live_gift.ts';
import { UnconfirmedGifts } from '../../gifts/unconfirmed_gifts.ts';
import { tr } from '../../i18n/locale.ts';
import { onSignIn } from '../../session/on_sign_in.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { pause } from '../../toolkit/pause.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { logFailure, logStep } from '../../toolkit/step_log.ts';

/**
 * A gift with its idempotency key. It is stored until the back-end has confirmed or refused it, so that a retry can't
 * pay twice.
 */
export interface LiveGiftAttempt {
  readonly gift: LiveGift;
  readonly quantity: number;
  /** The live of the receiver: this one, or the partner's in a duo or battle. */
  readonly targetRoomId: string;
  readonly idempotencyKey: string;
  readonly source: GiftSource;
}

const places = 'live/';

/** The user's unconfirmed gifts to lives, at most one for each live. */
export class UnconfirmedLiveGifts extends UnconfirmedGifts {
  get lives(): string[] {
    return this.places.filter((place) => place.startsWith(places)).map((place) => place.slice(places.length));
  }

  of(liveId: string): LiveGiftAttempt | undefined {
    return readAttempt(this.read(places + liveId));
  }

  /** Throws when the device can't store it. The gift must not be sent then. */
  storeAttempt(liveId: string, attempt: LiveGiftAttempt): void {
    this.store(places + liveId, JSON.stringify(attempt, amountAsText));
  }

  /** Deletes the gift, unless another tab has already stored the next one. */
  settle(liveId: string, { idempotencyKey }: LiveGiftAttempt): void {
    if (this.of(liveId)?.idempotencyKey === idempotencyKey) this.delete(places + liveId);
  }
}

export function requestGift(api: OrvikApi, liveId: string, attempt: LiveGiftAttempt): Promise<JsonMap> {
  const { gift, quantity, idempotencyKey, targetRoomId, source } = attempt;
  const { id: giftId, revision } = gift;
  return api.request('POST', `/lives/${encodeURIComponent(liveId)}/gifts`, {
    body: { giftId, giftRevision: revision || 1, quantity, idempotencyKey, targetRoomId, source },
  });
}

/**
 * Whether the error proves that the gift was not paid and never will be. A 401 or an access review says nothing about
 * an earlier attempt.
 */
export function wasNotGiven(error: unknown): boolean {
  return isFinalRefusal(error) && error.status !== 401 && error.code !== 'ACCESS_REVIEW';
}

const asked = new Set<string>();

/**
 * Finds out whether an unconfirmed gift was paid, after its live has ended. Retries until there is a response, even
 * after the live's page is closed, and tells the sender.
 */
export async function checkGiftOutcome(
  api: OrvikApi,
  gifts: UnconfirmedLiveGifts,
  liveId: string,
  attempt: LiveGiftAttempt,
): Promise<void> {
  // Retries end with the session, so the next session of the same user starts its own.
  const key = `${api.sessionGeneration} ${attempt.idempotencyKey}`;
  if (asked.has(key)) return;
  asked.add(key);
  const isSameSession = api.watchSession();
  try {
    await retryUntilResponse(api, () => requestGift(api, liveId, attempt), logFailure('gift: not confirmed'));
    // Another user may be signed in by now. The gift stays stored, so that its sender is told after the next sign-in.
    if (!isSameSession()) return;
    gifts.settle(liveId, attempt);
    showSnackBar(tr('Presente enviado.'));
  } catch (error) {
    // The next sign-in of this user asks again.
    if (!wasNotGiven(error) || !isSameSession()) return logStep('gift: still not confirmed', error);
    gifts.settle(liveId, attempt);
    showSnackBar(tr('A live terminou antes do seu presente. Nada foi cobrado.'));
  } finally {
    asked.delete(key);
  }
}

const pollInterval = 60_000;

/**
 * For a sender who left the live before the gift was confirmed: waits until the live is over, then finds out about the
 * gift. While the live runs nothing is sent, because that might pay for the gift without being asked.
 */
export async function checkGiftWhenEnded(api: OrvikApi, gifts: UnconfirmedLiveGifts, liveId: string): Promise<void> {
  const isSameSession = api.watchSession();
  try {
    while (gifts.of(liveId) && isSameSession()) {
      const attempt = (await hasEnded(api, liveId)) && isSameSession() && gifts.of(liveId);
      if (attempt) return await checkGiftOutcome(api, gifts, liveId, attempt);
      await pause(pollInterval);
    }
  } catch (error) {
    logStep('gift: state of the live not loaded', error);
  }
}

/** After every sign-in, calls `checkGiftWhenEnded` for all gifts that are still unconfirmed. */
export function checkUnconfirmedGifts(session: SessionController): void {
  onSignIn(session, (api, userId) => {
    const gifts = new UnconfirmedLiveGifts(api.base, userId);
    for (const liveId of gifts.lives) void checkGiftWhenEnded(api, gifts, liveId);
    gifts.dispose();
  });
}

async function hasEnded(api: OrvikApi, liveId: string): Promise<boolean> {
  try {
    const { live } = await retryUntilResponse(api, () => api.request('GET', `/lives/${encodeURIComponent(liveId)}`));
    return jsonMap(live).status === 'ended';
  } catch (error) {
    if (isGone(error)) return true;
    throw error;
  }
}

function amountAsText(_: string, value: unknown): unknown {
  return typeof value === 'bigint' ? `${value}` : value;
}

function readAttempt(text = 'null'): LiveGiftAttempt | undefined {
  try {
    const kept: unknown = JSON.parse(text);
    return isJsonMap(kept) ? ({ ...kept, gift: new LiveGift(jsonMap(kept.gift)) } as LiveGiftAttempt) : undefined;
  } catch {
    return undefined;
  }
}
