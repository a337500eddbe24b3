import { createHash } from 'node:crypto';
import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { readTables } from './translation_tables.ts';

const offlineSources = ['Não foi possível conectar ao Orvik.', 'Tentar novamente'];

/**
 * Adds two things to index.html that are needed before any script has loaded: in every language, the text for when
 * scripts fail to load, and the version of the translation tables, which it requests early.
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
