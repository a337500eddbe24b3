import { TimeoutError, withTimeout } from '../device/timeout.ts';
import { connectionFailure } from './api_failure.ts';
import { fetchOrTakePreloaded } from './preloaded_requests.ts';
import type { UploadProgress } from './upload.ts';

export interface SentRequest extends RequestInit {
  onProgress?: UploadProgress;
}

export type Fetch = (address: string, init: SentRequest) => Promise<Response>;

export interface TransportResponse {
  status: number;
  /** Undefined when the body can't be decoded with the charset that the response names. */
  text: string | undefined;
}

const requestTimeout = 15_000;
/** A mobile connection may be gone for a while during an upload. TCP then needs as long again to notice that it is back. */
const maxStall = 90_000;
/** Characters per second. Extends the timeout of large uploads, so that photos can be sent over slow connections. */
const minUploadSpeed = 64 * 1024;

/** The HTTP client: sends a request and reads the whole response. Rejects with a text for the user. */
export class Transport {
  private closed = false;

  constructor(private readonly fetch: Fetch = fetchOrTakePreloaded) {}

  async send(
    address: string,
    method: string,
    headers: Record<string, string>,
    body?: string,
    { keepalive, onProgress }: Pick<SentRequest, 'keepalive' | 'onProgress'> = {},
  ): Promise<TransportResponse> {
    if (this.closed) throw noConnection();
    let movedAt = Number.NEGATIVE_INFINITY;
    const exchange = this.exchange(address, {
      method,
      headers,
      body,
      keepalive,
      onProgress:
        onProgress || (body?.length ?? 0) > minUploadSpeed
          ? (share) => {
              movedAt = performance.now();
              onProgress?.(share);
            }
          : undefined,
      cache: 'no-store',
      credentials: 'omit',
      // A redirected write would send its body, passwords included, to another address.
      redirect: method === 'GET' ? 'follow' : 'error',
    });
    try {
      // After a timeout the request isn't aborted, because a write may have taken effect anyway.
      const limit = requestTimeout + Math.floor((body?.length ?? 0) / minUploadSpeed) * 1000;
      return await whileMoving(exchange, limit, () => movedAt);
    } catch (error) {
      if (error instanceof TimeoutError) {
        throw connectionFailure('A conexão demorou mais que o esperado. Tente novamente.');
      }
      throw noConnection();
    }
  }

  close(): void {
    this.closed = true;
  }

  private async exchange(address: string, init: SentRequest): Promise<TransportResponse> {
    const response = await this.fetch(address, init);
    const bytes = await response.arrayBuffer();
    return { status: response.status, text: decodeText(bytes, response.headers.get('Content-Type') ?? '') };
  }
}

/** Waits beyond the limit while the upload makes progress. */
async function whileMoving<T>(exchange: Promise<T>, limit: number, movedAt: () => number): Promise<T> {
  try {
    return await withTimeout(exchange, limit);
  } catch (error) {
    if (!(error instanceof TimeoutError) || performance.now() - movedAt() >= maxStall) throw error;
    return whileMoving(exchange, requestTimeout, movedAt);
  }
}

const noConnection = () =>
  connectionFailure('Não foi possível conectar ao Orvik. Confira sua conexão e tente novamente.');

function decodeText(bytes: ArrayBuffer, contentType: string): string | undefined {
  const named = /;\s*charset\s*=\s*"?([^\s;"]+)/i.exec(contentType)?.[1];
  const isJson = /^\s*application\/json\s*(;|$)/i.test(contentType);
  const decoder = decoderFor(named ?? (isJson ? 'utf-8' : 'latin1'));
  try {
    return decoder.decode(bytes);
  } catch {
    return undefined;
  }
}

function decoderFor(encoding: string): TextDecoder {
  try {
    return new TextDecoder(encoding, { fatal: true });
  } catch {
    return new TextDecoder('latin1');
  }
}
