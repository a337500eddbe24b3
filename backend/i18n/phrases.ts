import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** A text of the back-end. It is stored in Portuguese and translated when it is sent. */
export interface Phrase {
  phrase: string;
  /** The values for "{0}", "{1}"… */
  args?: (Text | number)[];
}

/** Strings are users' texts and names, which aren't translated. */
export type Text = string | Phrase;

export function phrase(text: string, ...args: (Text | number)[]): Phrase {
  return args.length > 0 ? { phrase: text, args } : { phrase: text };
}

type Table = ReadonlyMap<string, string>;

/** Phrases are written in this language, so it has no table. */
const sourceLanguage = 'pt';
const folder = import.meta.dirname;
const languages = readdirSync(folder).flatMap((name) => (name.endsWith('.json') ? [name.replace('.json', '')] : []));
const tables = new Map<string, Table>([[sourceLanguage, new Map()]]);

/** Returns the first supported language of an Accept-Language header. */
export function languageIn(header = ''): string {
  const wanted = header.split(',').map((tag) => tag.trim().toLowerCase().split(/[-;]/)[0]!);
  return wanted.find((language) => language === sourceLanguage || languages.includes(language)) ?? sourceLanguage;
}

/** Serialises a response or a socket message, with its phrases in the given language. */
export function jsonIn(language: string | undefined, response: unknown): string {
  return JSON.stringify(response, (_key, value) => (isPhrase(value) ? inLanguage(language, value) : value));
}

function inLanguage(language = sourceLanguage, text: Text | number): string {
  if (!isPhrase(text)) return `${text}`;
  const { phrase, args = [] } = text;
  const wording = tableOf(language).get(phrase) ?? phrase;
  return wording.replace(/\{(\d)\}/g, (_, index) => {
    const filling = args[index] ?? '';
    if (typeof filling !== 'string') return inLanguage(language, filling);
    // Isolates names, so that text of the other direction doesn't reorder them.
    return language === 'ar' || /[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(filling)
      ? `\u2068${filling}\u2069`
      : filling;
  });
}

function isPhrase(value: unknown): value is Phrase {
  return typeof (value as Phrase | null)?.phrase === 'string';
}

function tableOf(language: string): Table {
  const known = tables.get(language);
  if (known) return known;
  const table = new Map<string, string>(
    Object.entries(JSON.parse(readFileSync(join(folder, `${language}.json`), 'utf8'))),
  );
  tables.set(language, table);
  return table;
}
