import { clockTime } from './clock_time.ts';
import type { LanguageCode } from './languages.ts';
import { OrvikLocale, tr } from './locale.ts';

interface Separators {
  decimal: string;
  group: string;
}

const commaGroups: Separators = { decimal: '.', group: ',' };
const dotGroups: Separators = { decimal: ',', group: '.' };

/** Our own table: `Intl.NumberFormat` leaves 1234 ungrouped in some languages and drops leading zeros. */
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

/** Groups the digits of a whole number of any length; any other text comes back unchanged. */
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

/** So many days, within a text. */
export function dayCount(days: number | string): string {
  return tr(`${days}` === '1' ? '{0} dia' : '{0} dias', [localizedInteger(`${days}`)]);
}

export function localizedDecimalSeparator(): string {
  return separators[OrvikLocale.instance.code].decimal;
}

/** In capitals as the app's language has them: a Turkish "i" keeps its dot, whatever the device speaks. */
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
  const key = `${form} ${code}`;
  let format = dateFormats.get(key);
  if (!format) {
    // The same digits and calendar as everywhere else in the app, whatever the language's own custom.
    format = new Intl.DateTimeFormat(code, { ...dateForms[form], numberingSystem: 'latn', calendar: 'gregory' });
    dateFormats.set(key, format);
  }
  return format.format(moment);
}

/** The day in local time, all in numbers; an empty text for none. */
export function shortDate(moment: Date | undefined | null): string {
  return formatDate(moment, 'short');
}

/** The day of this year in local time, with short names: "qui., 31 de dez."; an empty text for none. */
export function mediumDate(moment: Date | undefined | null): string {
  return formatDate(moment, 'medium');
}

/** The day in local time with weekday and month in words; an empty text for none. */
export function longDate(moment: Date | undefined | null): string {
  return formatDate(moment, 'long');
}

/** Day and time in local time, all in figures: "05/03/2026 14:07" where the day comes first; a dash for none. */
export function dateAndTime(at: Date | number | undefined): string {
  if (at === undefined) return '—';
  const moment = new Date(at);
  return `${formatDate(moment, 'figures')} ${clockTime(moment)}`;
}

/** The same without the year: "05/03 · 14:07"; an empty text for none. */
export function dayAndTime(moment: Date | undefined): string {
  return moment ? `${formatDate(moment, 'dayOfYear')} · ${clockTime(moment)}` : '';
}

/** Hour and minute in local time, as the language writes them; an empty text for none. */
export function timeOfDay(moment: Date | undefined | null): string {
  return formatDate(moment, 'time');
}
