import FiberManualRecord from '@mui/icons-material/FiberManualRecordRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import { useEffect, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { VideoView } from '../../media/video_view.tsx';
import { useCalls } from '../../scopes.tsx';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { Button } from '../../toolkit/button.tsx';
import { useRoute } from '../../toolkit/navigator.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import { PresentationCamera } from './presentation_camera.ts';
import styles from './presentation_camera_page.module.css';

/**
 * Records ten seconds and closes with the video file. Closes without a file when another page covers it, the app goes
 * to the background, or a call begins.
 */
export function PresentationCameraPage() {
  const tr = useTr();
  const camera = useCamera();
  const stream = useSelect(camera, ({ stream }) => stream);
  const error = useSelect(camera, ({ error }) => error);
  const phase = useSelect(camera, ({ phase }) => phase);
  return (
    <BarPage title={tr('Apresentação do streamer')}>
      <div className={styles.page}>
        <p>{tr('Grave 10 segundos se apresentando, com seu rosto visível.')}</p>
        <div className={styles.picture} data-appearance="dark">
          {stream ? (
            <VideoView view={{ stream, cover: false, mirror: true, muted: true }} />
          ) : phase === 'failed' ? (
            <VideocamOff className={styles.noCamera} />
          ) : (
            <Spinner size={32} aria-label={tr('Carregando')} />
          )}
        </div>
        {error !== undefined && <InfoNotice text={tr(error)} error />}
        <RecordButton camera={camera} />
      </div>
    </BarPage>
  );
}

function RecordButton({ camera }: { camera: PresentationCamera }) {
  const tr = useTr();
  const phase = useSelect(camera, ({ phase }) => phase);
  const remaining = useSelect(camera, ({ remaining }) => remaining);
  return (
    <Button
      variant="contained"
      startIcon={<FiberManualRecord />}
      disabled={phase !== 'ready'}
      onClick={() => camera.record()}
    >
      {phase === 'finishing'
        ? tr('Preparando vídeo…')
        : phase === 'recording'
          ? `${tr('Gravando')} · ${tr('{0}s', [remaining])}`
          : tr('Gravar vídeo · 10 segundos')}
    </Button>
  );
}

function useCamera(): PresentationCamera {
  const route = useRoute();
  const calls = useCalls();
  const [camera] = useState(() => new PresentationCamera((video) => route.close(video)));
  const isAsleep = useSelect(appLifecycle, (app) => app.isSuspended);
  useEffect(() => {
    void camera.open();
    return () => camera.dispose();
  }, [camera]);
  useEffect(
    () =>
      calls.registerMediaRelease(async () => {
        // Releases the camera at once, so that nothing of the call is recorded during the closing animation.
        camera.dispose();
        route.close();
      }),
    [calls, camera, route],
  );
  // Stops recording when the user no longer sees the preview.
  const isCovered = useSelect(route, (route) => route.isCovered);
  useEffect(() => {
    if (isAsleep || isCovered) route.close();
  }, [route, isAsleep, isCovered]);
  return camera;
}
