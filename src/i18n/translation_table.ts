import { withTimeLimit } from '../device/time_limit.ts';
import type { LanguageCode } from './languages.ts';

/** Portuguese source text → translation. */
export type TranslationTable = ReadonlyMap<string, string>;

class UnreadableTable extends Error {}

/** Strict: a table with one entry that is no text is refused as a whole. */
export function readTranslationTable(json: unknown): TranslationTable {
  if (typeof json !== 'object' || json === null || Array.isArray(json)) throw new UnreadableTable('Not a table');
  const entries = Object.entries(json);
  if (entries.some(([, translation]) => typeof translation !== 'string')) throw new UnreadableTable('Not a text');
  return new Map(entries);
}

const pausesBeforeRetry = [500, 2000];
const attemptLimit = 15_000;

/** The packed table of a language, or an empty one when the file can't be used. Fails when the connection does. */
export async function loadTranslationTable(code: LanguageCode): Promise<TranslationTable> {
  const address = `${import.meta.env.BASE_URL}assets/orvik/i18n/${code}.json`;
  for (let attempt = 0; ; attempt++) {
    try {
      return readTranslationTable(await withTimeLimit(fetchJson(address), attemptLimit));
    } catch (error) {
      // A file that is missing or unreadable won't get better; a connection that broke may.
      if (error instanceof SyntaxError || error instanceof UnreadableTable) return new Map();
      const pause = pausesBeforeRetry[attempt];
      if (pause === undefined) throw error;
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
}

async function fetchJson(address: string): Promise<unknown> {
  // The address stays the same from version to version, so a cached table is asked about before it is used.
  const answer = await fetch(address, { cache: 'no-cache' });
  if (answer.status >= 400 && answer.status < 500) throw new UnreadableTable(`${address}: ${answer.status}`);
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
  return answer.json();
}
