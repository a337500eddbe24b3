import { useEffect, useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import type { AuthOptions } from './auth_options.ts';
import { AuthProviders } from './sign_in_providers.ts';

interface OrvikGoogleButtonProps {
  options: AuthOptions;
  disabled: boolean;
  onToken: (idToken: string) => void;
  onFailure: (error: unknown) => void;
}

/** Lets the user choose a Google account and passes on its ID token. */
export function OrvikGoogleButton({ options, disabled, onToken, onFailure }: OrvikGoogleButtonProps) {
  const tr = useTr();
  const [busy, setBusy] = useState(false);
  const shown = useRef(false);
  useEffect(() => {
    shown.current = true;
    return () => {
      shown.current = false;
    };
  }, []);

  const press = async () => {
    setBusy(true);
    try {
      const idToken = await AuthProviders.google(options);
      if (shown.current) onToken(idToken);
    } catch (error) {
      if (shown.current) onFailure(error);
    } finally {
      setBusy(false);
    }
  };
  return (
    <Button
      variant="outlined"
      disabled={disabled || busy}
      startIcon={<Picture src="/assets/orvik/google-g.png" width={20} height={20} />}
      onClick={() => void press()}
    >
      {tr('Continuar com Google')}
    </Button>
  );
}
