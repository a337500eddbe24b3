import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export interface LanguageTable {
  language: string;
  table: Record<string, unknown>;
}

/** Those of the app, or those in which the back-end looks up what it says. */
export function readTables(root: string, path = 'public/assets/orvik/i18n'): LanguageTable[] {
  const folder = join(root, path);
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
