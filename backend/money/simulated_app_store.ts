import { ApiError } from '../http/router.ts';

type Outcome = 'paid' | 'slow' | 'pending' | 'revoked';

const form = /^simulated-store:v1:(paid|slow|pending|revoked):(\w+):([\da-f-]{36}):([\w-]{8,64})$/;

/**
 * Simulates asking the app store about a purchase. The app's simulated store encodes the result in its tokens:
 * `simulated-store:v1:OUTCOME:PRODUCT:INTENT:UNIQUE`.
 */
export function readToken(token: string): { outcome: Outcome; productId: string; intentId: string } {
  const [, outcome, productId, intentId] = form.exec(token) ?? [];
  if (!outcome) throw new ApiError(422, 'INVALID_RECEIPT', 'A loja não reconhece este comprovante.');
  return { outcome: outcome as Outcome, productId: productId!, intentId: intentId! };
}
