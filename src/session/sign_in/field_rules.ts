import { passwordLength } from '../../../contract/text_lengths.ts';
import type { AuthField, AuthValues } from './step_texts.ts';

export const maxPhoneLength = 14;
/** Includes the country code with its "+". */
const maxFullPhoneLength = 16;
/** The hint below the field for a new password. Source text. */
export const passwordHint = 'Pelo menos 8 caracteres.';
export const codeLength = 6;

/** Returns the source text of a field's error, or `undefined` if the field is valid. */
export function fieldError(field: AuthField, values: AuthValues, fullPhone: string): string | undefined {
  switch (field) {
    case 'email':
      return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(values.email.trim()) ? undefined : 'Informe um e-mail válido.';
    case 'password':
      return values.password.length >= passwordLength.min ? undefined : 'A senha precisa ter pelo menos 8 caracteres.';
    case 'phone':
      // With the chosen country's code in front, it would be another user's number.
      if (values.phone.startsWith('+')) return 'Este número é de um país que não está na lista.';
      return values.phone.length >= 6 && fullPhone.length <= maxFullPhoneLength
        ? undefined
        : 'Informe um número válido, incluindo o DDD.';
    case 'code':
      return values.code.length === codeLength ? undefined : 'Informe os 6 dígitos do código.';
  }
}
