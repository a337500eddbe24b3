import { createHash } from 'node:crypto';
import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { readTables } from './translation_tables.ts';

const offlineSources = ['Não foi possível conectar ao Orvik.', 'Tentar novamente'];

/**
 * Gives index.html, in every language, what it says when no script comes, as no table of texts would come either; and the
 * version of the tables, which it asks for before any script is there.
 */
export function earlyTexts(): Plugin {
  return {
    name: 'early-texts',
    transformIndexHtml: {
      order: 'pre',
      handler(html) {
        const tables = readTables(resolve(import.meta.dirname, '..'));
        const translated = tables.map(({ language, table }) => [language, offlineSources.map((text) => table[text])]);
        const texts = JSON.stringify(Object.fromEntries([['pt', offlineSources], ...translated]));
        const version = createHash('sha256').update(JSON.stringify(tables)).digest('hex').slice(0, 8);
        return html.replace("'%OFFLINE%'", () => texts).replace('%TABLES%', version);
      },
    },
  };
}
