import Close from '@mui/icons-material/CloseRounded';
import Lock from '@mui/icons-material/LockRounded';
import Phone from '@mui/icons-material/PhoneRounded';
import { useLayoutEffect, useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { VideoView } from '../media/video_view.tsx';
import { useApi } from '../scopes.tsx';
import { Button, IconButton } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import type { ChatCallController } from './call_controller.ts';
import { CallControls } from './call_controls.tsx';
import type { ChatCall } from './call_model.ts';
import styles from './call_screen.module.css';
import { callDuration, callStatus } from './call_texts.ts';

/** A call over the whole app: who it is with, how it goes, and what one can do about it. */
export function CallScreen({ calls }: { calls: ChatCallController }) {
  const tr = useTr();
  const call = useSelect(calls, (calls) => calls.call);
  const message = useSelect(calls, (calls) => calls.error ?? calls.media?.playbackError);
  const screen = useRef<HTMLElement>(null);
  // Before the app below it is out of reach, which would leave the focus nowhere.
  useLayoutEffect(() => {
    const before = document.activeElement;
    screen.current?.focus();
    return () => {
      if (before instanceof HTMLElement) requestAnimationFrame(() => before.focus({ preventScroll: true }));
    };
  }, []);
  if (!call) return null;
  return (
    <section
      ref={screen}
      className={styles.screen}
      role="dialog"
      aria-modal
      aria-label={call.other(calls.userId).displayName}
      tabIndex={-1}
    >
      <header className={styles.header}>
        <Lock />
        <span className={styles.kind}>{call.video ? tr('CHAMADA DE VÍDEO') : tr('CHAMADA DE ÁUDIO')}</span>
        {call.ended ? (
          <IconButton aria-label={tr('Fechar chamada')} title={tr('Fechar chamada')} onClick={() => calls.dismiss()}>
            <Close />
          </IconButton>
        ) : (
          <span className={styles.brand}>Orvik</span>
        )}
      </header>
      <Stage calls={calls} call={call} />
      <p className={styles.message} role="status">
        {message}
      </p>
      <CallControls calls={calls} call={call} />
      {!call.ended && <p className={styles.note}>{tr('Mantenha o aplicativo aberto durante a chamada.')}</p>}
    </section>
  );
}

interface StageProps {
  calls: ChatCallController;
  call: ChatCall;
}

function Stage({ calls, call }: StageProps) {
  const remote = useSelect(calls, (calls) =>
    call.video && call.status === 'active' ? calls.media?.remoteStream : undefined,
  );
  const own = useSelect(calls, ({ media }) => (media?.video && media.cameraOn ? media.localStream : undefined));
  const status = useSelect(calls, callStatus);
  const mirror = useSelect(calls, ({ media }) => media?.frontCamera ?? true);
  return (
    <div className={styles.stage} data-video={remote !== undefined || undefined}>
      {/* Seen until the first picture covers it. */}
      <PersonCard calls={calls} call={call} status={status} />
      {remote && (
        <div className={styles.remote}>
          <VideoView view={{ stream: remote, cover: true, mirror: false, muted: true }} />
          <p className={styles.chip}>
            {call.other(calls.userId).displayName} · {status}
          </p>
        </div>
      )}
      {own && !call.ended && (
        <div className={styles.own}>
          <VideoView view={{ stream: own, cover: true, mirror, muted: true }} />
        </div>
      )}
    </div>
  );
}

function PersonCard({ calls, call, status }: StageProps & { status: string }) {
  const tr = useTr();
  const api = useApi();
  const needsResume = useSelect(calls, (calls) => calls.needsResume);
  const isAccepting = useSelect(calls, (calls) => calls.accepting);
  const { displayName, publicId, avatarUrl, initials } = call.other(calls.userId);
  return (
    <div className={styles.person}>
      <span className={styles.avatar} data-calling={call.status === 'ringing' || undefined}>
        {avatarUrl ? <img src={api.mediaUrl(avatarUrl)} alt="" /> : initials}
      </span>
      <h1 className={styles.name}>{displayName}</h1>
      <p className={styles.id}>{tr('ID {0}', [publicId])}</p>
      <p className={styles.status}>{status}</p>
      {call.ended && call.acceptedAt !== undefined && <p className={styles.id}>{callDuration(calls)}</p>}
      {needsResume && (
        <Button variant="contained" startIcon={<Phone />} disabled={isAccepting} onClick={() => void calls.resume()}>
          {tr('Retomar chamada')}
        </Button>
      )}
    </div>
  );
}
