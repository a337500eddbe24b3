import AlternateEmail from '@mui/icons-material/AlternateEmailRounded';
import LockOutlined from '@mui/icons-material/LockOutlined';
import PhoneOutlined from '@mui/icons-material/PhoneOutlined';
import Public from '@mui/icons-material/PublicRounded';
import ShieldOutlined from '@mui/icons-material/ShieldOutlined';
import VisibilityOff from '@mui/icons-material/VisibilityOffOutlined';
import Visibility from '@mui/icons-material/VisibilityOutlined';
import { InputAdornment, TextField, type TextFieldProps, Tooltip } from '@mui/material';
import { type InputHTMLAttributes, type ReactNode, useState } from 'react';
import { passwordLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { IconButton } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import styles from './auth_fields.module.css';
import { passwordHint } from './field_rules.ts';
import { countries } from './phone_numbers.ts';
import type { SignInFlow } from './sign_in_flow.ts';
import type { AuthField } from './step_texts.ts';

interface AuthFieldsProps {
  flow: SignInFlow;
  fields: readonly AuthField[];
  smsProvider: string;
}

export function AuthFields({ flow, fields, smsProvider }: AuthFieldsProps) {
  return (
    <div className={styles.fields}>
      {fields.includes('email') && <EmailField flow={flow} />}
      {fields.includes('phone') && <PhoneFields flow={flow} smsProvider={smsProvider} />}
      {fields.includes('code') && <CodeField flow={flow} />}
      {fields.includes('password') && <PasswordField flow={flow} />}
    </div>
  );
}

interface FlowFieldProps {
  flow: SignInFlow;
  field: AuthField;
  label: string;
  icon?: ReactNode;
  end?: ReactNode;
  helper?: string;
  input: InputHTMLAttributes<HTMLInputElement>;
  className?: string;
}

/** A field with its text and error. Disabled while a request is in flight. */
function FlowField({ flow, field, label, icon, end, helper, input, className }: FlowFieldProps) {
  const tr = useTr();
  const value = useSelect(flow, (flow) => flow.values[field]);
  const error = useSelect(flow, (flow) => flow.errors[field]);
  const busy = useSelect(flow, (flow) => flow.busy);
  const slotProps: TextFieldProps['slotProps'] = {
    inputLabel: { shrink: true },
    input: {
      startAdornment: icon && <InputAdornment position="start">{icon}</InputAdornment>,
      endAdornment: end && <InputAdornment position="end">{end}</InputAdornment>,
    },
    htmlInput: { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false, ...input },
  };
  return (
    <TextField
      name={field}
      label={label}
      value={value}
      onChange={(event) => flow.type(field, event.target.value)}
      error={error !== undefined}
      helperText={error === undefined ? helper : tr(error)}
      disabled={busy}
      slotProps={slotProps}
      className={className}
    />
  );
}

function EmailField({ flow }: { flow: SignInFlow }) {
  const tr = useTr();
  const forgot = useSelect(flow, (flow) => flow.step === 'forgot');
  return (
    <FlowField
      flow={flow}
      field="email"
      label={tr('E-mail')}
      icon={<AlternateEmail />}
      // Password managers store the address under "username" when it is next to a password.
      input={{
        type: 'email',
        autoComplete: forgot ? 'email' : 'username',
        enterKeyHint: forgot ? 'send' : 'next',
      }}
    />
  );
}

function PasswordField({ flow }: { flow: SignInFlow }) {
  const tr = useTr();
  const [hidden, setHidden] = useState(true);
  const step = useSelect(flow, (flow) => flow.step);
  const email = useSelect(flow, (flow) => flow.values.email);
  const toggle = hidden ? tr('Mostrar senha') : tr('Ocultar senha');
  return (
    <>
      {/* Tells password managers which account the new password is for. */}
      {step === 'reset' && <input type="email" autoComplete="username" value={email} readOnly hidden />}
      <FlowField
        // Password managers read a field's type only once, so the field for a new password must be a new element.
        key={step}
        flow={flow}
        field="password"
        label={step === 'reset' ? tr('Nova senha') : tr('Senha')}
        icon={<LockOutlined />}
        helper={step === 'login' ? undefined : tr(passwordHint)}
        input={{
          type: hidden ? 'password' : 'text',
          autoComplete: step === 'login' ? 'current-password' : 'new-password',
          maxLength: passwordLength.max,
          enterKeyHint: 'go',
        }}
        end={
          <Tooltip title={toggle}>
            <IconButton edge="end" aria-label={toggle} onClick={() => setHidden(!hidden)}>
              {hidden ? <Visibility /> : <VisibilityOff />}
            </IconButton>
          </Tooltip>
        }
      />
    </>
  );
}

function PhoneFields({ flow, smsProvider }: { flow: SignInFlow; smsProvider: string }) {
  const tr = useTr();
  const countryCode = useSelect(flow, (flow) => flow.countryCode);
  const busy = useSelect(flow, (flow) => flow.busy);
  return (
    <>
      <TextField
        select
        label={tr('Código do país')}
        value={countryCode}
        onChange={(event) => flow.chooseCountry(event.target.value)}
        disabled={busy}
        slotProps={{
          select: { native: true },
          inputLabel: { shrink: true },
          input: {
            startAdornment: (
              <InputAdornment position="start">
                <Public />
              </InputAdornment>
            ),
          },
          htmlInput: { autoComplete: 'tel-country-code' },
        }}
      >
        {countries.map(({ name, code }) => (
          <option key={code} value={code}>
            {`${tr(name)} (${code})`}
          </option>
        ))}
      </TextField>
      <FlowField
        flow={flow}
        field="phone"
        label={tr('Celular com DDD')}
        icon={<PhoneOutlined />}
        input={{
          type: 'tel',
          autoComplete: 'tel-national',
          // The Brazilian number format.
          placeholder: countryCode === '+55' ? '11 99999 9999' : undefined,
          enterKeyHint: 'send',
        }}
      />
      <p className={styles.consent}>
        {smsProvider === 'firebase'
          ? tr('Ao continuar, você concorda com o envio do número ao Google para autenticação e prevenção de abuso.')
          : tr('Ao continuar, você concorda em receber um SMS para confirmar seu acesso.')}
      </p>
    </>
  );
}

function CodeField({ flow }: { flow: SignInFlow }) {
  const tr = useTr();
  const step = useSelect(flow, (flow) => flow.step);
  const expired = useSelect(flow, (flow) => flow.expired);
  return (
    <>
      {expired && <InfoNotice text={tr('Este código expirou. Recomece a solicitação para receber outro.')} />}
      <p className={styles.privacy}>
        <ShieldOutlined />
        {step === 'phoneCode' ? tr('Confirme que este número é seu.') : tr('Seu código é pessoal. Não compartilhe.')}
      </p>
      <FlowField
        flow={flow}
        field="code"
        label={tr('Código de 6 dígitos')}
        input={{
          type: 'text',
          inputMode: 'numeric',
          autoComplete: 'one-time-code',
          placeholder: '000000',
          enterKeyHint: step === 'reset' ? 'next' : 'go',
        }}
        className={styles.code}
      />
    </>
  );
}
