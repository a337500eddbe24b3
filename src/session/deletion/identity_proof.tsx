/*
 * Shows the input that fits the chosen way of proving the identity: a password, a provider's
 * button or a code that is sent to the user. The inputs hold no proof themselves. They pass what
 * is typed or returned to the shared deletion object, which the surrounding form reads to decide
 * whether the account can be deleted. None of them starts the deletion, and all are disabled while
 * an operation is running.
 */
import { TextField } from '@mui/material';
import { useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { OrvikGoogleButton } from '../sign_in/google_button.tsx';
import type { AccountDeletion } from './account_deletion.ts';
import styles from './account_deletion_screen.module.css';

/** The input for the chosen way to confirm the identity. */
export function IdentityProof({ deletion }: { deletion: AccountDeletion }) {
  const method = useSelect(deletion, (deletion) => deletion.method);
  switch (method) {
    case 'password':
      return <PasswordProof deletion={deletion} />;
    case 'google':
      return <GoogleProof deletion={deletion} />;
    case 'facebook':
      return <FacebookProof deletion={deletion} />;
    // No method is chosen, for example before the options have loaded, so there is nothing to fill
    // in.
    case undefined:
      return null;
    // All remaining methods work with a sent code. A new method that needs another kind of input
    // must get its own case above, or it would show the code field.
    default:
      return <CodeProof deletion={deletion} />;
  }
}

function PasswordProof({ deletion }: { deletion: AccountDeletion }) {
  const tr = useTr();
  const email = useSelect(useSession(), (session) => session.user?.email);
  // Held by the deletion and not by this component, so the field shows whatever the deletion
  // keeps, even after the input was remounted.
  const password = useSelect(deletion, (deletion) => deletion.password);
  const busy = useSelect(deletion, (deletion) => deletion.busy);
  return (
    <>
      {/* Tells password managers which account the password is for. */}
      <input type="email" autoComplete="username" value={email} readOnly hidden />
      <TextField
        type="password"
        label={tr('Senha da conta')}
        value={password}
        onChange={(event) => deletion.typePassword(event.target.value)}
        disabled={busy}
        slotProps={{ htmlInput: { autoComplete: 'current-password', enterKeyHint: 'done' } }}
      />
    </>
  );
}

function GoogleProof({ deletion }: { deletion: AccountDeletion }) {
  const options = useSelect(useSession(), (session) => session.authOptions);
  const busy = useSelect(deletion, (deletion) => deletion.busy);
  // Both outcomes go to the deletion: a token becomes the proof, and a failure is reported there
  // instead of being handled in the button.
  return (
    <OrvikGoogleButton
      options={options}
      disabled={busy}
      onToken={(idToken) => deletion.confirmWithGoogle(idToken)}
      onFailure={(error) => deletion.googleFailed(error)}
    />
  );
}

function FacebookProof({ deletion }: { deletion: AccountDeletion }) {
  const tr = useTr();
  const busy = useSelect(deletion, (deletion) => deletion.busy);
  return (
    <Button variant="outlined" disabled={busy} onClick={() => void deletion.confirmWithFacebook()}>
      {tr('Confirmar com Facebook')}
    </Button>
  );
}

function CodeProof({ deletion }: { deletion: AccountDeletion }) {
  const tr = useTr();
  const field = useRef<HTMLInputElement>(null);
  // Undefined until a code has been sent. It decides whether the field is shown, so a code can't
  // be typed before there is a challenge it belongs to.
  const challenge = useSelect(deletion, (deletion) => deletion.sentCode?.challenge);
  const code = useSelect(deletion, (deletion) => deletion.code);
  const busy = useSelect(deletion, (deletion) => deletion.busy);

  const send = async () => {
    // If no code was sent, the focus and any earlier input stay as they are.
    if (!(await deletion.sendCode())) return;
    // Waits until the field is rendered and enabled. Selects an old code, so that typing replaces it.
    requestAnimationFrame(() => field.current?.select());
  };

  // The send button stays above the field after the first code, so that the user can request
  // another one.
  return (
    <>
      <Button variant="outlined" disabled={busy} onClick={() => void send()}>
        {tr('Enviar código de confirmação')}
      </Button>
      {challenge && (
        <>
          <p role="status">{tr('Código enviado para {0}.', [challenge.maskedDestination])}</p>
          <TextField
            label={tr('Código de confirmação')}
            value={code}
            onChange={(event) => deletion.typeCode(event.target.value)}
            disabled={busy}
            inputRef={field}
            className={styles.code}
            slotProps={{
              htmlInput: { inputMode: 'numeric', autoComplete: 'one-time-code', enterKeyHint: 'done' },
            }}
          />
        </>
      )}
    </>
  );
}
