import ScreenShare from '@mui/icons-material/ScreenShareRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { useTr } from '../../i18n/locale.ts';
import { canShareScreen } from '../../media/capture/screen_capture.ts';
import { Button } from '../../toolkit/button.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { SectionHeading, Tag } from '../../widgets/cards_and_notices.tsx';
import { AdaptiveGap } from '../../widgets/page_parts.tsx';
import { CameraPreparation, cameraCategories, hasPicture } from './camera_preparation.ts';
import { CameraStage } from './camera_stage.tsx';
import { PreparationForm } from './preparation_form.tsx';
import styles from './prepare_camera_screen.module.css';
import { StartBar } from './start_bar.tsx';
import { TitleField } from './title_field.tsx';
import { usePreparation, useStarting } from './use_preparation.ts';

/** The form that starts a camera live, with the preview of the camera. */
export function LivePrepareScreen() {
  const tr = useTr();
  const preparation = usePreparation(CameraPreparation);
  if (!preparation) return <p className={styles.nobody}>{tr('Entre na Orvik para transmitir.')}</p>;
  return <Preparation preparation={preparation} />;
}

function Preparation({ preparation }: { preparation: CameraPreparation }) {
  const tr = useTr();
  const { live } = preparation;
  const starting = useStarting(preparation);
  const isVisible = useSelect(live, hasPicture);
  /** Effects must be active before viewers see the host. */
  const isDressing = useSelect(live, ({ features }) => features.effects.isChanging);
  const message = useSelect(live, (live) => live.statusMessage);
  const refusal = useSelect(preparation, ({ refusal, help }) => refusal ?? help);
  return (
    <BarPage title={tr('Preparar live')} actions={<Tag label="SEU MOMENTO" />}>
      <div className={styles.content}>
        <CameraStage preparation={preparation} />
        <PreparationForm className={styles.form}>
          {canShareScreen() && (
            <Button
              variant="outlined"
              fullWidth
              startIcon={<ScreenShare />}
              disabled={starting}
              onClick={() => void preparation.changeTo('/transmitir/jogo')}
            >
              {tr('Transmitir um jogo ou minha tela')}
            </Button>
          )}
          <div className={styles.heading}>
            <SectionHeading
              eyebrow="ABRA SUA SALA"
              title={'Uma boa conversa\ncomeça com você.'}
              body="Prepare o encontro e compartilhe seu momento ao vivo."
            />
          </div>
          <TitleField
            counted
            preparation={preparation}
            label={tr('Título da transmissão')}
            placeholder={tr('Sobre o que vamos conversar?')}
          />
          <Categories preparation={preparation} disabled={starting} />
          <div>
            <AdaptiveGap size={25} />
            <p className={styles.note}>
              {tr('Sua sala será pública e aparecerá em Ao vivo quando o vídeo começar a transmitir.')}
            </p>
          </div>
          <StartBar
            preparation={preparation}
            error={refusal ?? message}
            icon={isDressing ? <Spinner size={18} color="inherit" /> : <Videocam />}
            label={tr('Começar minha live')}
            startingLabel={tr('Conectando sua transmissão…')}
            starting={starting}
            disabled={!isVisible || isDressing}
          />
          <p className={styles.manners}>
            {tr('Respeite as pessoas. Proteja sua privacidade. Faça desse encontro um bom lugar.')}
          </p>
        </PreparationForm>
      </div>
    </BarPage>
  );
}

function Categories({ preparation, disabled }: { preparation: CameraPreparation; disabled: boolean }) {
  const tr = useTr();
  const selected = useSelect(preparation, (preparation) => preparation.category);
  return (
    <fieldset className={styles.categories} disabled={disabled}>
      <legend className={styles.legend}>{tr('ENCONTRE SEU ASSUNTO')}</legend>
      {cameraCategories.map((category) => (
        <button
          key={category}
          type="button"
          className={styles.category}
          aria-pressed={category === selected}
          onClick={() => preparation.choose(category)}
        >
          {tr(category)}
        </button>
      ))}
    </fieldset>
  );
}
