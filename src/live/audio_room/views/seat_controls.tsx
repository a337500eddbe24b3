import CallEnd from '@mui/icons-material/CallEndRounded';
import Call from '@mui/icons-material/CallRounded';
import ChatBubble from '@mui/icons-material/ChatBubbleOutlineRounded';
import Groups from '@mui/icons-material/GroupsRounded';
import MicOff from '@mui/icons-material/MicOffRounded';
import Mic from '@mui/icons-material/MicRounded';
import MoreHoriz from '@mui/icons-material/MoreHorizRounded';
import QueueMusic from '@mui/icons-material/QueueMusicRounded';
import Schedule from '@mui/icons-material/ScheduleRounded';
import VolumeOff from '@mui/icons-material/VolumeOffRounded';
import VolumeUp from '@mui/icons-material/VolumeUpRounded';
import { seatCount } from '../../../../contract/request_limits.ts';
import { connectionFailure } from '../../../data/api_failure.ts';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { VisuallyHidden } from '../../../toolkit/visually_hidden.tsx';
import { CountBadge } from '../../../widgets/count_badge.tsx';
import { GlassButton } from '../../shared/glass_button.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { openMusic } from '../music/music_sheet.tsx';
import type { RoomSeats } from '../room_seats.ts';
import styles from './seat_controls.module.css';
import { openSeats } from './seats_sheet.tsx';

/** The buttons of an audio room: microphone, seat request and sound, and for the host also guests and music. */
export function SeatControls({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller, actions } = page;
  const isHost = useSelect(controller, ({ isHosting }) => isHosting);
  return (
    <div className={styles.controls} data-testid="audio-room-controls">
      <Microphone page={page} />
      {isHost ? <HostControls page={page} /> : <GuestControls page={page} />}
      <GlassButton icon={MoreHoriz} label={tr('Mais')} onPress={actions.openMore} />
    </div>
  );
}

function useOnSeat({ controller }: RoomPage): boolean {
  // A host's second window, or one that was reloaded, has no microphone in the room.
  return useSelect(controller, ({ isHosting, isSentFromHere, features }) =>
    isHosting ? isSentFromHere : features.seats.mySeat !== undefined,
  );
}

function Microphone({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller } = page;
  const isOn = useSelect(controller, ({ media }) => media.microphoneEnabled);
  if (!useOnSeat(page)) return null;
  return (
    <GlassButton
      icon={isOn ? Mic : MicOff}
      label={isOn ? tr('Desligar microfone') : tr('Ligar microfone')}
      onPress={() => controller.media.toggleMicrophone()}
    />
  );
}

function GuestControls({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller } = page;
  const onSeat = useOnSeat(page);
  const isPending = useSelect(controller, ({ features }) => features.seats.state.requestPending);
  // The back-end refuses seat requests from users who aren't in the room, as during a reconnect.
  const canRequest = useSelect(controller, ({ phase, features }) => phase === 'connected' && !features.seats.isBusy);
  const isHeard = useSelect(controller, ({ media }) => media.sound.enabled);
  const soundStarts = useSelect(controller, ({ media }) => media.sound.starting);
  const [icon, label] = onSeat
    ? ([CallEnd, tr('Sair do microfone')] as const)
    : isPending
      ? ([Schedule, tr('Solicitação enviada')] as const)
      : ([Call, tr('Pedir para falar')] as const);
  const place = useSelect(controller, ({ features, media }) => {
    if (onSeat && media.microphoneEnabled) return tr('Microfone ligado');
    return !isPending && features.seats.state.myRequest && tr('Microfone desligado');
  });
  const act = () =>
    changeSeat(controller.features.seats, onSeat).catch((error) => {
      // Shows no error about a seat after the user has left the room.
      if (controller.isOpen) page.notice(error);
    });
  return (
    <>
      {/* The host decides when the user gets or loses a seat, so changes are announced. */}
      <VisuallyHidden role="status">{place}</VisuallyHidden>
      <GlassButton
        icon={icon}
        label={label}
        // Otherwise, a double tap on the button that leaves the seat would ask for it again.
        className={onSeat ? '' : 'appears-unasked'}
        onPress={onSeat || canRequest ? () => void act() : undefined}
      />
      <GlassButton
        icon={isHeard ? VolumeUp : VolumeOff}
        label={isHeard ? tr('Desativar som') : tr('Ativar áudio')}
        onPress={soundStarts ? undefined : () => controller.media.sound.toggle()}
      />
    </>
  );
}

/** Leaves the seat or requests one. Rejects with the reason when no seat can be requested now. */
async function changeSeat(seats: RoomSeats, onSeat: boolean): Promise<void> {
  if (onSeat) return seats.leaveSeat();
  if (seats.state.requestPending) throw connectionFailure('Sua solicitação está aguardando o anfitrião.');
  if (seats.state.seats.length >= seatCount) {
    throw connectionFailure('Os quatro microfones estão ocupados. Tente novamente quando houver uma vaga.');
  }
  await seats.requestSeat();
}

function HostControls({ page }: { page: RoomPage }) {
  const tr = useTr();
  const requests = useSelect(page.controller, ({ features }) => features.seats.state.requests.length);
  const isCommenting = useSelect(page, ({ isCommenting }) => isCommenting);
  return (
    <>
      <GlassButton
        icon={ChatBubble}
        label={isCommenting ? tr('Fechar comentário') : tr('Comentar')}
        onPress={() => page.toggleCommenting()}
      />
      <GlassButton icon={QueueMusic} label={tr('Música e playlist')} onPress={() => void openMusic(page)} />
      <VisuallyHidden role="status">{requests > 0 && `${tr('Pedidos para falar')}: ${requests}`}</VisuallyHidden>
      <CountBadge count={requests}>
        <GlassButton icon={Groups} label={tr('Participantes e solicitações')} onPress={() => void openSeats(page)} />
      </CountBadge>
    </>
  );
}
