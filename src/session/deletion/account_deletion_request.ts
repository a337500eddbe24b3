import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';

const storageKey = 'orvik.deletion.v1';

/** Reuses one receipt token for all retries of the same deletion. */
export class DeletionAttempts {
  /** The last unconfirmed attempt. It is stored, so that a reload can look up its receipt. */
  unanswered = cutOff();

  private attempt: { key: string; receiptToken: string } | undefined;

  tokenFor(key: string): string {
    if (this.attempt?.key !== key) this.attempt = { key, receiptToken: randomToken() };
    return this.attempt.receiptToken;
  }

  /** Stores the attempt, so that its result can be found after a reload. */
  began(attempt: DeletionReceiptKey): void {
    this.unanswered = undefined;
    try {
      sessionStorage.setItem(storageKey, JSON.stringify(attempt));
    } catch {
      // Without storage, the result can't be found after a reload.
    }
  }

  /** Deletes the stored attempt, because its result is known. */
  answered(): void {
    this.unanswered = undefined;
    try {
      sessionStorage.removeItem(storageKey);
    } catch {
      // Without storage there is nothing to delete.
    }
  }

  forget(): void {
    this.attempt = undefined;
    this.answered();
  }
}

function cutOff(): DeletionReceiptKey | undefined {
  try {
    return JSON.parse(sessionStorage.getItem(storageKey) ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}

/** 32 random bytes in URL-safe Base64 without padding. */
function randomToken(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(32));
  return btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');
}

/** Identifies the receipt of a deletion. Works without a session. */
interface DeletionReceiptKey {
  requestId: string;
  receiptToken: string;
}

interface DeletionRequest extends DeletionReceiptKey {
  proof: JsonMap;
}

/**
 * Sends the deletion. If the response is lost, or is a 401 because the deletion has ended the session, the receipt
 * tells whether it took effect.
 */
export async function sendDeletion(
  api: OrvikApi,
  { requestId, receiptToken, proof }: DeletionRequest,
): Promise<JsonMap> {
  try {
    return await api.request('POST', '/me/account-deletion', {
      body: { requestId, receiptToken, confirmation: 'DELETE', proof },
    });
  } catch (error) {
    if (!mayHaveHappened(error)) throw error;
    try {
      return await readReceipt(api, { requestId, receiptToken });
    } catch {
      throw error;
    }
  }
}

/** Whether the account may have been deleted although the request failed. */
export function mayHaveHappened(error: unknown): boolean {
  return error instanceof ApiFailure && ([0, 401].includes(error.status) || error.status >= 500);
}

export function readReceipt(api: OrvikApi, { requestId, receiptToken }: DeletionReceiptKey): Promise<JsonMap> {
  return api.request('POST', '/account-deletion/receipt', { auth: false, body: { requestId, receiptToken } });
}

export function deletionIsConfirmed(answer: JsonMap, requestId: string): boolean {
  return answer.requestId === requestId && (answer.status === 'pending' || answer.status === 'completed');
}
