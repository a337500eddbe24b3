/**
 * Lists the source texts of the app, with the place where each is used:
 *
 *   npx tsx tools/extract_texts.ts              all texts
 *   npx tsx tools/extract_texts.ts --json       the same as a table to translate
 *   npx tsx tools/extract_texts.ts --check      missing and unused entries of the translation tables
 *   npx tsx tools/extract_texts.ts --rest       texts in the code that are never translated
 *   npx tsx tools/extract_texts.ts --refusals   error messages of the back-end that no table contains
 *
 * With --check, the exit status is 1 if a table lacks a text. Error messages of the back-end use the same tables. Only
 * those that users can see are translated, because the app never sends most of the requests that cause the others. Those
 * with status 409 or 429 are always required.
 */
import { resolve } from 'node:path';
import { readModules } from './source_modules.ts';
import { conflictText, findSourceTexts, findUntranslated, type SourceText } from './source_texts.ts';
import { readTables } from './translation_tables.ts';

const root = resolve(import.meta.dirname, '..');
const modules = readModules(root);
const texts = findSourceTexts(modules);
const findRefusals = (shown?: typeof conflictText) => findSourceTexts(readModules(root, 'backend'), shown);

if (process.argv.includes('--check')) {
  const required = [...texts, ...findRefusals(conflictText)];
  const known = new Set([...required, ...findRefusals()].map(({ text }) => text));
  for (const { language, table } of readTables(root)) {
    const missing = required.filter(({ text }) => !Object.hasOwn(table, text));
    const unused = Object.keys(table).filter((text) => !known.has(text));
    console.log(`${language}: ${required.length - missing.length} of ${required.length} texts`);
    for (const { text, place } of missing) console.log(`  missing  ${JSON.stringify(text)}  ${place}`);
    for (const text of unused) console.log(`  unused   ${JSON.stringify(text)}`);
    if (missing.length > 0) process.exitCode = 1;
  }
} else if (process.argv.includes('--json')) {
  console.log(JSON.stringify(Object.fromEntries(texts.map(({ text }) => [text, ''])), null, 2));
} else {
  for (const { text, place } of listedTexts()) console.log(`${JSON.stringify(text)}  ${place}`);
}

function listedTexts(): SourceText[] {
  if (process.argv.includes('--rest')) return findUntranslated(modules);
  if (!process.argv.includes('--refusals')) return texts;
  const tables = readTables(root);
  return findRefusals().filter(({ text }) => !tables.some(({ table }) => Object.hasOwn(table, text)));
}
