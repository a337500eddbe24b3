import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export interface LanguageTable {
  language: string;
  table: Record<string, unknown>;
}

/** Reads the translation tables of the app, or of the back-end. */
export function readTables(root: string, path = 'public/assets/orvik/i18n'): LanguageTable[] {
  const folder = join(root, path);
  return readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => ({
      language: name.replace('.json', ''),
      table: JSON.parse(readFileSync(join(folder, name), 'utf8')),
    }));
}

/** Returns the placeholders of a text, sorted, because a translation may reorder them but must not omit one. */
export function placeholders(text: string): string {
  return [...text.matchAll(/\{\d+\}/g)]
    .map(([placeholder]) => placeholder)
    .sort()
    .join(' ');
}
