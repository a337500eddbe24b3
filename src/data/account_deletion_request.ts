import type { OrvikApi } from './api.ts';
import { ApiFailure } from './api_failure.ts';
import type { JsonMap } from './json.ts';

/** Keeps one receipt token for as long as the same attempt is repeated. */
export class DeletionAttempts {
  private attempt: { key: string; receiptToken: string } | undefined;

  tokenFor(key: string): string {
    if (this.attempt?.key !== key) this.attempt = { key, receiptToken: randomToken() };
    return this.attempt.receiptToken;
  }

  forget(): void {
    this.attempt = undefined;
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

interface DeletionRequest {
  requestId: string;
  receiptToken: string;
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
    const isUnclear = error instanceof ApiFailure && ([0, 401].includes(error.status) || error.status >= 500);
    if (!isUnclear) throw error;
    try {
      return await api.request('POST', '/account-deletion/receipt', { auth: false, body: { requestId, receiptToken } });
    } catch {
      throw error;
    }
  }
}

export function deletionIsConfirmed(answer: JsonMap, requestId: string): boolean {
  return answer.requestId === requestId && (answer.status === 'pending' || answer.status === 'completed');
}
