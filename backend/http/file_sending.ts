import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

export interface Sendable {
  type: string;
  body: Buffer;
  /** The Cache-Control header. By default, browsers check for changes every time. */
  cacheControl?: string;
  /** Whether the same content is sent often, so that the best compression pays off. */
  isLasting?: boolean;
  headers?: Record<string, string>;
}

const compressible = /^(text\/|application\/(json|javascript|manifest\+json|wasm)|image\/svg)/;
const minCompressedSize = 1024;

/** The ETag and compressed copies of a file. */
interface FileVersions {
  etag: string;
  compressed: Partial<Record<Encoding, Promise<Buffer>>>;
}

type Encoding = 'br' | 'gzip';

/** Cached as long as the file's buffer exists. */
const cache = new WeakMap<Buffer, FileVersions>();

function versionsOf(body: Buffer): FileVersions {
  const known = cache.get(body);
  if (known) return known;
  const etag = `"${createHash('sha1').update(body).digest('base64url')}"`;
  const fresh = { etag, compressed: {} };
  cache.set(body, fresh);
  return fresh;
}

/** Sends a file or the requested range of it, compressed if that helps. */
export async function send(request: IncomingMessage, response: ServerResponse, file: Sendable): Promise<void> {
  const { etag } = versionsOf(file.body);
  response.setHeader('ETag', etag);
  response.setHeader('Cache-Control', file.cacheControl ?? 'no-cache');
  response.setHeader('X-Content-Type-Options', 'nosniff');
  response.setHeader('Content-Type', file.type);
  for (const [name, value] of Object.entries(file.headers ?? {})) response.setHeader(name, value);
  if (request.headers['if-none-match'] === etag) {
    response.writeHead(304).end();
    return;
  }
  if (compressible.test(file.type)) {
    response.setHeader('Vary', 'Accept-Encoding');
    const { encoding, body } = await compressed(request, file);
    if (encoding) response.setHeader('Content-Encoding', encoding);
    finish(request, response, 200, body);
    return;
  }
  response.setHeader('Accept-Ranges', 'bytes');
  const range = rangeOf(request, file.body.length);
  if (range === 'impossible') {
    response.writeHead(416, { 'Content-Range': `bytes */${file.body.length}` }).end();
  } else if (range) {
    response.setHeader('Content-Range', `bytes ${range.first}-${range.last}/${file.body.length}`);
    finish(request, response, 206, file.body.subarray(range.first, range.last + 1));
  } else {
    finish(request, response, 200, file.body);
  }
}

function finish(request: IncomingMessage, response: ServerResponse, status: number, body: Buffer): void {
  response.writeHead(status, { 'Content-Length': body.length });
  response.end(request.method === 'HEAD' ? undefined : body);
}

async function compressed(
  request: IncomingMessage,
  { body, isLasting }: Sendable,
): Promise<{ encoding?: string; body: Buffer }> {
  if (body.length < minCompressedSize) return { body };
  const accepted = String(request.headers['accept-encoding'] ?? '');
  const encoding = /\bbr\b/.test(accepted) ? 'br' : /\bgzip\b/.test(accepted) ? 'gzip' : undefined;
  if (!encoding) return { body };
  const { compressed } = versionsOf(body);
  if (!compressed[encoding]) {
    compressed[encoding] = compress(encoding, body, 4);
    if (isLasting) recompress(encoding, body);
  }
  return { encoding, body: await compressed[encoding] };
}

let recompression: Promise<void> = Promise.resolve();

/**
 * Compresses files again at the best quality, one after another in the background. Later requests get the smaller copy.
 */
function recompress(encoding: Encoding, whole: Buffer): void {
  recompression = recompression.then(async () => {
    const body = await compress(encoding, whole, encoding === 'br' ? constants.BROTLI_MAX_QUALITY : 9);
    versionsOf(whole).compressed[encoding] = Promise.resolve(body);
  });
}

function compress(encoding: Encoding, body: Buffer, quality: number): Promise<Buffer> {
  if (encoding === 'gzip') return promisify(gzip)(body, { level: quality });
  return new Promise((resolve, reject) =>
    brotliCompress(body, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } }, (error, result) =>
      error ? reject(error) : resolve(result),
    ),
  );
}

/** Supports a single range. Requests for several get the whole file, which HTTP allows. */
function rangeOf(request: IncomingMessage, length: number): { first: number; last: number } | 'impossible' | undefined {
  const asked = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '');
  if (!asked || (!asked[1] && !asked[2])) return undefined;
  const first = asked[1] ? Number(asked[1]) : Math.max(0, length - Number(asked[2]));
  const last = asked[1] && asked[2] ? Math.min(Number(asked[2]), length - 1) : length - 1;
  return first > last ? 'impossible' : { first, last };
}
