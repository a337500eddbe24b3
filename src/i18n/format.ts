import { clockTime } from './clock_time.ts';
import { type LanguageCode, sourceLanguage } from './languages.ts';
import { OrvikLocale } from './locale.ts';

interface Separators {
  decimal: string;
  group: string;
}

const commaGroups: Separators = { decimal: '.', group: ',' };
const dotGroups: Separators = { decimal: ',', group: '.' };

/** Our own table, because `Intl.NumberFormat` doesn't group 1234 in some languages, and drops leading zeros. */
const separators: Record<LanguageCode, Separators> = {
  'pt-BR': dotGroups,
  en: commaGroups,
  es: dotGroups,
  fr: { decimal: ',', group: '\u202f' },
  it: dotGroups,
  de: dotGroups,
  hi: commaGroups,
  ar: commaGroups,
  zh: commaGroups,
  ja: commaGroups,
  ko: commaGroups,
  id: dotGroups,
  tr: dotGroups,
  ru: { decimal: ',', group: '\u00a0' },
  vi: dotGroups,
};

/** Groups the digits of a whole number of any length. Returns other texts unchanged. */
export function localizedInteger(text: string): string {
  const match = /^(-?)([0-9]+)$/.exec(text);
  if (!match) return text;
  const [, sign, digits] = match as unknown as [string, string, string];
  const { code } = OrvikLocale.instance;
  const groups: string[] = [];
  let end = digits.length;
  let size = 3;
  while (end > size) {
    groups.unshift(digits.slice(end - size, end));
    end -= size;
    if (code === 'hi') size = 2;
  }
  groups.unshift(digits.slice(0, end));
  return sign + groups.join(separators[code].group);
}

/** A number of days with its unit, such as "3 dias". Some languages have up to six forms of the unit. */
export function dayCount(days: number | string): string {
  const { locale } = OrvikLocale.instance;
  // The browser would write "0 dia".
  if (locale === sourceLanguage) return `${localizedInteger(`${days}`)} ${`${days}` === '1' ? 'dia' : 'dias'}`;
  const format = { style: 'unit', unit: 'day', unitDisplay: 'long', numberingSystem: 'latn' } as const;
  // The browser writes "3 日", but the app's Japanese texts have no spaces.
  return new Intl.NumberFormat(locale, format).format(Number(days)).replace(' 日', '日');
}

export function localizedDecimalSeparator(): string {
  return separators[OrvikLocale.instance.code].decimal;
}

/** Upper case by the rules of the app's language, not the device's: a Turkish "i" keeps its dot. */
export function inCapitals(text: string): string {
  return text.toLocaleUpperCase(OrvikLocale.instance.locale);
}

const dateFormats = new Map<string, Intl.DateTimeFormat>();

const dateForms = {
  short: { year: 'numeric', month: 'numeric', day: 'numeric' },
  medium: { weekday: 'short', month: 'short', day: 'numeric' },
  long: { weekday: 'long', year: 'numeric', month: 'long', day: 'numeric' },
  time: { hour: '2-digit', minute: '2-digit' },
  figures: { year: 'numeric', month: '2-digit', day: '2-digit' },
  dayOfYear: { month: '2-digit', day: '2-digit' },
} as const satisfies Record<string, Intl.DateTimeFormatOptions>;

function formatDate(moment: Date | undefined | null, form: keyof typeof dateForms): string {
  if (!moment || Number.isNaN(moment.getTime())) return '';
  const { code } = OrvikLocale.instance;
  // A format keeps the time zone in which it was created, but the device's can change.
  const key = `${form} ${code} ${moment.getTimezoneOffset()}`;
  let format = dateFormats.get(key);
  if (!format) {
    // Some languages default to other digits or another calendar. The app uses the same ones everywhere.
    format = new Intl.DateTimeFormat(code, { ...dateForms[form], numberingSystem: 'latn', calendar: 'gregory' });
    dateFormats.set(key, format);
  }
  return format.format(moment);
}

/** The local date in figures. Empty for undefined. */
export function shortDate(moment: Date | undefined | null): string {
  return formatDate(moment, 'short');
}

/** The local date without the year, such as "qui., 31 de dez.". Empty for undefined. */
export function mediumDate(moment: Date | undefined | null): string {
  return formatDate(moment, 'medium');
}

/** The local date with the names of weekday and month. Empty for undefined. */
export function longDate(moment: Date | undefined | null): string {
  return formatDate(moment, 'long');
}

/** Local date and time in figures, such as "05/03/2026 14:07", in the order of the language. A dash for undefined. */
export function dateAndTime(at: Date | number | undefined): string {
  if (at === undefined) return '—';
  const moment = new Date(at);
  return `${formatDate(moment, 'figures')} ${clockTime(moment)}`;
}

/** The same without the year, such as "05/03 · 14:07". Empty for undefined. */
export function dayAndTime(moment: Date | undefined): string {
  return moment ? `${formatDate(moment, 'dayOfYear')} · ${clockTime(moment)}` : '';
}

/** The local time in the format of the language. Empty for undefined. */
export function timeOfDay(moment: Date | undefined | null): string {
  return formatDate(moment, 'time');
}
