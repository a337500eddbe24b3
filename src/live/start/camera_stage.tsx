import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import Cameraswitch from '@mui/icons-material/CameraswitchRounded';
import Face from '@mui/icons-material/FaceRetouchingNaturalRounded';
import Lock from '@mui/icons-material/LockRounded';
import MicOff from '@mui/icons-material/MicOffRounded';
import Mic from '@mui/icons-material/MicRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { useTr } from '../../i18n/locale.ts';
import { VideoView } from '../../media/video_view.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { useOrvikBack } from '../../widgets/page_parts.tsx';
import { showLiveEffects } from '../effects/open_effects.tsx';
import { GlassButton } from '../shared/glass_button.tsx';
import { type CameraPreparation, hasPicture } from './camera_preparation.ts';
import styles from './camera_stage.module.css';

/** The preview of the host's own camera. */
export function CameraStage({ preparation }: { preparation: CameraPreparation }) {
  const tr = useTr();
  const navigator = useNavigator();
  const { live } = preparation;
  const view = useSelect(live, (live) => (hasPicture(live) ? live.media.videoView(true) : undefined), sameShallow);
  const microphone = useSelect(live, (live) => live.media.microphoneEnabled);
  return (
    <section className={styles.stage} aria-label={tr('PRÉVIA · SÓ VOCÊ VÊ')}>
      {view ? <VideoView view={view} /> : <NoPicture preparation={preparation} />}
      <p className={styles.private}>
        <Lock className={styles.lock} />
        {tr('PRÉVIA · SÓ VOCÊ VÊ')}
      </p>
      <div className={styles.controls}>
        <p className={styles.caption}>{tr('Encontre seu melhor ângulo.')}</p>
        <GlassButton
          icon={microphone ? Mic : MicOff}
          label={microphone ? tr('Silenciar microfone') : tr('Ativar microfone')}
          onPress={() => live.media.toggleMicrophone()}
        />
        <GlassButton icon={Cameraswitch} label={tr('Alternar câmera')} onPress={() => void live.media.switchCamera()} />
        <GlassButton icon={Face} label={tr('Efeitos')} onPress={() => void showLiveEffects(navigator, live)} />
      </div>
    </section>
  );
}

function NoPicture({ preparation }: { preparation: CameraPreparation }) {
  const tr = useTr();
  const back = useOrvikBack();
  const opening = useSelect(preparation, (preparation) => preparation.opening);
  const refusal = useSelect(preparation, (preparation) => preparation.refusal);
  const isBlocked = useSelect(preparation, (preparation) => preparation.help !== undefined);
  const starting = useSelect(preparation.live, (live) => live.publishing.starting);
  return (
    <div className={styles.noPicture}>
      <Videocam className={styles.camera} />
      <p className={styles.yours}>{tr('A cena é sua.')}</p>
      {opening || starting ? (
        <Spinner size={22} />
      ) : refusal === undefined ? (
        <Button onClick={() => void preparation.openCamera()}>
          {isBlocked ? tr('Tentar novamente') : tr('Permitir câmera e microfone')}
        </Button>
      ) : (
        <Button startIcon={<ArrowBack />} onClick={back}>
          {tr('Voltar')}
        </Button>
      )}
    </div>
  );
}
