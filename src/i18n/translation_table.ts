import { withTimeout } from '../device/timeout.ts';
import type { LanguageCode } from './languages.ts';

/** Portuguese source text → translation. */
export type TranslationTable = ReadonlyMap<string, string>;

declare global {
  interface Window {
    /** From index.html: what the tables' addresses end in, which changes with them, and what it has asked for by itself. */
    orvikTables?: { version: string; early: Map<string, Promise<Response>> };
  }
}

class UnreadableTable extends Error {}

/** Strict: a table with one entry that is no text is refused as a whole. */
export function readTranslationTable(json: unknown): TranslationTable {
  if (typeof json !== 'object' || json === null || Array.isArray(json)) throw new UnreadableTable('Not a table');
  const entries = Object.entries(json);
  if (entries.some(([, translation]) => typeof translation !== 'string')) throw new UnreadableTable('Not a text');
  return new Map(entries);
}

/** Refusals for the moment: too slow, too early, too many requests. */
const passing = [408, 425, 429];
const pausesBeforeRetry = [500, 2000];
const attemptLimit = 15_000;

/** The packed table of a language, or an empty one when the file can't be used. Fails when the connection does. */
export async function loadTranslationTable(code: LanguageCode): Promise<TranslationTable> {
  for (let attempt = 0; ; attempt++) {
    try {
      return readTranslationTable(await withTimeout(fetchTable(code), attemptLimit));
    } catch (error) {
      // A file that is missing or unreadable won't get better; a connection that broke may.
      if (error instanceof SyntaxError || error instanceof UnreadableTable) return new Map();
      const pause = pausesBeforeRetry[attempt];
      if (pause === undefined) throw error;
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
}

async function fetchTable(code: LanguageCode): Promise<unknown> {
  const { version, early } = window.orvikTables ?? {};
  const address = `${import.meta.env.BASE_URL}assets/orvik/i18n/${code}.json`;
  const asked = early?.get(code);
  early?.delete(code);
  const answer = await (asked ?? (version ? fetch(`${address}?${version}`) : fetch(address, { cache: 'no-cache' })));
  const { ok, status } = answer;
  if (status >= 400 && status < 500 && !passing.includes(status)) throw new UnreadableTable(`${address}: ${status}`);
  if (!ok) throw new Error(`${address}: ${status}`);
  return answer.json();
}
