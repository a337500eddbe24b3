import type { LanguageCode } from './languages.ts';

/**
 * In which language the service is to write: the one that was chosen last, also while its table is still on its way. None
 * until the app knows it; the browser then names those of the device.
 */
export const readerLanguage: { code?: LanguageCode } = {};
