import { useEffect } from 'react';
import { lookUp } from '../data/look_up.ts';
import type { LanguageCode } from '../i18n/languages.ts';
import { OrvikLocale } from '../i18n/locale.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { useSelect } from '../toolkit/use_select.ts';

type Names = Readonly<Record<string, string>>;

/** Written by tools/make_country_names.ts. */
const files = import.meta.glob<Names>('./country_names/*.json', { import: 'default' });

/** The same object each time: a new one would be a change for everybody who waits. */
const none: Names = {};

class CountryNames extends Notifier {
  private readonly tables = new Map<LanguageCode, Names>();

  /** By ISO 3166-1 code, in the current language; empty until they have arrived. */
  get names(): Names {
    return this.tables.get(OrvikLocale.instance.code) ?? none;
  }

  async load(): Promise<void> {
    const { code } = OrvikLocale.instance;
    if (this.tables.has(code)) return;
    // Out of reach, codes stand in their place; whoever shows countries next asks again.
    const names = await files[`./country_names/${code}.json`]!().catch(() => undefined);
    if (!names) return;
    this.tables.set(code, names);
    this.notify();
  }
}

const countries = new CountryNames();

/** Fetches the names of the current language, so that they are there when a page with countries opens. Never fails. */
export function prepareCountryNames(): Promise<void> {
  return countries.load();
}

/** The country's name in the current language. What is no country's code, written as in "BR", comes back unchanged. */
export function profileCardCountryName(code: string): string {
  const { names } = countries;
  return lookUp(names, code) ?? code;
}

/** The same for components, which are drawn again when names or another language arrive. */
export function useCountryName(): (code: string) => string {
  const language = useSelect(OrvikLocale.instance, ({ code }) => code);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every language has names of its own
  useEffect(() => void countries.load(), [language]);
  useSelect(countries, ({ names }) => names);
  return profileCardCountryName;
}
