import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { AuthFrame } from './auth_frame.tsx';
import styles from './demo_auth_screen.module.css';
import { DemoAccountOffer } from './sign_in_form.tsx';

/** The sign-in page of a public demonstration, with sample accounts to choose from. */
export function DemoAuthScreen({ onOwnAccount }: { onOwnAccount: () => void }) {
  const tr = useTr();
  const session = useSession();
  const demo = useSelect(session, (session) => session.api.demoOptions);
  const busy = useSelect(session, (session) => session.busy);
  const message = useSelect(session, (session) => session.message);
  return (
    <AuthFrame>
      <div className={styles.demo}>
        <h1>{tr('Demonstração pública')}</h1>
        <p>{tr('Demonstração pública: os saldos e presentes são simulados, sem valor monetário.')}</p>
        {demo.ownAccountsEnabled && (
          <>
            <DemoAccountOffer demo={demo} />
            <Button data-testid="demo-own-account" variant="contained" disabled={busy} onClick={onOwnAccount}>
              {tr('Entrar ou criar minha conta')}
            </Button>
          </>
        )}
        <p>{tr('Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados.')}</p>
        <p>{tr('Demonstração pública · limite de transmissão: {0}s', [demo.maxLiveSeconds || '—'])}</p>
        <p>{tr('Escolha uma conta de demonstração. Cada entrada cria uma visita independente.')}</p>
        {demo.personas.map((persona) => (
          <Button
            key={persona.id}
            variant="outlined"
            className={styles.persona}
            disabled={busy}
            onClick={() => void session.loginDemo(persona)}
          >
            <bdi>{persona.displayName}</bdi>
            <bdi className={styles.email}>{persona.email}</bdi>
          </Button>
        ))}
        {demo.personas.length === 0 && (
          <p>{tr('As contas de demonstração estão indisponíveis. Atualize para tentar novamente.')}</p>
        )}
        {message && (
          <p className={styles.error} role="alert">
            {message}
          </p>
        )}
        {busy && <Spinner className={styles.progress} size={32} />}
        <Button disabled={busy} onClick={() => void session.restore()}>
          {tr('Atualizar')}
        </Button>
      </div>
    </AuthFrame>
  );
}
