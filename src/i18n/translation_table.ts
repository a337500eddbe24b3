import { withTimeout } from '../device/timeout.ts';
import { pause } from '../toolkit/pause.ts';
import type { LanguageCode } from './languages.ts';

/** Translations by their Portuguese source text. */
export type TranslationTable = ReadonlyMap<string, string>;

/**
 * Removes the context from a source text: "Seguindo|number" becomes "Seguindo". Contexts separate meanings that differ
 * only in other languages, and each has its own entry in the tables.
 */
export function withoutContext(text: string): string {
  return text.replace(/\|[a-z]+$/, '');
}

declare global {
  interface Window {
    /** Set by index.html: the version in the tables' addresses, and the requests that it has already sent. */
    orvikTables?: { version: string; early: Map<string, Promise<Response>> };
  }
}

class UnreadableTable extends Error {}

/** Throws if any entry isn't text. */
export function readTranslationTable(json: unknown): TranslationTable {
  if (typeof json !== 'object' || json === null || Array.isArray(json)) throw new UnreadableTable('Not a table');
  const entries = Object.entries(json);
  if (entries.some(([, translation]) => typeof translation !== 'string')) throw new UnreadableTable('Not a text');
  return new Map(entries);
}

/** Status codes that ask to retry later. */
const retryableStatuses = [408, 425, 429];
const retryDelays = [500, 2000];
const attemptTimeout = 15_000;

/**
 * Loads the translation table of a language. Resolves with an empty one if the file can't be used, and rejects when the
 * connection fails.
 */
export async function loadTranslationTable(code: LanguageCode): Promise<TranslationTable> {
  for (let attempt = 0; ; attempt++) {
    try {
      return readTranslationTable(await withTimeout(fetchTable(code), attemptTimeout));
    } catch (error) {
      // A retry doesn't help when the file is missing or malformed.
      if (error instanceof SyntaxError || error instanceof UnreadableTable) return new Map();
      const delay = retryDelays[attempt];
      if (delay === undefined) throw error;
      await pause(delay);
    }
  }
}

async function fetchTable(code: LanguageCode): Promise<unknown> {
  const { version, early } = window.orvikTables ?? {};
  const address = `${import.meta.env.BASE_URL}assets/orvik/i18n/${code}.json`;
  const asked = early?.get(code);
  early?.delete(code);
  const response = await (asked ?? (version ? fetch(`${address}?${version}`) : fetch(address, { cache: 'no-cache' })));
  const { ok, status } = response;
  if (status >= 400 && status < 500 && !retryableStatuses.includes(status))
    throw new UnreadableTable(`${address}: ${status}`);
  if (!ok) throw new Error(`${address}: ${status}`);
  return response.json();
}
