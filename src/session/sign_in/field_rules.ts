import type { AuthField, AuthValues } from './step_texts.ts';

export const longestPhone = 14;
/** With the code of the country. */
const longestFullPhone = 16;
const shortestPassword = 8;
/** Below the field of a new password. Source text. */
export const passwordHint = 'Pelo menos 8 caracteres.';
export const codeLength = 6;

/** The source text of what is wrong with a field, or none. */
export function fieldError(field: AuthField, values: AuthValues, fullPhone: string): string | undefined {
  switch (field) {
    case 'email':
      return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(values.email.trim()) ? undefined : 'Informe um e-mail válido.';
    case 'password':
      return values.password.length >= shortestPassword ? undefined : 'A senha precisa ter pelo menos 8 caracteres.';
    case 'phone':
      // Behind the chosen country's code it would be the number of somebody else.
      if (values.phone.startsWith('+')) return 'Este número é de um país que não está na lista.';
      return values.phone.length >= 6 && fullPhone.length <= longestFullPhone
        ? undefined
        : 'Informe um número válido, incluindo o DDD.';
    case 'code':
      return values.code.length === codeLength ? undefined : 'Informe os 6 dígitos do código.';
  }
}
