/*
 * Shows the host who holds a microphone and who is asking for one, and lets them remove a speaker
 * or answer a request. The sheet reads seats and requests from the seats feature of the page's
 * controller, and each button calls back into that feature. It keeps no copy of the lists, so a
 * row changes or leaves when that state does, not when a button is pressed. A failed call is
 * reported through `page.notice`. All rows share the feature's busy flag, so one action in flight
 * disables the buttons of every row.
 */
import Check from '@mui/icons-material/CheckRounded';
import Close from '@mui/icons-material/CloseRounded';
import PersonRemove from '@mui/icons-material/PersonRemoveRounded';
import { seatCount } from '../../../../contract/request_limits.ts';
import { useTr } from '../../../i18n/locale.ts';
import { IconButton, PressArea } from '../../../toolkit/button.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { RoomAvatar } from '../../shared/room_avatar.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import type { AudioRoomSeat, AudioSeatRequest } from '../seats_and_requests.ts';
import styles from './seats_sheet.module.css';

/** Opens the host's list of speakers and seat requests. */
export function openSeats(page: RoomPage): Promise<void> {
  page.dismissChatFocus();
  return page.openSheet(() => <SeatsSheet page={page} />, { compact: true });
}

function SeatsSheet({ page }: { page: RoomPage }) {
  const tr = useTr();
  // Both lists are taken from one state object, so the `isFull` given to each request is computed
  // from the same seats that are drawn above it. The host's own entry counts too if it is in
  // `seats`.
  const { seats, requests } = useSelect(page.controller, ({ features }) => features.seats.state);
  return (
    <div className={styles.sheet}>
      <h2>{tr('Microfones da sala')}</h2>
      <ul className={styles.people}>
        {seats.map((seat) => (
          <Seated key={seat.user.id} page={page} seat={seat} />
        ))}
      </ul>
      <h3>{tr('Pedidos para falar')}</h3>
      {requests.length === 0 && <p className={styles.nobody}>{tr('Nenhuma solicitação no momento.')}</p>}
      <ul className={styles.people}>
        {requests.map((request) => (
          <Waiting key={request.id} page={page} request={request} isFull={seats.length >= seatCount} />
        ))}
      </ul>
    </div>
  );
}

const useBusy = ({ controller }: RoomPage) => useSelect(controller, ({ features }) => features.seats.isBusy);

function Seated({ page, seat: { user, isHost } }: { page: RoomPage; seat: AudioRoomSeat }) {
  const tr = useTr();
  const busy = useBusy(page);
  const { openSafety } = page.actions;
  // The rejection is handled here, so the `void` in the click handler can't leave an unhandled one
  // behind.
  const remove = () =>
    page.controller.features.seats.removeFromSeat(user.id).catch((error: unknown) => page.notice(error));
  const person = (
    <>
      <RoomAvatar page={page} person={user} size={38} />
      <span className={styles.texts}>
        <strong dir="auto">{user.name}</strong>
        <span>{isHost ? tr('Anfitrião') : tr('Participante')}</span>
      </span>
    </>
  );
  // The host's row is plain: without the press area and the remove button, hosts can neither open
  // the safety options on themselves nor take themselves off the microphone here.
  if (isHost) return <li className={styles.person}>{person}</li>;
  return (
    <li className={styles.person}>
      <PressArea className={styles.open} onClick={() => openSafety({ person: user })}>
        {person}
      </PressArea>
      <IconButton
        title={tr('Retirar do microfone')}
        aria-label={`${tr('Retirar do microfone')}: ${user.name}`}
        disabled={busy}
        onClick={() => void remove()}
      >
        <PersonRemove />
      </IconButton>
    </li>
  );
}

/**
 * `isFull` blocks accepting but not refusing, so the host can still clear the queue while all
 * seats are taken. Accepting becomes possible again as soon as the seats fall below `seatCount`.
 */
function Waiting({ page, request, isFull }: { page: RoomPage; request: AudioSeatRequest; isFull: boolean }) {
  const tr = useTr();
  const busy = useBusy(page);
  const { id, user } = request;
  const review = (accept: boolean) =>
    void page.controller.features.seats.reviewRequest(id, accept).catch((error: unknown) => page.notice(error));
  return (
    <li className={styles.person}>
      <RoomAvatar page={page} person={user} size={34} />
      <strong className={styles.texts} dir="auto">
        {user.name}
      </strong>
      <IconButton
        title={tr('Recusar')}
        aria-label={`${tr('Recusar')}: ${user.name}`}
        disabled={busy}
        onClick={() => review(false)}
      >
        <Close />
      </IconButton>
      <IconButton
        className={styles.accept}
        title={tr('Aceitar')}
        aria-label={`${tr('Aceitar')}: ${user.name}`}
        disabled={busy || isFull}
        onClick={() => review(true)}
      >
        <Check />
      </IconButton>
    </li>
  );
}
