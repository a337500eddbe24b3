/*
 * Tests how the app picks, loads, stores and displays a language, and how numbers, days and dates
 * follow it. Tests of loading and storing build their own `OrvikLocale` with replaced sources, so
 * that they decide when a table or font arrives or fails. Tests of `tr`, `useTr` and the format
 * functions set the language on the shared instance, which is put back to Portuguese after each
 * test. Text direction and fonts are measured in the real page, so a browser must run them.
 */
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { memoryStore } from '../testing/memory_store.ts';
import { dateAndTime, dayCount, inCapitals, localizedInteger, shortDate } from './format.ts';
import { type LanguageCode, resolveOrvikLanguage } from './languages.ts';
import { type LocaleSources, OrvikLocale, tr, useTr } from './locale.ts';
import { loadTranslationTable, readTranslationTable } from './translation_table.ts';

/**
 * By default the device speaks Portuguese, so a new locale needs no table until a test picks
 * another language. Pass only the sources that matter to the test.
 */
function makeLocale(sources: Partial<LocaleSources> = {}): OrvikLocale {
  return new OrvikLocale({
    store: memoryStore(),
    deviceLanguages: () => ['pt-PT'],
    // The code is part of the translation, so a result such as "de: Ana" also shows which table it
    // came from.
    loadTable: async (code) => new Map([['Olá, {0}', `${code}: {0}`]]),
    loadFont: async () => {},
    hasFont: () => false,
    // Together with `hasFont`, this delays the font, but only for a language that the device
    // speaks. With the default "pt-PT", picking "hi" requests its font immediately.
    deviceHasLetters: () => true,
    ...sources,
  });
}

/** The characters of a line in the order in which they are displayed, from left to right. */
function asSeen(text: string, direction: 'ltr' | 'rtl'): string {
  const line = document.body.appendChild(document.createElement('p'));
  line.dir = direction;
  // A wrapped line would start again at the left edge and mix up the sorting by position, and
  // collapsed spaces would have no width.
  line.style.cssText = 'width: max-content; white-space: pre';
  line.textContent = text;
  const place = document.createRange();
  // Splits by code point, while the offsets of a range count UTF-16 units. The two agree as long
  // as the text has no characters beyond U+FFFF, such as emoji.
  const letters = [...text].map((letter, index) => {
    place.setStart(line.firstChild!, index);
    place.setEnd(line.firstChild!, index + 1);
    // `toJSON` is needed because the coordinates of a `DOMRect` are getters of its prototype,
    // which a spread would miss.
    return { letter, ...place.getBoundingClientRect().toJSON() };
  });
  line.remove();
  // Isolates and other invisible marks have no width and drop out. Sorting by the left edge then
  // turns the stored order into the displayed one.
  const seen = letters.filter(({ width }) => width > 0).sort((a, b) => a.x - b.x);
  return seen.map(({ letter }) => letter).join('');
}

/**
 * Must equal the key in locale.ts, which isn't exported.
 */
const overrideKey = 'orvik.language.override.v1';

afterEach(async () => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // The shared instance would otherwise carry its language into the next test. Portuguese has no
  // table, so this doesn't wait for the network.
  await OrvikLocale.instance.setPreference('pt-BR');
});

test.each([
  [['pt-PT'], 'pt-BR'],
  [['sv-SE', 'de-DE'], 'de'],
  [['zh_Hant_TW'], 'zh'],
  [['EN_us'], 'en'],
  [['sv'], 'en'],
  [[], 'en'],
])('a device that speaks %o gets %s', (tags, code) => {
  expect(resolveOrvikLanguage(tags)).toBe(code);
});

describe('a text', () => {
  test('has its placeholders filled in one pass, after the translation', async () => {
    expect(tr('{1} e {0}', ['x'])).toBe('{1} e x');
    // The "{1}" that comes from the first argument isn't filled again, null becomes an empty text,
    // and an index beyond the arguments leaves its placeholder as it is.
    expect(tr('{0}{1} {99999999999999999999}', ['{1}', null])).toBe('{1} {99999999999999999999}');
    const locale = makeLocale();
    await locale.setPreference('en');
    // "$&" has a special meaning in a replacement string, but not in the result of a replacement
    // function.
    expect(locale.translate('Olá, {0}', ['$& Ana'])).toBe('en: $& Ana');
    expect(locale.translate(' Olá, {0}\n', ['Ana'])).toBe(' en: Ana\n');
    // A table that was a plain object would find the inherited `constructor` here.
    expect(locale.translate('constructor')).toBe('constructor');
  });

  test('has an entry for each context, which is never shown', async () => {
    const locale = makeLocale({ loadTable: async () => new Map([['Seguindo|number', 'Подписки']]) });
    expect(locale.translate('Seguindo|number')).toBe('Seguindo');
    await locale.setPreference('ru');
    // The table has an entry for "number" but none for "button", which falls back to the source
    // text without its context.
    expect(['Seguindo|number', 'Seguindo|button'].map((text) => locale.translate(text))).toEqual([
      'Подписки',
      'Seguindo',
    ]);
    await locale.setPreference('pt-BR');
    expect(locale.retranslate('Подписки')).toBe('Seguindo');
    // Written by a person, for example the reason of a refusal.
    expect(locale.retranslate('Envie o extrato em csv|pdf')).toBe('Envie o extrato em csv|pdf');
  });

  test.each([
    ['{0}', '-5'],
    ['{0}', '+55 11 98765-4321'],
    ['{0}', 'US$ 10'],
    ['{0}', '@ana.b!'],
    ['{0}/{1}', '1/3'],
  ])('in Arabic shows %s as %s', async (text, filled) => {
    const locale = makeLocale({ loadTable: async () => new Map([[text, `رصيد ${text} هنا`]]) });
    await locale.setPreference('ar');
    // "1/3" fills two placeholders with plain digits, which aren't isolated and so stay in order
    // around the slash. The other values have a sign, letter or symbol and are isolated; without
    // that, "-5" could appear as "5-".
    const args = text === '{0}' ? [filled] : filled.split('/');
    expect(asSeen(locale.translate(text, args), 'rtl')).toContain(filled);
  });

  test.each<[LanguageCode, string]>([
    ['de', 'أحمد'],
    ['de', 'Ana\u202e'],
    ['ar', 'Ana\u202e'],
  ])('in %s shows the amount behind the name %o as it is', async (code, name) => {
    const locale = makeLocale({ loadTable: async () => new Map() });
    await locale.setPreference(code);
    // The amount ends the line in German and begins it, seen from the left, in Arabic. Without
    // isolation, the Arabic name would turn the German line's amount into "3 × 120".
    expect(asSeen(locale.translate('{0} · {1}', [name, '120 × 3']), locale.direction)).toMatch(/120 × 3$|^120 × 3/);
  });

  test("stays in Portuguese when the translation table contains a value that isn't text", () => {
    expect(() => readTranslationTable({ Sim: 'Yes', Um: 1 })).toThrow();
  });
});

describe('the language', () => {
  test("is the device's, unless the user picked one that the app still supports", async () => {
    for (const [stored, code] of [
      ['ja', 'ja'],
      ['xx', 'de'],
    ]) {
      const locale = makeLocale({ store: memoryStore({ [overrideKey]: stored! }), deviceLanguages: () => ['de'] });
      await locale.initialize();
      expect(locale.code).toBe(code);
    }
  });

  test('changes when its table is loaded, and only to the latest choice', async () => {
    const slow = Promise.withResolvers<Map<string, string>>();
    const store = memoryStore();
    const locale = makeLocale({
      store,
      loadTable: (code: LanguageCode) => (code === 'fr' ? slow.promise : Promise.resolve(new Map())),
    });
    const french = locale.setPreference('fr');
    expect(locale.code).toBe('pt-BR');
    await locale.setPreference('es');
    // The French table arrives after Spanish is displayed. Its `select` is no longer current and
    // must drop it, which is why the test waits for `french` before it checks the code.
    slow.resolve(new Map());
    await french;
    expect(locale.code).toBe('es');
    expect(store.entries[overrideKey]).toBe('es');
    await locale.setPreference(undefined);
    expect(store.entries).toEqual({});
  });

  test("changes also when its table or font can't be used, and the font is loaded again later", async () => {
    const loadFont = vi.fn(() => Promise.reject(new Error('offline')));
    const locale = makeLocale({ loadFont, loadTable: async () => new Map() });
    await locale.setPreference('hi');
    // Picking the same language again is enough for a second request, because a failed load is
    // removed from `fonts`. The empty table still counts as loaded, so the code changes and the
    // texts stay in Portuguese.
    await locale.setPreference('hi');
    expect(locale.code).toBe('hi');
    expect(locale.translate('Sim')).toBe('Sim');
    expect(loadFont).toHaveBeenCalledTimes(2);
  });
});

test('changes in all tabs when the user picks one, and the latest choice wins', async () => {
  const locale = makeLocale();
  await locale.initialize();
  await makeLocale().setPreference('de');
  localStorage.setItem('orvik.language.picked', 'fr');
  // A browser doesn't send this event to the window that wrote the value, so the test sends it.
  // Its "de" is outdated on purpose: the locale must read "fr" from `localStorage`.
  dispatchEvent(new StorageEvent('storage', { key: 'orvik.language.picked', newValue: 'de' }));
  await expect.poll(() => locale.code).toBe('fr');
});

describe('on a slow connection', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    return () => vi.useRealTimers();
  });

  test("a language doesn't wait for its font, which is loaded only once", async () => {
    // Never settles, like a stalled connection. Each switch to Hindi gives up waiting after 3000
    // ms, and the second one finds the pending load in `fonts` instead of starting another.
    const loadFont = vi.fn(() => new Promise<void>(() => {}));
    const locale = makeLocale({ loadFont });
    for (const code of ['hi', 'en', 'hi'] as const) {
      void locale.setPreference(code);
      await vi.advanceTimersByTimeAsync(3000);
      expect(locale.code).toBe(code);
    }
    expect(loadFont).toHaveBeenCalledOnce();
  });

  test('a device with its own letters for the language uses them first', async () => {
    const loadFont = vi.fn(async () => {});
    const locale = makeLocale({ loadFont, deviceLanguages: () => ['ja-JP'] });
    await locale.initialize();
    expect([locale.code, loadFont.mock.calls.length]).toEqual(['ja', 0]);
    await vi.advanceTimersByTimeAsync(2000);
    expect(loadFont).toHaveBeenCalledOnce();
    // Each locale has its own `fonts`, so the calls add up: one after the delay, one at once for a
    // cached font, and one at once for a device without letters. The last locale leaves Japanese
    // before its 2000 ms are over and adds none.
    await makeLocale({ loadFont, hasFont: () => true, deviceLanguages: () => ['ja-JP'] }).initialize();
    expect(loadFont).toHaveBeenCalledTimes(2);
    await makeLocale({ loadFont, deviceHasLetters: () => false, deviceLanguages: () => ['ja-JP'] }).initialize();
    expect(loadFont).toHaveBeenCalledTimes(3);
    const left = makeLocale({ loadFont, deviceLanguages: () => ['ja-JP'] });
    await left.initialize();
    await left.setPreference('en');
    await vi.advanceTimersByTimeAsync(2000);
    expect(loadFont).toHaveBeenCalledTimes(3);
  });

  test('the old language stays until the table of the new one is loaded', async () => {
    // Undefined stands for a failed request. Spanish loads, English fails once and succeeds after
    // the 15 seconds, and French fails once and succeeds as soon as the network is back.
    const responses = ['Sí', undefined, 'Yes', undefined, 'Oui'];
    const loadTable = async () => {
      const yes = responses.shift();
      if (!yes) throw new Error('offline');
      return new Map([['Sim', yes]]);
    };
    const locale = makeLocale({ loadTable });
    await locale.setPreference('es');
    await locale.setPreference('en');
    expect([locale.translate('Sim'), locale.locale, locale.override]).toEqual(['Sí', 'es', 'en']);
    await vi.advanceTimersByTimeAsync(15_000);
    expect([locale.translate('Sim'), locale.locale]).toEqual(['Yes', 'en']);
    await locale.setPreference('fr');
    dispatchEvent(new Event('online'));
    // No time passes; this only lets the pending promises finish.
    await vi.advanceTimersByTimeAsync(0);
    expect(locale.locale).toBe('fr');
  });
});

test('a table is requested again after a temporary error, but not when it is missing', async () => {
  // The first call uses up 429 and 200, the second 404. A retry after 404 would find no status
  // left, and `Response` would then default to 200 and give a table with one entry.
  const statuses = [429, 200, 404];
  vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('{"Sim":"Ja"}', { status: statuses.shift()! }));
  expect((await loadTranslationTable('de')).get('Sim')).toBe('Ja');
  expect((await loadTranslationTable('de')).size).toBe(0);
});

let mounts = 0;

function Greeting() {
  const translate = useTr();
  const mount = useRef(0);
  // Assigned in the first render only, since 0 is falsy. A component that was mounted anew instead
  // of re-rendered would show 2.
  mount.current ||= ++mounts;
  return <p>{`${translate('Idioma')} ${mount.current}`}</p>;
}

test('a text that was translated earlier is translated again into the next language, also into Portuguese', async () => {
  const locale = makeLocale({ loadTable: async (code) => new Map([['Tente novamente.', `${code}!`]]) });
  let said = locale.translate('Tente novamente.');
  for (const [code, text] of [
    ['de', 'de!'],
    ['fr', 'fr!'],
    ['pt-BR', 'Tente novamente.'],
  ] as const) {
    await locale.setPreference(code);
    // "de!" leads back to its source text through `earlier`, and from there to "fr!". Each step
    // must start from the previous result, as a displayed error does.
    said = locale.retranslate(said);
    expect(said).toBe(text);
  }
});

test('a change of language re-renders components and keeps their state', async () => {
  const place = document.createElement('div');
  const root = createRoot(place);
  flushSync(() => root.render(<Greeting />));
  expect(place.textContent).toBe('Idioma 1');
  await OrvikLocale.instance.setPreference('en');
  await vi.waitFor(() => expect(place.textContent).toBe('Language 1'));
  root.unmount();
});

test('the font of a script is registered by name, and loads only the slices that are needed', async () => {
  await OrvikLocale.instance.setPreference('hi');
  const faces = () => [...document.fonts].filter((face) => face.family === 'NotoSansDevanagari');
  // Both slices are registered, but the browser fetches just the one that it needs for the
  // language's name.
  await expect.poll(() => faces().map((face) => face.status), { timeout: 10_000 }).toEqual(['loaded', 'unloaded']);
});

// Spanish groups even four digits, which `Intl` doesn't do by default, and Hindi groups by two
// after the first three. The long number exceeds the precision of a `number`, so its digits must
// survive as text. Decimals, a plus sign and Arabic digits stay as they are.
test.each<[LanguageCode, string, string]>([
  ['pt-BR', '1234567 -1000 999 0012', '1.234.567 -1.000 999 0.012'],
  ['es', '1234', '1.234'],
  ['hi', '1234567 123456 -999', '12,34,567 1,23,456 -999'],
  ['fr', '1234', '1\u202f234'],
  ['ru', '1234', '1\u00a0234'],
  ['en', '1234567890123456789012 12.5 +5 ١٢٣٤', '1,234,567,890,123,456,789,012 12.5 +5 ١٢٣٤'],
])('numbers in %s', async (code, numbers, expected) => {
  await OrvikLocale.instance.setPreference(code);
  expect(numbers.split(' ').map(localizedInteger).join(' ')).toBe(expected);
});

// Russian uses the form of 3 for 1234 too, because it ends in 4. Arabic has the word alone for one
// day.
test.each<[LanguageCode, string]>([
  ['pt-BR', '0 dias, 1 dia, 3 dias, 1.234 dias'],
  ['ru', '0 дней, 1 день, 3 дня, 1 234 дня'],
  ['ja', '0日, 1日, 3日, 1,234日'],
  ['ar', '0 يوم, يوم, 3 أيام, 1,234 يومًا'],
])('days in %s', async (code, expected) => {
  await OrvikLocale.instance.setPreference(code);
  const texts = [0, 1, 3, 1234].map(dayCount);
  expect(texts.join(', ').replaceAll('\u00a0', ' ')).toBe(expected);
});

test("upper case follows the rules of the app's language", async () => {
  await OrvikLocale.instance.setPreference('tr');
  // Turkish has a dotted capital İ; the general rules would give "EDILDI".
  expect(inCapitals('İptal edildi')).toBe('İPTAL EDİLDİ');
});

test.each<[LanguageCode, string, string]>([
  ['pt-BR', '05/01/2026', '05/01/2026 23:59'],
  ['en', '1/5/2026', '01/05/2026 23:59'],
  ['de', '5.1.2026', '05.01.2026 23:59'],
  ['es', '5/1/2026', '05/01/2026 23:59'],
  ['ar', '5\u200f/1\u200f/2026', '05\u200f/01\u200f/2026 23:59'],
  ['ja', '2026/1/5', '2026/01/05 23:59'],
])('dates in %s', async (code, short, withTime) => {
  await OrvikLocale.instance.setPreference(code);
  // Built from local parts, so the expected date and time don't depend on the machine's time zone.
  const moment = new Date(2026, 0, 5, 23, 59);
  expect([shortDate(moment), dateAndTime(moment)]).toEqual([short, withTime]);
  expect([shortDate(undefined), dateAndTime(undefined)]).toEqual(['', '—']);
});

test("dates follow a change of the device's time zone", async () => {
  await OrvikLocale.instance.setPreference('pt-BR');
  // Falls on 5 January in zones from UTC−2 eastwards, which the first expectation needs, and on 4
  // January at 23:00 in São Paulo.
  const moment = new Date('2026-01-05T02:00Z');
  expect(shortDate(moment)).toBe('05/01/2026');
  class BrazilianFormat extends Intl.DateTimeFormat {
    constructor(code: string, options: Intl.DateTimeFormatOptions) {
      super(code, { ...options, timeZone: 'America/Sao_Paulo' });
    }
  }
  vi.stubGlobal('Intl', { DateTimeFormat: BrazilianFormat });
  // 180 minutes behind UTC matches the zone of the stubbed formatter. A formatter kept from before
  // the change would still give 05/01.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(180);
  expect(shortDate(moment)).toBe('04/01/2026');
});
