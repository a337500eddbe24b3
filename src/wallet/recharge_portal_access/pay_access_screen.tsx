import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { runningCall } from '../../device/running_call.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi, useSession } from '../../scopes.tsx';
import { outcomeSnackBar, useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { useOnScreen } from '../../toolkit/on_screen.ts';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { TitleBar } from '../../widgets/bar_page.tsx';
import { AccessApproval } from './access_approval.ts';
import { askForAccess } from './access_question.tsx';
import styles from './pay_access_screen.module.css';
import { QrCamera } from './qr_scanner.ts';

/** Scans the QR code of the recharge portal, to give that browser access to the account. */
export function PayAccessScreen() {
  const tr = useTr();
  return (
    <section className={styles.framed}>
      <h1 className={styles.title}>{tr('Autorizar acesso')}</h1>
      <Scanner />
    </section>
  );
}

/** The scanner as a page of its own. */
export function PayAccessPage() {
  const tr = useTr();
  return (
    <main className={styles.page}>
      <TitleBar title={tr('Autorizar acesso')} />
      <Scanner />
    </main>
  );
}

function Scanner() {
  const owner = useSelect(useSession(), (session) => session.owner);
  // The key resets everything when another user signs in.
  return <Approval key={owner} />;
}

function Approval() {
  const tr = useTr();
  const { approval, camera } = useApproval();
  const busy = useSelect(approval, (approval) => approval.busy);
  const message = useSelect(approval, (approval) => approval.message);
  return (
    <div className={styles.content}>
      <p className={styles.advice}>
        {tr(
          'Escaneie o QR Code do portal que você abriu. Para entrar por ID, use o código recebido em Mensagens → canal oficial.',
        )}
      </p>
      <CameraPicture camera={camera} />
      <p className={styles.message} role="status">
        {message}
      </p>
      <div className={styles.progress}>{busy && <LineProgress aria-label={tr('Carregando')} />}</div>
      <Button className={styles.again} disabled={busy} onClick={() => void approval.scanAgain()}>
        {tr('Escanear novamente')}
      </Button>
    </div>
  );
}

function useApproval(): { approval: AccessApproval; camera: QrCamera } {
  const tr = useTr();
  const api = useApi();
  const navigator = useNavigator();
  const route = useRoute();
  const [parts] = useState(() => {
    const camera = new QrCamera();
    const showOutcome = outcomeSnackBar(api);
    const approved = () => {
      showOutcome(tr('Acesso autorizado. Continue no Pay.'));
      if (!route.isActive) return;
      if (navigator.canPop) route.close();
      else void navigator.replace('/perfil');
    };
    // The question isn't asked over another page.
    const ask = async (serviceName: string) => (route.isTop ? askForAccess(navigator, serviceName) : undefined);
    return { camera, approval: new AccessApproval(api, camera, { ask, approved }) };
  });
  const { approval } = parts;
  const isCalling = useSelect(runningCall, (call) => call.value);
  const isVisible = useOnScreen() && !isCalling;
  useEffect(() => approval.setVisible(isVisible), [approval, isVisible]);
  useEffect(() => () => approval.dispose(), [approval]);
  useShownOnPage(approval);
  return parts;
}

function CameraPicture({ camera }: { camera: QrCamera }) {
  const tr = useTr();
  const place = useRef<HTMLDivElement>(null);
  const failure = useSelect(camera, (camera) => camera.failure);
  useLayoutEffect(() => {
    const { video } = camera;
    place.current!.prepend(video);
    return () => {
      // Chromium never frees a video that still has a stream, nor the page around it.
      video.srcObject = null;
    };
  }, [camera]);
  return (
    <div ref={place} className={styles.picture} data-failed={failure !== undefined || undefined}>
      {failure === undefined ? (
        <Finder />
      ) : (
        <p className={styles.failure} role="alert">
          <VideocamOff className={styles.failureIcon} />
          {tr('Câmera indisponível. Permita o acesso à câmera nas configurações ou use o código em Mensagens.')}
        </p>
      )}
    </div>
  );
}

/** Four corners that show where to hold the code. */
function Finder() {
  return (
    <svg className={styles.finder} viewBox="0 0 100 100" aria-hidden>
      <path d="M3 23V13A10 10 0 0 1 13 3H23M77 3H87A10 10 0 0 1 97 13V23M97 77V87A10 10 0 0 1 87 97H77M23 97H13A10 10 0 0 1 3 87V77" />
    </svg>
  );
}
