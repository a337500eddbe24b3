import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import PhoneAndroid from '@mui/icons-material/PhoneAndroidRounded';
import { Tooltip } from '@mui/material';
import { type FormEvent, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { PublicDemo } from '../../data/public_demo.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice, OrvikBrand, OutcomeNotice } from '../../widgets/cards_and_notices.tsx';
import { useCompactLayout } from '../../widgets/page_parts.tsx';
import { AuthFields } from './auth_fields.tsx';
import type { SignInFlow } from './sign_in_flow.ts';
import styles from './sign_in_form.module.css';
import { type AuthField, isCodeStep, stepFields, stepTexts } from './step_texts.ts';

interface SignInFormProps {
  flow: SignInFlow;
  /** What the session is needed for. */
  reason?: string;
  onBackToPersonas: () => void;
}

export function SignInForm({ flow, reason, onBackToPersonas }: SignInFormProps) {
  const tr = useTr();
  const session = useSession();
  const compact = useCompactLayout();
  const form = useRef<HTMLFormElement>(null);
  const options = useSelect(session, (session) => session.authOptions);
  const demo = useSelect(session, (session) => session.api.demoOptions);
  const step = useSelect(flow, (flow) => flow.step);
  const busy = useSelect(flow, (flow) => flow.busy);
  const destination = useSelect(flow, (flow) => flow.challenge?.maskedDestination ?? '');
  useStepFocus(flow, form);

  const texts = stepTexts(step, options);
  const fields = stepFields(step, options);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Browsers may not fire a change event for fields that a password manager filled in, so the fields are read here.
    for (const field of fields) flow.type(field, inputOf(form.current, field)?.value ?? '');
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    const wrong = flow.submit();
    if (wrong) inputOf(form.current, wrong)?.focus();
  };

  return (
    <form ref={form} className={styles.form} onSubmit={submit} noValidate aria-busy={busy}>
      {demo.enabled && (
        <DemoHeader
          demo={demo}
          busy={busy}
          onBack={() => {
            flow.move('login');
            onBackToPersonas();
          }}
        />
      )}
      <div className={styles.brand}>
        {step !== 'login' && (
          <Tooltip title={tr('Voltar')}>
            <span>
              <IconButton edge="start" aria-label={tr('Voltar')} disabled={busy} onClick={() => flow.move('login')}>
                <ArrowBack />
              </IconButton>
            </span>
          </Tooltip>
        )}
        <OrvikBrand size={compact ? 30 : 38} wordMark />
      </div>
      <h1 className={styles.title} tabIndex={-1}>
        {tr(texts.title)}
      </h1>
      <p className={styles.subtitle}>{tr(texts.subtitle, [destination])}</p>
      <Message flow={flow} reason={reason} />
      {fields.length > 0 && <AuthFields flow={flow} fields={fields} smsProvider={options.smsProvider} />}
      {step === 'login' && options.passwordEnabled && options.passwordRecoveryEnabled && (
        <Button className={styles.forgot} disabled={busy} onClick={() => flow.move('forgot')}>
          {tr('Esqueci minha senha')}
        </Button>
      )}
      {fields.length > 0 && (
        <Button
          type="submit"
          variant="contained"
          fullWidth
          busy={busy}
          busyLabel={tr(texts.button)}
          className={styles.submit}
        >
          {tr(texts.button)}
        </Button>
      )}
      {isCodeStep(step) && <ResendButton flow={flow} />}
      {step === 'login' && <OtherWays flow={flow} demo={demo} busy={busy} />}
      <p className={styles.closing}>{tr('Pessoas reais. Conexões que ficam.')}</p>
    </form>
  );
}

function inputOf(form: HTMLFormElement | null, field: AuthField): HTMLInputElement | undefined {
  const element = form?.elements.namedItem(field);
  return element instanceof HTMLInputElement ? element : undefined;
}

/** Moves the focus to the code field of a new step, or else to its title. */
function useStepFocus(flow: SignInFlow, form: RefObject<HTMLFormElement | null>): void {
  const step = useSelect(flow, (flow) => flow.step);
  const busy = useSelect(flow, (flow) => flow.busy);
  const shown = useRef({ step, busy });
  useEffect(() => {
    const before = shown.current;
    shown.current = { step, busy };
    if (before.step !== step) {
      const title = form.current?.querySelector('h1');
      (inputOf(form.current, 'code') ?? title)?.focus();
      title?.scrollIntoView({ block: 'nearest' });
    } else if (before.busy && !busy && matchMedia('(pointer: fine)').matches) {
      // After an error, returns the focus to the last field. Not on phones, where the keyboard would cover the message.
      const inputs = form.current?.querySelectorAll('input') ?? [];
      inputs[inputs.length - 1]?.focus();
    }
  }, [step, busy, form]);
}

function DemoHeader({ demo, busy, onBack }: { demo: PublicDemo; busy: boolean; onBack: () => void }) {
  const tr = useTr();
  return (
    <div className={styles.demo}>
      <Button data-testid="demo-back-personas" startIcon={<ArrowBack />} disabled={busy} onClick={onBack}>
        {tr('Voltar às contas de demonstração')}
      </Button>
      <p>{tr('Demonstração pública: os saldos e presentes são simulados, sem valor monetário.')}</p>
      <DemoAccountOffer demo={demo} />
    </div>
  );
}

/** The diamonds and the lifetime of an own account in the demonstration, if the back-end sends them. */
export function DemoAccountOffer({ demo }: { demo: PublicDemo }) {
  const tr = useTr();
  if (demo.initialDiamonds === undefined || demo.accountHours < 1) return null;
  return (
    <p>
      {tr('Crie sua conta com {0} diamantes de demonstração para gastar. A conta será apagada após {1} horas.', [
        demo.initialDiamonds,
        demo.accountHours,
      ])}
    </p>
  );
}

/** The form's message, or else the session's, or else the reason for signing in. */
function Message({ flow, reason }: { flow: SignInFlow; reason?: string }) {
  const tr = useTr();
  const own = useSelect(flow, (flow) => flow.message);
  const confirmation = useSelect(flow, (flow) => flow.confirmation);
  const ofSession = useSelect(useSession(), (session) => session.message);
  const isBeginning = useSelect(flow, (flow) => flow.step === 'login');
  const text = own ?? ofSession;
  let notice: ReactNode;
  if (text) notice = <OutcomeNotice text={tr(text)} error={!confirmation} />;
  else if (reason && isBeginning) notice = <InfoNotice text={reason} />;
  return notice && <div className={styles.message}>{notice}</div>;
}

function ResendButton({ flow }: { flow: SignInFlow }) {
  const tr = useTr();
  const busy = useSelect(flow, (flow) => flow.busy);
  const seconds = useSelect(flow, (flow) => flow.retrySeconds);
  const expired = useSelect(flow, (flow) => flow.expired);
  let label = tr('Reenviar código');
  if (seconds > 0) label = tr('Reenviar em {0}s', [seconds]);
  else if (expired) label = tr('Recomeçar solicitação');
  return (
    <Button className={styles.resend} disabled={busy || seconds > 0} onClick={() => void flow.resend()}>
      {label}
    </Button>
  );
}

function OtherWays({ flow, demo, busy }: { flow: SignInFlow; demo: PublicDemo; busy: boolean }) {
  const tr = useTr();
  const session = useSession();
  const navigator = useNavigator();
  const options = useSelect(session, (session) => session.authOptions);
  const lookAround = () => {
    session.browseAsGuest();
    navigator.restart([{ name: '/' }]);
  };
  return (
    <>
      {!demo.enabled && options.smsProvider !== 'none' && (
        <Button
          variant="outlined"
          fullWidth
          className={styles.phone}
          startIcon={<PhoneAndroid />}
          disabled={busy}
          onClick={() => flow.move('phone')}
        >
          {tr('Continuar com celular')}
        </Button>
      )}
      {options.passwordEnabled && options.registrationEnabled && (
        <p className={styles.register}>
          {tr('Ainda não tem uma conta?')}
          <Button disabled={busy} onClick={() => flow.move('register')}>
            {tr('Criar conta')}
          </Button>
        </p>
      )}
      {!demo.enabled && options.guestEnabled && (
        <Button className={styles.guest} endIcon={<ArrowForward />} disabled={busy} onClick={lookAround}>
          {tr('Explorar sem entrar')}
        </Button>
      )}
    </>
  );
}
