import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import Pause from '@mui/icons-material/PauseRounded';
import Phone from '@mui/icons-material/PhoneRounded';
import Play from '@mui/icons-material/PlayArrowRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { jsonInt, jsonText } from '../../data/json.ts';
import { lookUp } from '../../data/look_up.ts';
import { minutesAndSeconds } from '../../i18n/clock_time.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi } from '../../scopes.tsx';
import { IconButton } from '../../toolkit/button.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { OrvikCoinMark } from '../../widgets/coin_mark.tsx';
import { LongText } from '../../widgets/long_text.tsx';
import { orvikCoinLabel } from '../../widgets/money.ts';
import type { ChatMessage } from '../conversation_types.ts';
import styles from './message_content.module.css';
import type { WritingAndRecording } from './writing_and_recording.ts';

/** Longer messages are collapsed. */
const shownLines = 20;

interface ContentProps {
  pane: WritingAndRecording;
  message: ChatMessage;
  isOwn: boolean;
}

export function MessageContent({ pane, message, isOwn }: ContentProps) {
  switch (message.type) {
    case 'audio':
      return <VoiceNote pane={pane} message={message} />;
    case 'gift':
      return <GivenGift message={message} isOwn={isOwn} />;
    case 'call':
      return <CallRecord message={message} />;
    default:
      return <LongText className={styles.text} dir="auto" text={message.text} lines={shownLines} />;
  }
}

function VoiceNote({ pane, message }: Omit<ContentProps, 'isOwn'>) {
  const tr = useTr();
  const { playback } = pane;
  const audioId = jsonText(message.audio.id) ?? '';
  const length = Math.floor(jsonInt(message.audio.durationMs) / 1000);
  const isPlayable = useSelect(pane, (pane) => pane.allowsVoice);
  const isLoading = useSelect(playback, ({ activeId, loading }) => activeId === audioId && loading);
  const isPlaying = useSelect(playback, ({ activeId, playing }) => activeId === audioId && playing);
  const position = useSelect(playback, ({ activeId, position }) => (activeId === audioId ? position : 0));
  const label = isPlaying ? tr('Pausar áudio') : tr('Ouvir áudio');
  return (
    <div className={styles.voice}>
      <IconButton
        className={styles.play}
        aria-label={label}
        title={label}
        disabled={!isPlayable}
        onClick={() => void playback.play(audioId)}
      >
        {isLoading ? <Spinner size={20} color="inherit" /> : isPlaying ? <Pause /> : <Play />}
      </IconButton>
      <div className={styles.track}>
        <span className={styles.name}>{tr('Mensagem de voz')}</span>
        <span className={styles.bar}>
          <span style={{ scale: `${length > 0 ? Math.min(1, position / length) : 0} 1` }} />
        </span>
        <span className={styles.detail}>
          <bdi dir="ltr">
            {minutesAndSeconds(position)} / {minutesAndSeconds(length)}
          </bdi>
        </span>
      </div>
    </div>
  );
}

function GivenGift({ message: { gift }, isOwn }: Omit<ContentProps, 'pane'>) {
  const tr = useTr();
  const api = useApi();
  const thumbnail = jsonText(gift.thumbnailUrl);
  const coins = jsonText(gift.earnedCoins);
  return (
    <div className={styles.gift}>
      <div className={styles.row}>
        <Picture
          src={thumbnail && api.mediaUrl(thumbnail)}
          width={56}
          height={56}
          placeholder={<CardGiftcard className={styles.giftIcon} />}
        />
        <div>
          <p className={styles.name}>{jsonText(gift.name) ?? tr('Presente Orvik')}</p>
          <p className={styles.quantity}>{tr('× {0}', [jsonText(gift.quantity) ?? '1'])}</p>
        </div>
      </div>
      <p className={styles.detail}>{isOwn ? tr('Um presente enviado por você') : tr('Um presente para você')}</p>
      {!isOwn && coins !== undefined && (
        <p className={styles.coins}>
          <OrvikCoinMark size={18} />
          {tr('+ {0} OrvikCoin', [orvikCoinLabel(coins)])}
        </p>
      )}
    </div>
  );
}

const endReasonTexts: Record<string, string> = {
  rejected: 'Chamada recusada',
  timeout: 'Chamada não atendida',
  missed: 'Chamada não atendida',
  no_answer: 'Chamada não atendida',
  disconnected: 'Chamada interrompida',
};

function CallRecord({ message }: { message: ChatMessage }) {
  const tr = useTr();
  const { call, preview } = message;
  const reason = jsonText(call.endedReason) ?? '';
  const seconds = jsonInt(call.durationSeconds);
  const ending = lookUp(endReasonTexts, reason) ?? (seconds < 1 ? 'Chamada encerrada' : undefined);
  return (
    <div className={styles.row}>
      <span className={styles.callIcon}>{call.kind === 'video' ? <Videocam /> : <Phone />}</span>
      <div>
        <p className={styles.name}>{preview}</p>
        <p className={styles.detail}>{ending ? tr(ending) : tr('Duração {0}', [minutesAndSeconds(seconds)])}</p>
      </div>
    </div>
  );
}
