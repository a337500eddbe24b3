import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Something that the service itself says. It is kept as it was written, in Portuguese, and put into a language when it is
 * sent to somebody.
 */
export interface Phrase {
  phrase: string;
  /** What stands for "{0}", "{1}"… */
  args?: (Text | number)[];
}

/** Plain text is what people wrote, and names: it reads the same for everybody. */
export type Text = string | Phrase;

export function phrase(text: string, ...args: (Text | number)[]): Phrase {
  return args.length > 0 ? { phrase: text, args } : { phrase: text };
}

type Table = ReadonlyMap<string, string>;

/** Needs no table. */
const sourceLanguage = 'pt';
const folder = import.meta.dirname;
const languages = readdirSync(folder).flatMap((name) => (name.endsWith('.json') ? [name.replace('.json', '')] : []));
const tables = new Map<string, Table>([[sourceLanguage, new Map()]]);

/** The first language of an "Accept-Language" that the service speaks. */
export function languageIn(header = ''): string {
  const wanted = header.split(',').map((tag) => tag.trim().toLowerCase().split(/[-;]/)[0]!);
  return wanted.find((language) => language === sourceLanguage || languages.includes(language)) ?? sourceLanguage;
}

/** An answer or a frame as JSON, with its phrases in the language of whoever it is for. */
export function jsonIn(language: string | undefined, answer: unknown): string {
  return JSON.stringify(answer, (_key, value) => (isPhrase(value) ? inLanguage(language, value) : value));
}

function inLanguage(language = sourceLanguage, text: Text | number): string {
  if (!isPhrase(text)) return `${text}`;
  const { phrase, args = [] } = text;
  const wording = tableOf(language).get(phrase) ?? phrase;
  return wording.replace(/\{(\d)\}/g, (_, index) => {
    const filling = args[index] ?? '';
    if (typeof filling !== 'string') return inLanguage(language, filling);
    // Where letters of both directions meet, names keep their own order.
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
