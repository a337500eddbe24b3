import { useSyncExternalStore } from 'react';
import { type SecureStore, secureStore } from '../device/secure_store.ts';
import { withTimeout } from '../device/timeout.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import {
  isLanguageCode,
  type LanguageCode,
  resolveOrvikLanguage,
  type ScriptFont,
  scriptFontOf,
  sourceLanguage,
} from './languages.ts';
import { readerLanguage } from './reader_language.ts';
import { deviceHasLetters, hasScriptFont, loadScriptFont } from './script_fonts.ts';
import { loadTranslationTable, type TranslationTable, withoutContext } from './translation_table.ts';

const overrideKey = 'orvik.language.override.v1';

/**
 * A copy of the choice in `localStorage`. index.html reads it before any script is loaded, and other tabs change their
 * language with it.
 */
const pickedKey = 'orvik.language.picked';

function notifyOtherTabs(code: LanguageCode | undefined): void {
  try {
    if (code === undefined) localStorage.removeItem(pickedKey);
    else localStorage.setItem(pickedKey, code);
  } catch {
    // Storage is blocked. Other tabs change their language at their next start.
  }
}

/** Milliseconds between attempts to load a translation table. */
const tableRetryDelay = 15_000;

/** A new language waits this long for its font. After that, the text appears and the font follows. */
const maxFontWait = 3000;

/**
 * On the first visit, a device with its own letters for the language uses them for this many milliseconds, so that the
 * font doesn't compete with the first pictures. Later visits have the font in the browser's cache.
 */
const fontDelay = 2000;

/** The device's settings and the loaders; tests replace them. */
export interface LocaleSources {
  store: SecureStore;
  deviceLanguages(): readonly string[];
  /** Rejects only when the connection fails. Resolves with an empty table if the file can't be used. */
  loadTable(code: LanguageCode): Promise<TranslationTable>;
  loadFont(family: ScriptFont): Promise<void>;
  /** Whether an earlier visit has loaded the font. */
  hasFont(family: ScriptFont): boolean;
  /** Whether the device has its own letters for the script. */
  deviceHasLetters(family: ScriptFont): boolean;
}

const deviceSources: LocaleSources = {
  store: secureStore,
  deviceLanguages: () => navigator.languages,
  loadTable: loadTranslationTable,
  loadFont: loadScriptFont,
  hasFont: hasScriptFont,
  deviceHasLetters,
};

/** Waits for this many milliseconds, or until the network is back. */
function pauseOrOnline(time: number): Promise<void> {
  return new Promise((resolve) => {
    const goOn = () => {
      clearTimeout(timer);
      removeEventListener('online', goOn);
      resolve();
    };
    const timer = setTimeout(goOn, time);
    addEventListener('online', goOn);
  });
}

export type Translate = (text: string, args?: readonly unknown[]) => string;

/**
 * Characters that change the direction of the text after them. With one in a name, an amount would be displayed as
 * another one.
 */
const directionMarks = /[\u202a-\u202e]/g;

/**
 * Isolates the value of a placeholder when its direction may differ from the text's: names, prices, numbers with a
 * sign. Plain numbers in right-to-left texts aren't isolated, because that would separate the parts of "1/3".
 */
function isolated(filling: string, direction: 'ltr' | 'rtl'): string {
  const text = filling.replace(directionMarks, '');
  const fits = direction === 'rtl' ? /^[\d.,]*$/.test(text) : !/[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text);
  return fits ? text : `\u2068${text}\u2069`;
}

/** The current language: the user's choice, or else the device's language. */
export class OrvikLocale extends Notifier {
  private static shared: OrvikLocale | undefined;

  static get instance(): OrvikLocale {
    OrvikLocale.shared ??= new OrvikLocale();
    return OrvikLocale.shared;
  }

  /** The displayed language. It changes together with `table`, once that is loaded. */
  code: LanguageCode = sourceLanguage;
  private table: TranslationTable = new Map();
  /** Translations into earlier languages, with their source texts. */
  private readonly earlier = new Map<string, string>();

  /** The user's choice. Undefined follows the device. */
  override: LanguageCode | undefined;

  /** `tr` for the current language. A new function for each language, so that React notices the change. */
  translate: Translate = this.makeTranslate();

  private readonly selections = new StaleGuard();
  private readonly fonts = new Map<ScriptFont, Promise<void>>();
  private initialisation: Promise<void> | undefined;
  private readonly saves = new SerialQueue();

  constructor(private readonly sources: LocaleSources = deviceSources) {
    super();
  }

  /**
   * The value of the `lang` attribute. Without a table, the texts are in Portuguese, and screen readers must read them
   * so.
   */
  get locale(): LanguageCode {
    return this.table.size > 0 ? this.code : sourceLanguage;
  }

  get direction(): 'ltr' | 'rtl' {
    return this.code === 'ar' ? 'rtl' : 'ltr';
  }

  initialize(): Promise<void> {
    this.initialisation ??= this.start();
    return this.initialisation;
  }

  private async start(): Promise<void> {
    window.addEventListener('languagechange', () => void this.didChangeLocales());
    window.addEventListener('storage', ({ key }) => {
      if (key === pickedKey) void this.follow();
    });
    try {
      const stored = await this.sources.store.read(overrideKey);
      // A choice that the user made while the store was being read is newer.
      if (isLanguageCode(stored) && this.override === undefined) this.override = stored;
    } catch {
      // Follows the device's language instead.
    }
    await this.select();
  }

  /** Sets the user's choice. Undefined follows the device. */
  async setPreference(code: LanguageCode | undefined): Promise<void> {
    if (code !== undefined && !isLanguageCode(code)) return;
    this.override = code;
    // The picker shows the choice immediately, while its table is still loading.
    this.notify();
    notifyOtherTabs(code);
    await Promise.all([this.select(), this.save(code)]);
  }

  private save(code: LanguageCode | undefined): Promise<void> {
    return this.saves.run(async () => {
      if (this.override !== code) return;
      try {
        if (code === undefined) await this.sources.store.delete(overrideKey);
        else await this.sources.store.write(overrideKey, code);
      } catch {
        // The choice is lost when the app closes.
      }
    });
  }

  /** Called when the user has picked a language in another tab, which also stores the choice. */
  private async follow(): Promise<void> {
    // Reads the current value instead of the event's. When two tabs change at once, both end with the last one written.
    const picked = localStorage.getItem(pickedKey);
    this.override = isLanguageCode(picked) ? picked : undefined;
    this.notify();
    await this.select();
  }

  async didChangeLocales(): Promise<void> {
    if (this.override === undefined) await this.select();
  }

  lookup(text: string): string {
    if (this.code === sourceLanguage) return withoutContext(text);
    const translated = this.table.get(text);
    if (translated !== undefined) return translated;
    const trimmed = text.trim();
    const inner = this.table.get(trimmed);
    return inner === undefined ? withoutContext(text) : text.replace(trimmed, () => inner);
  }

  /** Translates a text again that was translated before a change of language, such as an error that is still shown. */
  retranslate(text: string): string {
    const source = this.earlier.get(text);
    // A text that isn't a translation may have been written by a user, and end like a context.
    if (source === undefined) return this.table.get(text) ?? text;
    return this.table.get(source) ?? withoutContext(source);
  }

  private async select(): Promise<void> {
    const isCurrent = this.selections.begin();
    const spoken = this.sources.deviceLanguages();
    const code = this.override ?? resolveOrvikLanguage(spoken);
    readerLanguage.code = code;
    const font = scriptFontOf(code);
    const speaksIt = spoken.some((tag) => resolveOrvikLanguage([tag]) === code);
    const isLater = font && speaksIt && !this.sources.hasFont(font) && this.sources.deviceHasLetters(font);
    if (isLater) setTimeout(() => isCurrent() && void this.prepareFont(font), fontDelay);
    const [table] = await Promise.all([this.readTable(code), font && !isLater && this.prepareFont(font)]);
    if (!isCurrent()) return;
    // The old language stays until the new table is loaded.
    if (table) this.show(code, table);
    else void this.fetchLater(code, isCurrent);
  }

  private show(code: LanguageCode, table: TranslationTable): void {
    for (const [source, text] of this.table) this.earlier.set(text, source);
    this.code = code;
    this.table = table;
    this.translate = this.makeTranslate();
    this.notify();
  }

  private async readTable(code: LanguageCode): Promise<TranslationTable | undefined> {
    return code === sourceLanguage ? new Map() : this.sources.loadTable(code).catch(() => undefined);
  }

  /** Retries until the table is loaded, so that the user doesn't have to restart the app. */
  private async fetchLater(code: LanguageCode, isCurrent: () => boolean): Promise<void> {
    let table: TranslationTable | undefined;
    while (!table) {
      await pauseOrOnline(tableRetryDelay);
      if (!isCurrent()) return;
      table = await this.readTable(code);
    }
    if (isCurrent()) this.show(code, table);
  }

  private async prepareFont(family: ScriptFont): Promise<void> {
    let load = this.fonts.get(family);
    if (!load) {
      // After an error, the device's own fonts are used, and the next change of language retries.
      load = this.sources.loadFont(family).catch(() => void this.fonts.delete(family));
      this.fonts.set(family, load);
    }
    await withTimeout(load, maxFontWait).catch(() => {});
  }

  private makeTranslate(): Translate {
    const { direction } = this;
    return (text, args = []) =>
      this.lookup(text).replace(/\{(\d+)\}/g, (placeholder, digits: string) => {
        const index = Number(digits);
        return index < args.length ? isolated(String(args[index] ?? ''), direction) : placeholder;
      });
  }
}

/** Translates a text into the current language, and replaces its placeholders "{0}", "{1}"… with `args`. */
export function tr(text: string, args?: readonly unknown[]): string {
  return OrvikLocale.instance.translate(text, args);
}

const subscribe = (listener: () => void) => OrvikLocale.instance.subscribe(listener);
const currentTranslate = () => OrvikLocale.instance.translate;

/** `tr` for components. Re-renders the caller when the language changes. */
export function useTr(): Translate {
  return useSyncExternalStore(subscribe, currentTranslate);
}

/** The fonts to use after Inter, for the script of the current language. */
export function orvikFontFallback(): string[] {
  const font = scriptFontOf(OrvikLocale.instance.code);
  return font ? [font] : [];
}
