import type { SentRequest } from './http_transport.ts';
import { uploadWithProgress } from './upload.ts';

declare global {
  interface Window {
    /** What index.html has asked for by itself, before any script was there. */
    orvikEarly?: Map<string, Promise<Response>>;
  }
}

/** `fetch`, but an answer that is on its way already serves the first who asks for it. */
export async function fetchOrTakePreloaded(address: string, { onProgress, ...init }: SentRequest): Promise<Response> {
  if (onProgress) return uploadWithProgress(address, init, onProgress);
  const early = init.method === 'GET' ? window.orvikEarly?.get(address) : undefined;
  if (early) {
    window.orvikEarly!.delete(address);
    try {
      return await early;
    } catch {
      // The line may be back.
    }
  }
  return window.fetch(address, init);
}
