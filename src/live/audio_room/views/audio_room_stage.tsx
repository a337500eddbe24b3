/*
 * Draws up to four speakers as a list and fits their portraits to the space it gets. A resize
 * observer measures the list, and the result returns as a portrait size and a scale, which style
 * the list and size each avatar. Each speaker combines the flags of the seat with the live voice
 * levels to choose an icon and a status text.
 */
import GraphicEq from '@mui/icons-material/GraphicEqRounded';
import Mic from '@mui/icons-material/MicNoneRounded';
import MicOff from '@mui/icons-material/MicOffRounded';
import WifiOff from '@mui/icons-material/WifiOffRounded';
import { type CSSProperties, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { LiveAvatar } from '../../../people/live_avatar.tsx';
import type { LivePerson } from '../../../people/live_person.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { VisuallyHidden } from '../../../toolkit/visually_hidden.tsx';
import type { LiveController } from '../../room/live_controller.ts';
import type { AudioRoomSeat } from '../seats_and_requests.ts';
import styles from './audio_room_stage.module.css';
import { isSpeaking, VoiceRing } from './voice_ring.tsx';

interface AudioRoomStageProps {
  controller: LiveController;
  seats: readonly AudioRoomSeat[];
  onPerson: (person: LivePerson) => void;
}

/** The speakers of an audio room: one in the middle, two side by side, three or four in two rows. */
export function AudioRoomStage({ controller, seats, onPerson }: AudioRoomStageProps) {
  const stage = useRef<HTMLUListElement>(null);
  // `measure` plans for at most two rows of two, so a fifth speaker would have no space reserved.
  const shown = seats.slice(0, 4);
  const { size, scale } = useFit(stage, shown.length);
  return (
    <ul
      ref={stage}
      className={styles.stage}
      data-testid={`audio-stage-${shown.length}`}
      data-count={shown.length}
      style={{ '--avatar': `${size}px`, scale } as CSSProperties}
    >
      {shown.map((seat) => (
        <Speaker key={seat.user.id} controller={controller} seat={seat} size={size} onPerson={onPerson} />
      ))}
    </ul>
  );
}

/**
 * Returns the largest portrait size that fits with names below, and a scale below 1 where even the smallest doesn't
 * fit.
 */
function useFit(stage: React.RefObject<HTMLElement | null>, count: number) {
  // Used until the first measurement. 136 and 94 are also the upper limits in `measure`.
  const [fit, setFit] = useState({ size: count === 1 ? 136 : 94, scale: 1 });
  const measure = useCallback(
    (width: number, height: number) => {
      const rows = count <= 2 ? 1 : 2;
      const columns = count === 1 ? 1 : 2;
      const tile = (Math.min(width, count === 1 ? 360 : 600) - (columns - 1) * 14) / columns;
      // Height of the texts under a portrait, which grows with the root font size: at 16px it is 2
      // * 16 * 0.8125 + 27 = 53.
      const labels = 2 * Number.parseFloat(getComputedStyle(document.documentElement).fontSize) * 0.8125 + 27;
      const high = (height - (rows - 1) * 18) / rows - labels - 16;
      // The minimum of 30 wins over the space available. Four speakers in a height of 200 leave
      // (200 - 18) / 2 - 53 - 16 = 22, so the size is 30. They then need 2 * 99 + 18 = 216, and
      // the scale becomes 200 / 216, about 0.93.
      const size = Math.round(Math.max(30, Math.min(count === 1 ? 136 : 94, tile - 36, high)));
      const needed = rows * (size + labels + 16) + (rows - 1) * 18;
      setFit({ size, scale: Math.min(1, height / needed) });
    },
    [count],
  );
  // A new `count` creates a new `measure` and thus a new observer. Observing reports the current
  // box once, so the size is updated even if the list itself keeps its dimensions. The scale
  // doesn't change the measured box, as transforms don't affect `contentRect`.
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => measure(entry!.contentRect.width, entry!.contentRect.height));
    observer.observe(stage.current!);
    return () => observer.disconnect();
  }, [stage, measure]);
  return fit;
}

interface SpeakerProps extends Pick<AudioRoomStageProps, 'controller' | 'onPerson'> {
  seat: AudioRoomSeat;
  size: number;
}

function Speaker({ controller, seat, size, onPerson }: SpeakerProps) {
  const tr = useTr();
  const { user, isHost, microphoneEnabled, away } = seat;
  const { levels } = controller.features.seats.audio;
  // A muted seat never counts as speaking, whatever level is still stored, and a user without a
  // level counts as 0.
  const speaks = useSelect(levels, ({ value }) => microphoneEnabled && isSpeaking(value.get(user.id) ?? 0));
  // The order matters: a host who is away may still have the microphone marked as on.
  const [Icon, status] = away
    ? [WifiOff, tr('Aguardando conexão')]
    : speaks
      ? [GraphicEq, tr('Falando')]
      : microphoneEnabled
        ? [Mic, tr('Microfone ligado')]
        : [MicOff, tr('Microfone desligado')];
  return (
    <li
      className={styles.seat}
      data-testid={`audio-seat-${user.id}`}
      data-away={away || undefined}
      aria-label={`${user.name}, ${status}`}
    >
      <VoiceRing levels={levels} userId={user.id} enabled={microphoneEnabled}>
        <LiveAvatar api={controller.api} person={user} size={size} animate onPress={() => onPerson(user)} />
      </VoiceRing>
      <bdi className={styles.name} aria-hidden>
        {user.name}
      </bdi>
      <span className={styles.status} data-speaks={speaks} aria-hidden>
        <Icon />
        <span>{isHost && !away ? tr('Anfitrião') : status}</span>
      </span>
      {/* Listeners hear only silence, so the reason is announced to screen readers. */}
      <VisuallyHidden role="status">{away && `${user.name}: ${status}`}</VisuallyHidden>
    </li>
  );
}
