import { OrvikLocale, useTr } from './locale.ts';

/** Shows a text that was translated earlier, such as an error, in the current language. */
export function Retranslated({ text }: { text: string | undefined }): string | undefined {
  useTr();
  return text && OrvikLocale.instance.retranslate(text);
}
