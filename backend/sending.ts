import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

export interface Sendable {
  type: string;
  body: Buffer;
  /** How long browsers may keep it; without it they ask every time. */
  cacheControl?: string;
  /** Compressed once and kept in memory under this name, which must change with the content. */
  name?: string;
  headers?: Record<string, string>;
}

const compressible = /^(text\/|application\/(json|javascript|manifest\+json|wasm)|image\/svg)/;
const worthCompressing = 1024;
const keptBytes = 64 * 1024 * 1024;

const kept = new Map<string, Buffer>();
let keptSize = 0;

/** Sends a whole file or the part of it that was asked for, compressed where that helps. */
export async function send(request: IncomingMessage, response: ServerResponse, file: Sendable): Promise<void> {
  const etag = `"${createHash('sha1').update(file.body).digest('base64url')}"`;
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

async function compressed(request: IncomingMessage, file: Sendable): Promise<{ encoding?: string; body: Buffer }> {
  if (file.body.length < worthCompressing) return { body: file.body };
  const accepted = String(request.headers['accept-encoding'] ?? '');
  const encoding = /\bbr\b/.test(accepted) ? 'br' : /\bgzip\b/.test(accepted) ? 'gzip' : undefined;
  if (!encoding) return { body: file.body };
  if (!file.name) return { encoding, body: await compress(encoding, file.body, 4) };
  const key = `${encoding} ${file.name}`;
  const known = kept.get(key);
  if (known) return { encoding, body: known };
  void keepSmallest(key, encoding, file.body);
  return { encoding, body: await compress(encoding, file.body, 4) };
}

const beingKept = new Set<string>();

/** Takes its time beside the answers: whoever comes later gets less to load. */
async function keepSmallest(key: string, encoding: 'br' | 'gzip', whole: Buffer): Promise<void> {
  if (beingKept.has(key)) return;
  beingKept.add(key);
  const body = await compress(encoding, whole, encoding === 'br' ? constants.BROTLI_MAX_QUALITY : 9);
  beingKept.delete(key);
  if (keptSize + body.length > keptBytes) return;
  kept.set(key, body);
  keptSize += body.length;
}

function compress(encoding: 'br' | 'gzip', body: Buffer, quality: number): Promise<Buffer> {
  if (encoding === 'gzip') return promisify(gzip)(body, { level: quality });
  return new Promise((resolve, reject) =>
    brotliCompress(body, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } }, (error, result) =>
      error ? reject(error) : resolve(result),
    ),
  );
}

/** One range is served; a list of several is answered with the whole file, as the protocol allows. */
function rangeOf(request: IncomingMessage, length: number): { first: number; last: number } | 'impossible' | undefined {
  const asked = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '');
  if (!asked || (!asked[1] && !asked[2])) return undefined;
  const first = asked[1] ? Number(asked[1]) : Math.max(0, length - Number(asked[2]));
  const last = asked[1] && asked[2] ? Math.min(Number(asked[2]), length - 1) : length - 1;
  return first > last ? 'impossible' : { first, last };
}
