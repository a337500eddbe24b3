/**
 * Opens the app in its languages on a phone of 360 pixels, and lists texts of the app that are cut, overflow their
 * button, overlap others or break within a word:
 *
 *   npx tsx tools/text_fit.ts         all languages, a few at a time
 *   npx tsx tools/text_fit.ts de ar   these
 *   PICTURES=/some/folder npx tsx …   saves a screenshot of every view
 *   DIST=/some/folder npx tsx …       uses an existing build
 */
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { languages, sourceLanguage } from '../src/i18n/languages.ts';
import { withoutContext } from '../src/i18n/translation_table.ts';
import { Backend } from './bench/backend.ts';
import { buildApp } from './bench/build_app.ts';
import { testBrowser } from './test_browser.ts';
import { guestWays, memberWays } from './text_fit/views.ts';
import { Walker } from './text_fit/walker.ts';
import { readTables } from './translation_tables.ts';

const atOnce = 4;
const { DIST, PICTURES } = process.env;

const tables = new Map(
  readTables(resolve(import.meta.dirname, '..')).map(({ language, table }) => [
    language,
    table as Record<string, string>,
  ]),
);
const sources = Object.keys(tables.get('en')!);
tables.set(sourceLanguage, Object.fromEntries(sources.map((text) => [text, withoutContext(text)])));

const app = DIST ?? (await buildApp());
const chosen = process.argv.slice(2);
const waiting = chosen.length > 0 ? chosen : languages.map(({ code }) => code);
await Promise.all(Array.from({ length: atOnce }, readOn));

async function readOn(): Promise<void> {
  for (let language = waiting.shift(); language; language = waiting.shift()) await readIn(language);
}

async function readIn(language: string): Promise<void> {
  const table = tables.get(language);
  if (!table) throw new Error(`No table of ${language}`);
  const pictures = PICTURES && join(PICTURES, language);
  if (pictures) mkdirSync(pictures, { recursive: true });
  const backend = await Backend.start(app, { audience: true });
  const browser = await chromium.launch(testBrowser);
  try {
    const context = await browser.newContext({
      baseURL: backend.address,
      viewport: { width: 360, height: 740 },
      hasTouch: true,
      isMobile: true,
      locale: language,
      permissions: ['camera', 'microphone'],
      reducedMotion: 'reduce',
    });
    const walker = await Walker.arrive(context, table, pictures);
    for (const way of guestWays) await walker.visit(way, backend);
    await walker.signIn('ana@orvik.test', 'orvik1234');
    for (const way of memberWays) await walker.visit(way, backend);
    report(language, walker);
  } finally {
    await browser.close();
    backend.stop();
  }
}

function report(language: string, { views, misfits, unreached }: Walker): void {
  console.log(`\n${language}: ${views} views, ${misfits.size} misfits`);
  for (const [misfit, places] of misfits) console.log(`  ${misfit}\n      ${places.join(', ')}`);
  for (const failure of unreached) console.log(`  not reached: ${failure}`);
  if (misfits.size + unreached.length > 0) process.exitCode = 1;
}
