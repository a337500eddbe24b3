import { OrvikLocale, useTr } from './locale.ts';

/** Shows a text that was translated when it came up, such as an error, in the language of now. */
export function Retold({ text }: { text: string | undefined }): string | undefined {
  useTr();
  return text && OrvikLocale.instance.retell(text);
}
