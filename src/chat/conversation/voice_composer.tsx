/*
 * Draws the controls of a voice note. The pane's recorder tells whether it is running or busy and
 * how long the note is, while the outbox tells whether a message is on its way. The buttons leave
 * the work to the pane and the recorder. `onSent` runs once `sendVoice` has finished, even if that
 * sent nothing.
 */
import ArrowUpward from '@mui/icons-material/ArrowUpwardRounded';
import Delete from '@mui/icons-material/DeleteOutlineRounded';
import Record from '@mui/icons-material/FiberManualRecordRounded';
import GraphicEq from '@mui/icons-material/GraphicEqRounded';
import Stop from '@mui/icons-material/StopRounded';
import { minutesAndSeconds } from '../../i18n/clock_time.ts';
import { useTr } from '../../i18n/locale.ts';
import { IconButton } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './composer.module.css';
import type { WritingAndRecording } from './writing_and_recording.ts';

/** Replaces the text field while a voice note is recorded or waits to be sent. */
export function VoiceComposer({ pane, onSent }: { pane: WritingAndRecording; onSent: () => void }) {
  const tr = useTr();
  const { recorder } = pane;
  // Stopping first is optional: `sendVoice` stops a running recorder itself before it reads the
  // bytes.
  const isRecording = useSelect(recorder, (recorder) => recorder.recording);
  const isBusy = useSelect(recorder, (recorder) => recorder.busy);
  const time = useSelect(recorder, (recorder) => minutesAndSeconds(recorder.seconds));
  // True for whatever the outbox is sending, a text as well as this note. Discarding is disabled
  // meanwhile, because `discardRecording` would delete the stored copy from which a failed note is
  // restored.
  const isSending = useSelect(pane, ({ controller }) => controller.outbox.sending);
  return (
    <div className={styles.voice}>
      <IconButton
        className={styles.discard}
        aria-label={tr('Descartar áudio')}
        title={tr('Descartar áudio')}
        disabled={isSending}
        onClick={() => pane.discardRecording()}
      >
        <Delete />
      </IconButton>
      <span className={styles.state} data-recording={isRecording || undefined}>
        {isRecording ? <Record /> : <GraphicEq />}
      </span>
      <span className={styles.time}>{isRecording ? tr('Gravando {0}', [time]) : tr('Áudio pronto · {0}', [time])}</span>
      {isRecording && (
        <IconButton
          aria-label={tr('Concluir gravação')}
          title={tr('Concluir gravação')}
          disabled={isBusy}
          onClick={() => void recorder.stop()}
        >
          <Stop />
        </IconButton>
      )}
      <IconButton
        className={styles.send}
        aria-label={tr('Enviar áudio')}
        title={tr('Enviar áudio')}
        busy={isSending}
        disabled={isBusy}
        onClick={() => void pane.sendVoice().then(onSent)}
      >
        <ArrowUpward />
      </IconButton>
    </div>
  );
}
