import type { LanguageCode } from './languages.ts';

/**
 * The language in which the back-end should respond: the latest choice, even before its table is loaded. While it is
 * undefined, the browser sends the device's languages.
 */
export const readerLanguage: { code?: LanguageCode } = {};
