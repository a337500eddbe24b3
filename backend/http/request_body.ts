import type { IncomingMessage } from 'node:http';
import { ConcurrencyLimiter } from '../limits/concurrency_limiter.ts';
import { ApiError } from './router.ts';

/** No photo or cover is as long as this. */
const mostRead = 32 * 1024 * 1024;
/** Above it, a body can only carry a file, as one long text beside a few fields. */
const longBody = 64 * 1024;
const mostValues = 5000;
const tooMany = new ApiError(429, 'TOO_MANY_UPLOADS', 'Há muitos envios ao mesmo tempo. Aguarde um deles terminar.');
/** All files that are on their way lie in memory: of one person, and of everybody. */
const uploads = new ConcurrencyLimiter(4, tooMany, 60);
/** Whoever has made many accounts leaves room for others. */
const uploadsFromAddresses = new ConcurrencyLimiter(20, tooMany);

interface Sender {
  personId: string;
  address: string;
}

/**
 * The rest of a body that nobody wants: an answer in mid-upload would reach the app as a broken line. What is longer than
 * anything that the app sends isn't worth waiting for.
 */
export async function readToEnd(request: IncomingMessage): Promise<void> {
  if (lengthOf(request) > mostRead) return;
  let size = 0;
  try {
    for await (const chunk of request.iterator({ destroyOnReturn: false })) {
      size += chunk.length;
      if (size > mostRead) return;
    }
  } catch {
    // Broken off: nobody waits for the answer either.
  }
}

/** The fields that a request sends. */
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
  const body = await (sender && length > longBody ? readFile(request, sender) : read(request));
  try {
    const value = length <= longBody || hasFewValues(body) ? JSON.parse(body.toString(), withoutDisguise) : undefined;
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value;
  } catch {
    // Refused below, like a body that is JSON but no object.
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

/** Reading a list of millions of zeros would keep everybody waiting. */
function hasFewValues(body: Buffer): boolean {
  let values = 0;
  for (const sign of [',', '[', '{']) {
    for (let at = body.indexOf(sign); at !== -1; at = body.indexOf(sign, at + 1)) {
      values += 1;
      if (values > mostValues) return false;
    }
  }
  return true;
}

/** An object that brings its own `toString` can't be made a text: reading such a field would fail. */
function withoutDisguise(key: string, value: unknown): unknown {
  return key === 'toString' || key === 'valueOf' ? undefined : value;
}
