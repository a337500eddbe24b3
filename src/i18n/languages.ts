/** The languages of the app, in the order of the picker. `font` is the font for scripts that Inter doesn't cover. */
export const languages = [
  { code: 'pt-BR', name: 'Português (Brasil)' },
  { code: 'en', name: 'English' },
  { code: 'es', name: 'Español' },
  { code: 'fr', name: 'Français' },
  { code: 'it', name: 'Italiano' },
  { code: 'de', name: 'Deutsch' },
  { code: 'hi', name: 'हिन्दी', font: 'NotoSansDevanagari' },
  { code: 'ar', name: 'العربية', font: 'NotoSansArabic' },
  { code: 'zh', name: '中文', font: 'NotoSansSC' },
  { code: 'ja', name: '日本語', font: 'NotoSansJP' },
  { code: 'ko', name: '한국어', font: 'NotoSansKR' },
  { code: 'id', name: 'Bahasa Indonesia' },
  { code: 'tr', name: 'Türkçe' },
  { code: 'ru', name: 'Русский' },
  { code: 'vi', name: 'Tiếng Việt' },
] as const satisfies ReadonlyArray<{ code: string; name: string; font?: string }>;

export type LanguageCode = (typeof languages)[number]['code'];
export type ScriptFont = Extract<(typeof languages)[number], { font: string }>['font'];

/** The language of the source texts, which needs no translation table. */
export const sourceLanguage: LanguageCode = 'pt-BR';

export function isLanguageCode(value: unknown): value is LanguageCode {
  return languages.some((language) => language.code === value);
}

export function scriptFontOf(code: LanguageCode): ScriptFont | undefined {
  const language = languages.find((candidate) => candidate.code === code);
  return language && 'font' in language ? language.font : undefined;
}

/** The first of the device's languages that the app supports, or English. `tags` are in order of preference. */
export function resolveOrvikLanguage(tags: readonly string[]): LanguageCode {
  for (const tag of tags) {
    const language = tag.replaceAll('_', '-').toLowerCase().split('-')[0];
    if (language === 'pt') return 'pt-BR';
    if (isLanguageCode(language)) return language;
  }
  return 'en';
}
