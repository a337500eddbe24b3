import Close from '@mui/icons-material/CloseRounded';
import Lock from '@mui/icons-material/LockRounded';
import Phone from '@mui/icons-material/PhoneRounded';
import { useId, useLayoutEffect, useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { VideoView } from '../media/video_view.tsx';
import { useApi } from '../scopes.tsx';
import { SvipName } from '../svip/svip_name.tsx';
import { Button, IconButton } from '../toolkit/button.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { VisuallyHidden } from '../toolkit/visually_hidden.tsx';
import type { ChatCallController } from './call_controller.ts';
import { CallControls } from './call_controls.tsx';
import styles from './call_screen.module.css';
import { callDuration, callStatus, spokenCallStatus } from './call_status.ts';
import type { ChatCall } from './chat_call.ts';
import { useDarkPicture } from './dark_picture.ts';

/** The call screen: the other user, the status and the controls. */
export function CallScreen({ calls }: { calls: ChatCallController }) {
  const tr = useTr();
  const call = useSelect(calls, (calls) => calls.call);
  const message = useSelect(calls, ({ error, media }) => {
    const recovering = media?.lacksPicture ? tr('A conexão oscilou. Tentando recuperar o vídeo…') : undefined;
    return error ?? media?.playbackError ?? recovering;
  });
  const spokenStatus = useSelect(calls, spokenCallStatus);
  const statusId = useId();
  const screen = useRef<HTMLElement>(null);
  // Buttons change with the call's status. If the focused one is removed, the screen takes the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the status changes, because the buttons change with it
  useLayoutEffect(() => {
    if (!screen.current?.contains(document.activeElement)) screen.current?.focus();
  }, [call?.status]);
  if (!call) return null;
  const kind = call.video ? tr('Chamada de vídeo') : tr('Chamada de áudio');
  return (
    <section
      ref={screen}
      className={styles.screen}
      role="dialog"
      aria-modal
      aria-label={`${kind}: ${call.other(calls.userId).displayName}`}
      aria-describedby={statusId}
      tabIndex={-1}
    >
      <VisuallyHidden id={statusId} role="status">
        {spokenStatus}
      </VisuallyHidden>
      <header className={styles.header}>
        <Lock />
        <span className={styles.kind}>{call.video ? tr('CHAMADA DE VÍDEO') : tr('CHAMADA DE ÁUDIO')}</span>
        {call.isEnded ? (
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
      {!call.isEnded && <p className={styles.note}>{tr('Mantenha o aplicativo aberto durante a chamada.')}</p>}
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
      {/* Visible until the other user's video covers it. */}
      <PersonCard calls={calls} call={call} status={status} />
      {remote && <RemotePicture stream={remote} caption={`${call.other(calls.userId).displayName} · ${status}`} />}
      {own && !call.isEnded && (
        <div className={styles.own}>
          <VideoView view={{ stream: own, cover: true, mirror, muted: true }} />
        </div>
      )}
    </div>
  );
}

/** Hidden while the video is black or frozen, so that the person card behind it is visible. */
function RemotePicture({ stream, caption }: { stream: MediaStream; caption: string }) {
  const place = useRef<HTMLDivElement>(null);
  const isDark = useDarkPicture(place);
  return (
    <div ref={place} className={styles.remote} data-dark={isDark || undefined}>
      <VideoView view={{ stream, cover: true, mirror: false, muted: true }} />
      <p className={styles.chip}>{caption}</p>
    </div>
  );
}

function PersonCard({ calls, call, status }: StageProps & { status: string }) {
  const tr = useTr();
  const api = useApi();
  const needsResume = useSelect(calls, (calls) => calls.needsResume);
  const isAccepting = useSelect(calls, (calls) => calls.accepting);
  const { id, displayName, publicId, avatarUrl, initials } = call.other(calls.userId);
  return (
    <div className={styles.person}>
      <span className={styles.avatar} data-calling={call.status === 'ringing' || undefined}>
        <Picture src={avatarUrl && api.mediaUrl(avatarUrl)} placeholder={initials} />
      </span>
      <div className={styles.words}>
        <h1 className={styles.name}>
          <SvipName api={api} userId={id} name={displayName} whole />
        </h1>
        <p className={styles.id}>{tr('ID {0}', [publicId])}</p>
        <p className={styles.status}>{status}</p>
        {call.isEnded && call.acceptedAt !== undefined && <p className={styles.id}>{callDuration(calls)}</p>}
        {needsResume && (
          <Button variant="contained" startIcon={<Phone />} disabled={isAccepting} onClick={() => void calls.resume()}>
            {tr('Retomar chamada')}
          </Button>
        )}
      </div>
    </div>
  );
}
