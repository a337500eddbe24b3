/*
 * Defines what each step of the sign-in form shows: its texts, its input fields and whether it
 * asks for a code. The functions hold no state and derive everything from the step and, for some
 * steps, from the options of the back-end. The texts are untranslated and may still contain the
 * placeholder "{0}", so the caller has to translate them first and then fill it in.
 */
import type { AuthOptions } from './auth_options.ts';

export type AuthStep = 'login' | 'register' | 'emailCode' | 'phone' | 'phoneCode' | 'forgot' | 'reset';
export type AuthField = 'email' | 'phone' | 'code' | 'password';
export type AuthValues = Readonly<Record<AuthField, string>>;

interface StepTexts {
  title: string;
  /** "{0}" is replaced with the address or number that the code was sent to. */
  subtitle: string;
  button: string;
}

/**
 * Returns the source texts of a step. Those of `login` and `register` depend on the options that the back-end offers.
 */
export function stepTexts(step: AuthStep, options: AuthOptions): StepTexts {
  // There is no default case, so that strict type checking reports a step that was added to
  // `AuthStep` but not here.
  switch (step) {
    case 'login':
      // Without any way to sign in, the title and subtitle change, but the button keeps its text.
      return options.hasLogin
        ? {
            title: 'Bom ter você\npor perto.',
            subtitle: 'Escolha sua forma de entrar no Orvik.',
            button: 'Entrar no Orvik',
          }
        : {
            title: 'Um universo\npara descobrir.',
            subtitle: 'Os acessos estão temporariamente indisponíveis.',
            button: 'Entrar no Orvik',
          };
    case 'register':
      return {
        title: 'Comece uma\nnova conexão.',
        subtitle: options.emailVerificationRequired
          ? 'Você receberá um código para confirmar seu e-mail.'
          : 'Crie sua conta. Depois, deixe seu perfil com a sua cara.',
        button: 'Continuar',
      };
    case 'emailCode':
      return {
        title: 'Seu e-mail.\nSua conexão.',
        subtitle: 'Digite o código enviado para {0}.',
        button: 'Confirmar e continuar',
      };
    case 'phone':
      return {
        title: 'Entre com\nseu celular.',
        subtitle: 'Enviaremos um código por SMS. Escolha seu país e informe seu número.',
        button: 'Receber código por SMS',
      };
    case 'phoneCode':
      return {
        title: 'Um código.\nE estamos juntos.',
        subtitle: 'Digite o código enviado para {0}.',
        button: 'Confirmar e continuar',
      };
    case 'forgot':
      return {
        title: 'Vamos recuperar\nseu acesso.',
        subtitle: 'Informe o e-mail da sua conta para receber um código de recuperação.',
        button: 'Enviar código',
      };
    case 'reset':
      return {
        title: 'Uma nova senha.\nUm novo começo.',
        subtitle: 'Use o código do e-mail e escolha uma senha segura.',
        button: 'Atualizar senha',
      };
  }
}

/** Returns the fields of a step, from top to bottom. */
export function stepFields(step: AuthStep, options: AuthOptions): readonly AuthField[] {
  switch (step) {
    case 'login':
      // Without passwords the list is empty, which is a valid result: the step then has no inputs.
      return options.passwordEnabled ? ['email', 'password'] : [];
    case 'register':
      return ['email', 'password'];
    case 'forgot':
      return ['email'];
    case 'phone':
      return ['phone'];
    case 'emailCode':
    case 'phoneCode':
      return ['code'];
    case 'reset':
      // The code and the new password are entered together, so a reset has no separate code step.
      return ['code', 'password'];
  }
}

/**
 * True for the steps whose fields include `code`. `phone` and `forgot` only request one, so they
 * don't count.
 */
export function isCodeStep(step: AuthStep): boolean {
  return step === 'emailCode' || step === 'phoneCode' || step === 'reset';
}
