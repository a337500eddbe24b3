import { useSyncExternalStore } from 'react';
import { type SecureStore, secureStore } from '../device/secure_store.ts';
import { withTimeout } from '../device/timeout.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import {
  isLanguageCode,
  type LanguageCode,
  languages,
  resolveOrvikLanguage,
  type ScriptFont,
  scriptFontOf,
  sourceLanguage,
} from './languages.ts';
import { readerLanguage } from './reader_language.ts';
import { deviceDraws, hasScriptFont, loadScriptFont } from './script_fonts.ts';
import { loadTranslationTable, type TranslationTable } from './translation_table.ts';

const overrideKey = 'orvik.language.override.v1';

/**
 * The choice once more, where index.html can read it at once and other tabs hear of it: what shows one person different
 * languages in two tabs looks broken.
 */
const pickedKey = 'orvik.language.picked';

function tellOtherTabs(code: LanguageCode | undefined): void {
  try {
    if (code === undefined) localStorage.removeItem(pickedKey);
    else localStorage.setItem(pickedKey, code);
  } catch {
    // Other tabs then change with their next start, and the next start asks for its table a little later.
  }
}

/** Between two attempts to get a table that the connection kept back. */
const tablePause = 15_000;

/** A font holds its language back no longer than this; it then comes in while the text is already shown. */
const longestFontWait = 3000;

/**
 * A device that speaks the language mostly has letters of its own for it. On a first visit they serve until the first
 * pictures are there; later ours come from the browser's cache.
 */
const fontDelay = 2000;

/** What the language state reads from outside. */
export interface LocaleSources {
  store: SecureStore;
  deviceLanguages(): readonly string[];
  /** Fails only when the connection did; a table that is of no use is an empty one. */
  loadTable(code: LanguageCode): Promise<TranslationTable>;
  loadFont(family: ScriptFont): Promise<void>;
  /** An earlier visit has loaded it. */
  hasFont(family: ScriptFont): boolean;
  /** The device has letters of its own for that script. */
  deviceDraws(family: ScriptFont): boolean;
}

const deviceSources: LocaleSources = {
  store: secureStore,
  deviceLanguages: () => navigator.languages,
  loadTable: loadTranslationTable,
  loadFont: loadScriptFont,
  hasFont: hasScriptFont,
  deviceDraws,
};

/** Whoever comes out of a tunnel waits no longer. */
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

/** A mark with which somebody turns all that follows: an amount would be read as another one. */
const turns = /[\u202a-\u202e]/g;

/**
 * What a text is filled with keeps its own order, and the text around it too, when the two run in different directions:
 * names, prices, numbers with a sign. In right-to-left texts bare numbers need nothing, and "1/3" would fall apart.
 */
function isolated(filling: string, direction: 'ltr' | 'rtl'): string {
  const text = filling.replace(turns, '');
  const fits = direction === 'rtl' ? /^[\d.,]*$/.test(text) : !/[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text);
  return fits ? text : `\u2068${text}\u2069`;
}

/** The current language: the device's, unless the person picked another one. */
export class OrvikLocale extends Notifier {
  private static shared: OrvikLocale | undefined;

  static get instance(): OrvikLocale {
    OrvikLocale.shared ??= new OrvikLocale();
    return OrvikLocale.shared;
  }

  static readonly supported: readonly LanguageCode[] = languages.map((language) => language.code);

  /** The language that is shown, with its table: both change together, once everything of the new one is there. */
  code: LanguageCode = sourceLanguage;
  private table: TranslationTable = new Map();
  /** What languages shown before have said, and its sources. */
  private readonly earlier = new Map<string, string>();

  /** The language that the person picked; none follows the device. */
  override: LanguageCode | undefined;

  /** `tr` for the current language. A new function for every language, so that whoever holds it sees the change. */
  translate: Translate = this.makeTranslate();

  private readonly selections = new StaleGuard();
  private readonly fonts = new Map<ScriptFont, Promise<void>>();
  private initialisation: Promise<void> | undefined;
  private saves: Promise<void> = Promise.resolve();

  constructor(private readonly sources: LocaleSources = deviceSources) {
    super();
  }

  /** The tag for the `lang` attribute: texts of a language without a table stay in Portuguese, and are read so. */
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
      // A choice made while the store was being read is newer than what the store holds.
      if (isLanguageCode(stored) && this.override === undefined) this.override = stored;
    } catch {
      // Without the stored choice the app follows the device.
    }
    await this.select();
  }

  /** Picks a language, or none to follow the device. */
  async setPreference(code: LanguageCode | undefined): Promise<void> {
    if (code !== undefined && !isLanguageCode(code)) return;
    this.override = code;
    // The choice is seen and kept at once, however long its table takes.
    this.notify();
    tellOtherTabs(code);
    await Promise.all([this.select(), this.save(code)]);
  }

  private save(code: LanguageCode | undefined): Promise<void> {
    this.saves = this.saves.then(async () => {
      if (this.override !== code) return;
      try {
        if (code === undefined) await this.sources.store.delete(overrideKey);
        else await this.sources.store.write(overrideKey, code);
      } catch {
        // The choice then holds for as long as the app runs.
      }
    });
    return this.saves;
  }

  /** The person has picked in another tab, which also stores the choice. */
  private async follow(): Promise<void> {
    // Where two tabs pick at once, both end with what was written last.
    const picked = localStorage.getItem(pickedKey);
    this.override = isLanguageCode(picked) ? picked : undefined;
    this.notify();
    await this.select();
  }

  async didChangeLocales(): Promise<void> {
    if (this.override === undefined) await this.select();
  }

  lookup(text: string): string {
    if (this.code === sourceLanguage) return text;
    const translated = this.table.get(text);
    if (translated !== undefined) return translated;
    const trimmed = text.trim();
    const inner = this.table.get(trimmed);
    return inner === undefined ? text : text.replace(trimmed, () => inner);
  }

  /** Errors and notices outlive a change of language: a text that was translated before it, in the language of now. */
  retell(text: string): string {
    const source = this.earlier.get(text) ?? text;
    return this.table.get(source) ?? source;
  }

  private async select(): Promise<void> {
    const current = this.selections.begin();
    const spoken = this.sources.deviceLanguages();
    const code = this.override ?? resolveOrvikLanguage(spoken);
    readerLanguage.code = code;
    const font = scriptFontOf(code);
    const speaksIt = spoken.some((tag) => resolveOrvikLanguage([tag]) === code);
    const isLater = font && speaksIt && !this.sources.hasFont(font) && this.sources.deviceDraws(font);
    if (isLater) setTimeout(() => current() && void this.prepareFont(font), fontDelay);
    const [table] = await Promise.all([this.readTable(code), font && !isLater && this.prepareFont(font)]);
    if (!current()) return;
    // What is shown stays until the connection brings the new texts.
    if (table) this.show(code, table);
    else void this.fetchLater(code, current);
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

  /** Nobody should have to start the app anew because the connection was gone for a moment. */
  private async fetchLater(code: LanguageCode, current: () => boolean): Promise<void> {
    let table: TranslationTable | undefined;
    while (!table) {
      await pauseOrOnline(tablePause);
      if (!current()) return;
      table = await this.readTable(code);
    }
    if (current()) this.show(code, table);
  }

  private async prepareFont(family: ScriptFont): Promise<void> {
    let load = this.fonts.get(family);
    if (!load) {
      // Without it the device's own fonts serve; the next selection of the language tries again.
      load = this.sources.loadFont(family).catch(() => void this.fonts.delete(family));
      this.fonts.set(family, load);
    }
    await withTimeout(load, longestFontWait).catch(() => {});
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

/** The text in the current language, its placeholders "{0}", "{1}"… filled with `args`. */
export function tr(text: string, args?: readonly unknown[]): string {
  return OrvikLocale.instance.translate(text, args);
}

const subscribe = (listener: () => void) => OrvikLocale.instance.addListener(listener);
const currentTranslate = () => OrvikLocale.instance.translate;

/** `tr` for components: the caller is drawn again, in place, when the language changes. */
export function useTr(): Translate {
  return useSyncExternalStore(subscribe, currentTranslate);
}

/** The family that follows Inter for the current language's script. */
export function orvikFontFallback(): string[] {
  const font = scriptFontOf(OrvikLocale.instance.code);
  return font ? [font] : [];
}
