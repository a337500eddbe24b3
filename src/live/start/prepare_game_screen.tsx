import Phonelink from '@mui/icons-material/InstallMobileRounded';
import ScreenShare from '@mui/icons-material/ScreenShareRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { Switch } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { canShareScreen } from '../../media/capture/screen_capture.ts';
import { Button } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { EmptyPanel } from '../../widgets/cards_and_notices.tsx';
import { CoverTile } from './cover_tile.tsx';
import { GameField } from './game_field.tsx';
import { GamePreparation } from './game_preparation.ts';
import { PreparationForm } from './preparation_form.tsx';
import styles from './prepare_game_screen.module.css';
import { StartBar } from './start_bar.tsx';
import { TitleField } from './title_field.tsx';
import { usePreparation, useStarting } from './use_preparation.ts';

/** The form that starts a live of the user's screen. */
export function LiveGamePrepareScreen() {
  const tr = useTr();
  const preparation = usePreparation(GamePreparation);
  if (preparation) return <Preparation preparation={preparation} />;
  return (
    <BarPage title={tr('Live de jogos')}>
      <p className={styles.nobody}>{tr('Abra o Orvik no celular para transmitir sua tela.')}</p>
    </BarPage>
  );
}

function Preparation({ preparation }: { preparation: GamePreparation }) {
  const tr = useTr();
  const starting = useStarting(preparation);
  const busy = useSelect(preparation, (preparation) => preparation.pickingCover) || starting;
  const toCamera = (
    <Button startIcon={<Videocam />} disabled={busy} onClick={() => void preparation.changeTo('/transmitir')}>
      {tr('Câmera')}
    </Button>
  );
  return (
    <BarPage title={tr('Live de jogos')} actions={toCamera}>
      {canShareScreen() ? (
        <Form preparation={preparation} starting={starting} busy={busy} />
      ) : (
        <div className={styles.elsewhere}>
          <EmptyPanel
            icon={Phonelink}
            title="Live de jogos"
            body={tr('A transmissão da tela está disponível no aplicativo.')}
          />
        </div>
      )}
    </BarPage>
  );
}

interface FormProps {
  preparation: GamePreparation;
  starting: boolean;
  /** True while starting or while a cover is being chosen. */
  busy: boolean;
}

function Form({ preparation, starting, busy }: FormProps) {
  const tr = useTr();
  const { live } = preparation;
  const message = useSelect(live, (live) => live.statusMessage);
  const coverError = useSelect(preparation, (preparation) => preparation.coverError);
  return (
    <PreparationForm className={styles.form}>
      <header>
        <h2 className={styles.title}>{tr('Seu jogo, sua comunidade.')}</h2>
        <p className={styles.small}>{tr('Prepare sua live e escolha o que compartilhar na próxima tela.')}</p>
      </header>
      <CoverTile preparation={preparation} disabled={busy} />
      <TitleField preparation={preparation} label={tr('Título da transmissão')} disabled={busy} />
      <GameField preparation={preparation} disabled={busy} />
      <MicrophoneSwitch preparation={preparation} disabled={busy} />
      <p className={styles.small}>
        {tr(
          'A tela e os sons dos aplicativos podem aparecer na live. Ative Não perturbe e feche conteúdos pessoais antes de começar.',
        )}
      </p>
      <StartBar
        preparation={preparation}
        error={coverError ?? message}
        icon={<ScreenShare />}
        label={tr('Compartilhar e iniciar')}
        startingLabel={tr('Preparando transmissão…')}
        starting={starting}
        disabled={busy}
      />
    </PreparationForm>
  );
}

function MicrophoneSwitch({ preparation: { live }, disabled }: { preparation: GamePreparation; disabled: boolean }) {
  const tr = useTr();
  const isOn = useSelect(live, (live) => live.media.microphoneEnabled);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch inside is its control
    <label className={styles.microphone}>
      <span className={styles.microphoneText}>
        <span className={styles.microphoneTitle}>{tr('Microfone')}</span>
        <span className={styles.small}>{tr('Comente o jogo com sua voz.')}</span>
      </span>
      <Switch checked={isOn} disabled={disabled} onChange={() => live.media.toggleMicrophone()} />
    </label>
  );
}
