import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';

const storageKey = 'orvik.deletion.v1';

/** Keeps one receipt token for as long as the same attempt is repeated. */
export class DeletionAttempts {
  /** The last attempt whose outcome nobody knows; the page may have been loaded anew under it. */
  unanswered = cutOff();

  private attempt: { key: string; receiptToken: string } | undefined;

  tokenFor(key: string): string {
    if (this.attempt?.key !== key) this.attempt = { key, receiptToken: randomToken() };
    return this.attempt.receiptToken;
  }

  /** From now on a reload can find out what became of it. */
  began(attempt: DeletionReceiptKey): void {
    this.unanswered = undefined;
    try {
      sessionStorage.setItem(storageKey, JSON.stringify(attempt));
    } catch {
      // Then only this page knows of it.
    }
  }

  /** It is known what became of the last one. */
  answered(): void {
    this.unanswered = undefined;
    try {
      sessionStorage.removeItem(storageKey);
    } catch {
      // Nothing was written there either.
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

/** Opens the receipt of a deletion, without a session. */
interface DeletionReceiptKey {
  requestId: string;
  receiptToken: string;
}

interface DeletionRequest extends DeletionReceiptKey {
  proof: JsonMap;
}

/**
 * Sends the deletion. Without a clear answer it may have taken effect all the same (and ended the session with it), so
 * the receipt is asked for, which needs no session.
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

/** Whether a deletion that failed with this error may have taken effect all the same. */
export function mayHaveHappened(error: unknown): boolean {
  return error instanceof ApiFailure && ([0, 401].includes(error.status) || error.status >= 500);
}

export function readReceipt(api: OrvikApi, { requestId, receiptToken }: DeletionReceiptKey): Promise<JsonMap> {
  return api.request('POST', '/account-deletion/receipt', { auth: false, body: { requestId, receiptToken } });
}

export function deletionIsConfirmed(answer: JsonMap, requestId: string): boolean {
  return answer.requestId === requestId && (answer.status === 'pending' || answer.status === 'completed');
}
