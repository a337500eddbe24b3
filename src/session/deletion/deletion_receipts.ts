import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';

const storageKey = 'orvik.deletion.v1';

/**
 * The receipts of account deletions. A receipt can be read without a session, so it tells whether a deletion took
 * effect when its response was lost or the page was reloaded.
 */
export class DeletionReceipts {
  /** The back-end's receipt for the last deleted account, until a user signs in. */
  confirmed: JsonMap | undefined;
  /** The user has left the sign-in page since the deletion, and so has seen the receipt. */
  isSeen = false;
  /** The last unconfirmed deletion. It is stored, so that a reload can look up its receipt. */
  private unconfirmed = loadUnconfirmed();
  private attempt: { key: string; receiptToken: string } | undefined;

  constructor(private readonly api: OrvikApi) {}

  /** Begins a deletion. Retries with the same `key` reuse the receipt token. */
  begin(key: string, requestId: string): DeletionReceiptKey {
    if (this.attempt?.key !== key) this.attempt = { key, receiptToken: randomToken() };
    const request = { requestId, receiptToken: this.attempt.receiptToken };
    this.unconfirmed = undefined;
    try {
      sessionStorage.setItem(storageKey, JSON.stringify(request));
    } catch {
      // Without storage, the result can't be found after a reload.
    }
    return request;
  }

  failed(request: DeletionReceiptKey, error: unknown): void {
    if (mayHaveHappened(error)) this.unconfirmed = request;
    else this.deleteUnconfirmed();
  }

  /** Looks up the receipt of an unconfirmed deletion. Never rejects. */
  async findUnconfirmed(): Promise<JsonMap | undefined> {
    const { unconfirmed } = this;
    if (!unconfirmed) return undefined;
    const response = await readReceipt(this.api, unconfirmed).catch(() => undefined);
    const isConfirmed = response && deletionIsConfirmed(response, unconfirmed.requestId);
    return isConfirmed && this.unconfirmed === unconfirmed ? response : undefined;
  }

  keep(receipt: JsonMap): void {
    this.clear();
    this.confirmed = { ...receipt };
    this.isSeen = false;
  }

  clear(): void {
    this.confirmed = undefined;
    this.attempt = undefined;
    this.deleteUnconfirmed();
  }

  private deleteUnconfirmed(): void {
    this.unconfirmed = undefined;
    try {
      sessionStorage.removeItem(storageKey);
    } catch {
      // Without storage there is nothing to delete.
    }
  }
}

function loadUnconfirmed(): DeletionReceiptKey | undefined {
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
function mayHaveHappened(error: unknown): boolean {
  return error instanceof ApiFailure && ([0, 401].includes(error.status) || error.status >= 500);
}

function readReceipt(api: OrvikApi, { requestId, receiptToken }: DeletionReceiptKey): Promise<JsonMap> {
  return api.request('POST', '/account-deletion/receipt', { auth: false, body: { requestId, receiptToken } });
}

export function deletionIsConfirmed(response: JsonMap, requestId: string): boolean {
  return response.requestId === requestId && (response.status === 'pending' || response.status === 'completed');
}
