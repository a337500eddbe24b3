import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { readTables } from './translation_tables.ts';

const sources = ['Não foi possível conectar ao Orvik.', 'Tentar novamente'];

/** Gives index.html, in every language, what it says when no script comes: no table of texts would come either. */
export function offlineTexts(): Plugin {
  const tables = readTables(resolve(import.meta.dirname, '..'));
  const translated = tables.map(({ language, table }) => [language, sources.map((text) => table[text])]);
  const texts = JSON.stringify(Object.fromEntries([['pt', sources], ...translated]));
  return {
    name: 'offline-texts',
    transformIndexHtml: { order: 'pre', handler: (html) => html.replace("'%OFFLINE%'", () => texts) },
  };
}
