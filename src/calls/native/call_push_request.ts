import { isJsonMap, type JsonMap } from '../../data/json.ts';
import type { CallPushContext } from './call_push_context.ts';

/** The system gives push handlers little time. */
const requestTimeout = 4_000;
const maxResponseSize = 64 * 1024;

/**
 * Sends a request with the token of the push registration. `OrvikApi` can't be used: it may not have a session yet, and
 * a refusal would sign the user out.
 */
export async function callPushRequest(
  { apiOrigin, deviceIdentity }: CallPushContext,
  token: string,
  method: string,
  path: string,
  body?: JsonMap,
): Promise<JsonMap> {
  const response = await fetch(`${apiOrigin}/api/v1${path}`, {
    method,
    headers: {
      Accept: 'application/json',
      'X-Orvik-Client': 'native',
      'X-Orvik-Device': deviceIdentity,
      Authorization: `Bearer ${token}`,
      ...(body && { 'Content-Type': 'application/json' }),
    },
    body: body && JSON.stringify(body),
    redirect: 'error',
    cache: 'no-store',
    credentials: 'omit',
    signal: AbortSignal.timeout(requestTimeout),
  });
  if (response.status !== 200) throw new Error('Call unavailable');
  const json: unknown = JSON.parse(await readText(response));
  if (!isJsonMap(json)) throw new Error('Call response');
  return json;
}

async function readText({ body }: Response): Promise<string> {
  const reader = body!.getReader();
  const decoder = new TextDecoder();
  let text = '';
  let size = 0;
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return text + decoder.decode();
    size += value.byteLength;
    if (size > maxResponseSize) {
      void reader.cancel();
      throw new Error('Call response');
    }
    text += decoder.decode(value, { stream: true });
  }
}
