import { connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonText } from '../../data/json.ts';
import { TimeoutError, withTimeout } from '../../device/timeout.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { GiftAnimation } from './gift_animation.ts';
import type { GiftSound } from './gift_worker_messages.ts';
import { maxSoundSize, maxSvgaSize, maxWebpSize } from './max_file_sizes.ts';

/** The total size of the cached files in bytes. */
const maxCacheSize = 32 * 1024 * 1024;

const giftPath = /^\/api\/v1\/gift-assets\/[a-f0-9]{64}$/;

const downloadTimeout = 20_000;
const stallTimeout = 12_000;

/** The addresses of a gift's files. */
export interface GiftFiles {
  readonly svgaUrl: string | undefined;
  readonly webpUrl: string | undefined;
  readonly audio: JsonMap;
}

export interface GiftDownload {
  /** The maximum number of bytes. */
  limit?: number;
  signal?: AbortSignal;
}

/** Downloads the files of gifts, only from the back-end, and caches the most recently used ones in memory. */
export class GiftAssetLoader {
  /** By address; the most recently used file is the last. */
  private readonly cache = new Map<string, Uint8Array<ArrayBuffer>>();
  private readonly closing = new AbortController();

  constructor(private readonly apiBase: string) {}

  /** Loads the animation of a gift. The caller must dispose of it. */
  async load({ svgaUrl = '', webpUrl }: GiftFiles, signal?: AbortSignal): Promise<GiftAnimation> {
    if (webpUrl) {
      try {
        const file = this.bytes(webpUrl, { limit: maxWebpSize, signal });
        return await GiftAnimation.decode('webp', file, this.untilClosed(signal));
      } catch (error) {
        this.untilClosed(signal).throwIfAborted();
        if (!svgaUrl) throw error;
        logStep('gift: WebP refused, SVGA instead', error);
      }
    }
    const file = this.bytes(svgaUrl, { signal });
    return GiftAnimation.decode('svga', file, this.untilClosed(signal));
  }

  /** Loads the gift's own sound, which replaces a sound in the animation file. Never rejects. */
  async loadSound({ audio }: Pick<GiftFiles, 'audio'>, signal?: AbortSignal): Promise<GiftSound | undefined> {
    const url = jsonText(audio.url);
    if (url === undefined) return undefined;
    try {
      const bytes = await this.bytes(url, { limit: maxSoundSize, signal });
      return { bytes, mimeType: jsonText(audio.mimeType) ?? 'audio/mpeg', delay: 0, start: 0 };
    } catch (error) {
      logStep('gift: sound not loaded', error);
      return undefined;
    }
  }

  async bytes(url: string, { limit = maxSvgaSize, signal }: GiftDownload = {}): Promise<Uint8Array<ArrayBuffer>> {
    this.closing.signal.throwIfAborted();
    const address = ownAddress(this.apiBase, url, giftPath);
    if (address === undefined) throw connectionFailure('Origem de presente inválida.');
    const held = this.cache.get(address);
    if (held) {
      this.cache.delete(address);
      this.cache.set(address, held);
      if (held.length > limit) throw connectionFailure('Presente muito grande.');
      return held;
    }
    const bytes = await download(address, limit, this.untilClosed(signal));
    this.addToCache(address, bytes);
    return bytes;
  }

  dispose(): void {
    this.closing.abort(new Error('Gift loader closed'));
    this.cache.clear();
  }

  private untilClosed(signal: AbortSignal | undefined): AbortSignal {
    return signal ? AbortSignal.any([this.closing.signal, signal]) : this.closing.signal;
  }

  private addToCache(address: string, bytes: Uint8Array<ArrayBuffer>): void {
    this.cache.delete(address);
    let total = bytes.length;
    for (const { length } of this.cache.values()) total += length;
    for (const [oldest, { length }] of this.cache) {
      if (total <= maxCacheSize) break;
      this.cache.delete(oldest);
      total -= length;
    }
    this.cache.set(address, bytes);
  }
}

/** Returns the absolute address of a file if it is on the back-end, with this path and nothing after it. */
export function ownAddress(apiBase: string, url: string, path: RegExp): string | undefined {
  const base = new URL(apiBase, location.href);
  const address = URL.parse(url, base);
  const isOwn = address && /^https?:$/.test(address.protocol) && address.origin === base.origin;
  return isOwn && path.test(address.pathname) && !/[?#]/.test(address.href) ? address.href : undefined;
}

export async function download(address: string, limit: number, signal: AbortSignal): Promise<Uint8Array<ArrayBuffer>> {
  const endsAt = performance.now() + downloadTimeout;
  const wait = <T>(step: Promise<T>) => {
    const remaining = endsAt - performance.now();
    if (remaining <= 0) throw new TimeoutError('Gift download deadline');
    return withTimeout(step, Math.min(remaining, stallTimeout));
  };
  const request = new AbortController();
  try {
    const response = await wait(
      fetch(address, {
        credentials: 'omit',
        redirect: 'manual',
        signal: AbortSignal.any([signal, request.signal]),
      }),
    );
    if (response.status !== 200 || Number(response.headers.get('Content-Length') ?? 0) > limit) {
      throw connectionFailure('Não foi possível carregar o presente.');
    }
    const chunks: Uint8Array[] = [];
    let length = 0;
    const reader = response.body!.getReader();
    for (let chunk = await wait(reader.read()); !chunk.done; chunk = await wait(reader.read())) {
      length += chunk.value.length;
      if (length > limit) throw connectionFailure('Limite do presente excedido.');
      chunks.push(chunk.value);
    }
    signal.throwIfAborted();
    const bytes = new Uint8Array(length);
    for (const chunk of chunks.reverse()) {
      length -= chunk.length;
      bytes.set(chunk, length);
    }
    return bytes;
  } finally {
    // Stops a download that has failed or has become too large.
    request.abort();
  }
}
