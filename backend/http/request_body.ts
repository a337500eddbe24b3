import type { IncomingMessage } from 'node:http';
import { maxBodySize } from '../limits/body_sizes.ts';
import { ConcurrencyLimiter } from '../limits/concurrency_limiter.ts';
import { ApiError } from './router.ts';

/** More than any photo or cover takes. */
const maxReadSize = 32 * 1024 * 1024;
/** For bodies longer than `maxBodySize`, which can only carry a file: one long string and a few other fields. */
const maxValues = 5000;
const tooMany = new ApiError(429, 'TOO_MANY_UPLOADS', 'Há muitos envios ao mesmo tempo. Aguarde um deles terminar.');
/** Limits uploads per user and in total, because they are held in memory. */
const uploads = new ConcurrencyLimiter(4, tooMany, 60);
/** Limits uploads per address, so that one sender with many accounts can't block others. */
const uploadsFromAddresses = new ConcurrencyLimiter(20, tooMany);

interface Sender {
  personId: string;
  address: string;
}

/**
 * Reads the rest of an unwanted body. If the response came during the upload, browsers would report a network error.
 * Gives up on bodies that are longer than anything the app sends.
 */
export async function readToEnd(request: IncomingMessage): Promise<void> {
  if (lengthOf(request) > maxReadSize) return;
  let size = 0;
  try {
    for await (const chunk of request.iterator({ destroyOnReturn: false })) {
      size += chunk.length;
      if (size > maxReadSize) return;
    }
  } catch {
    // The client has disconnected, so it needs no response.
  }
}

/** Reads a request's JSON body. */
export async function bodyOf(
  request: IncomingMessage,
  largest: number,
  sender?: Sender,
): Promise<Record<string, unknown>> {
  if (request.headers['transfer-encoding'] !== undefined) {
    throw new ApiError(411, 'LENGTH_REQUIRED', 'Não foi possível saber o tamanho dos dados enviados.');
  }
  const length = lengthOf(request);
  if (length === 0) return {};
  if (length > largest) throw new ApiError(413, 'BODY_TOO_LARGE', 'O arquivo enviado é grande demais.');
  const body = await (sender && length > maxBodySize ? readFile(request, sender) : read(request));
  try {
    const value =
      length <= maxBodySize || hasFewValues(body) ? JSON.parse(body.toString(), withoutDisguise) : undefined;
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value;
  } catch {
    // Handled below, like JSON that isn't an object.
  }
  throw new ApiError(400, 'INVALID_BODY', 'Não foi possível ler os dados enviados.');
}

function lengthOf({ headers }: IncomingMessage): number {
  return Number(headers['content-length'] ?? 0);
}

function readFile(request: IncomingMessage, { personId, address }: Sender): Promise<Buffer> {
  return uploadsFromAddresses.run(address, () => uploads.run(personId, () => read(request)));
}

async function read(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request.iterator({ destroyOnReturn: false })) chunks.push(chunk);
  return Buffer.concat(chunks);
}

/** Parsing millions of values would block all other requests. */
function hasFewValues(body: Buffer): boolean {
  let values = 0;
  for (const sign of [',', '[', '{']) {
    for (let at = body.indexOf(sign); at !== -1; at = body.indexOf(sign, at + 1)) {
      values += 1;
      if (values > maxValues) return false;
    }
  }
  return true;
}

/** Drops `toString` and `valueOf`, because converting an object that overrides them to a string would throw. */
function withoutDisguise(key: string, value: unknown): unknown {
  return key === 'toString' || key === 'valueOf' ? undefined : value;
}
