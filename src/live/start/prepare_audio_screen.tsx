/*
 * Shows the form that starts an audio room, or a hint to sign in when `usePreparation` returns
 * nothing. The form draws its state from the preparation and its live controller. Its button hands
 * over to `startFrom`, which validates, starts the room and moves the focus to an invalid field.
 */
import Mic from '@mui/icons-material/MicRounded';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { AudioPreparation } from './audio_preparation.ts';
import { PreparationForm, startFrom } from './preparation_form.tsx';
import styles from './prepare_audio_screen.module.css';
import { RunningLive } from './running_live.tsx';
import { TitleField } from './title_field.tsx';
import { usePreparation, useStarting } from './use_preparation.ts';

/** The form that starts an audio room. */
export function LiveAudioPrepareScreen() {
  const tr = useTr();
  const preparation = usePreparation(AudioPreparation);
  return (
    <BarPage title={tr('Sala de áudio')}>
      {preparation ? (
        <Form preparation={preparation} />
      ) : (
        <p className={styles.nobody}>{tr('Entre na Orvik para transmitir.')}</p>
      )}
    </BarPage>
  );
}

/**
 * A component of its own, because its hooks need an existing preparation and hooks can't be called
 * conditionally.
 */
function Form({ preparation }: { preparation: AudioPreparation }) {
  const tr = useTr();
  // While true, the title is locked and the button shows that it is busy.
  const starting = useStarting(preparation);
  // Holds the reason of a failed start, among others. `GoingLive.undo` fills in a general text
  // when an audio room has none, so the alert below isn't missing after such a failure.
  const message = useSelect(preparation.live, (live) => live.statusMessage);
  return (
    <PreparationForm className={styles.form}>
      <span className={styles.glow}>
        <Mic className={styles.icon} />
      </span>
      <header>
        <h2 className={styles.title}>{tr('Uma conversa começa com sua voz.')}</h2>
        <p className={styles.body}>{tr('Você pode convidar até três pessoas para falar com você.')}</p>
      </header>
      <TitleField
        preparation={preparation}
        label={tr('Título da sala')}
        placeholder={tr('Sobre o que vamos conversar?')}
        disabled={starting}
      />
      {message !== undefined && (
        <p className={styles.error} role="alert">
          <Retranslated text={message} />
        </p>
      )}
      <RunningLive preparation={preparation} />
      <Button
        data-testid="start-audio-live"
        variant="contained"
        fullWidth
        startIcon={!starting && <Mic />}
        busy={starting}
        busyLabel={tr('Conectando…')}
        onClick={({ currentTarget }) => void startFrom(currentTarget, preparation)}
      >
        {tr('Abrir sala de áudio')}
      </Button>
    </PreparationForm>
  );
}
