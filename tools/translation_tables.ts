import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export interface LanguageTable {
  language: string;
  table: Record<string, unknown>;
}

export function readTables(root: string): LanguageTable[] {
  const folder = join(root, 'public/assets/orvik/i18n');
  return readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => ({
      language: name.replace('.json', ''),
      table: JSON.parse(readFileSync(join(folder, name), 'utf8')),
    }));
}

/** The placeholders of a text in a fixed order: a translation may turn them round, but not lose one. */
export function placeholders(text: string): string {
  return [...text.matchAll(/\{\d+\}/g)]
    .map(([placeholder]) => placeholder)
    .sort()
    .join(' ');
}
