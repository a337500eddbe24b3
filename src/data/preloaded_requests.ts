import type { SentRequest } from './http_transport.ts';
import { uploadWithProgress } from './upload.ts';

declare global {
  interface Window {
    /** Requests that index.html has sent before any script was loaded. */
    orvikEarly?: Map<string, Promise<Response>>;
  }
}

/** Like `fetch`, but the first request for a preloaded address uses the response that is already in flight. */
export async function fetchOrTakePreloaded(address: string, { onProgress, ...init }: SentRequest): Promise<Response> {
  if (onProgress) return uploadWithProgress(address, init, onProgress);
  const early = init.method === 'GET' ? window.orvikEarly?.get(address) : undefined;
  if (early) {
    window.orvikEarly!.delete(address);
    try {
      return await early;
    } catch {
      // Sends the request again, because the connection may be back.
    }
  }
  return window.fetch(address, init);
}
