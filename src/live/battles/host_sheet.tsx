/*
 * Lets a host invite another live to a timed battle, answer or withdraw an invitation, and leave a
 * duo. `PkControlSheet` creates a `HostSheetState` for the actions, the candidates and the errors,
 * while the battle itself is read from the controller. An unfinished battle shows its opponent and
 * the possible answers; otherwise the sheet offers durations and candidates, and the way out of a
 * duo. Buttons call the state object, which calls `onDone` to close the sheet once a round has
 * begun or the duo is over.
 */
import Bolt from '@mui/icons-material/BoltRounded';
import Split from '@mui/icons-material/CallSplitRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { useEffect, useId, useState } from 'react';
import { type PkDuration, pkDurations } from '../../../contract/request_limits.ts';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { LiveAvatar } from '../../people/live_avatar.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { ChoiceChips } from '../../widgets/choice.tsx';
import type { LiveController } from '../room/live_controller.ts';
import type { LiveRoom } from '../room/live_room.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import styles from './host_sheet.module.css';
import { HostSheetState } from './host_sheet_state.ts';
import type { PkBattle } from './pk_battle.ts';
import { PkNews } from './views/invitation_and_result.tsx';

/** Opens the sheet in which a host sends and answers battle invitations and leaves a duo. */
export async function openBattleControls(page: RoomPage): Promise<void> {
  const { controller } = page;
  // Outside a running live of the host's own, the promise resolves at once and no sheet appears. A
  // room that isn't known yet doesn't stop the sheet from opening.
  if (!controller.isHosting || !controller.isOpen || controller.room?.ended) return;
  page.dismissChatFocus();
  await page.openSheet((route) => <PkControlSheet controller={controller} onDone={() => route.close()} />, {
    showsInvitations: true,
  });
}

interface PkControlSheetProps {
  controller: LiveController;
  onDone: () => void;
}

function PkControlSheet({ controller, onDone }: PkControlSheetProps) {
  const tr = useTr();
  const [sheet, setSheet] = useState<HostSheetState>();
  // The constructor subscribes and starts loading, so it runs in an effect whose cleanup disposes
  // of it, not during render. The first render therefore has no `sheet`, hence the checks below. A
  // change of `controller` or of the identity of `onDone` replaces the object, and with it the
  // chosen duration and the idempotency key of an unfinished invitation.
  useEffect(() => {
    const sheet = new HostSheetState(controller, onDone);
    setSheet(sheet);
    return () => sheet.dispose();
  }, [controller, onDone]);
  const pk = useSelect(controller, ({ features }) => features.battles.pk);
  const inDuo = useSelect(controller, ({ features }) => features.battles.inDuo);
  const roomId = useSelect(controller, (controller) => controller.room?.id ?? '');
  // Both hosts see the same pending battle, and the invited one is its `opponent`. If room A
  // invites room B, the host of B gets the buttons to answer, and the host of A the one to cancel.
  const isInvited = pk?.pending === true && pk.opponent.id === roomId;
  // The comparison with `false` matters: without a battle the value is `undefined`, which must
  // lead to the choice of a new one, just as a finished battle does.
  const isUnderWay = pk?.terminal === false;
  // The battle is tested before the duo because both can hold at once, and the battle is the more
  // specific state.
  const title = pk?.active
    ? tr('A energia é de vocês.')
    : isInvited
      ? tr('Um convite para o palco.')
      : inDuo
        ? tr('Continuem juntos.')
        : tr('Encontre seu próximo PK.');
  return (
    <div className={styles.sheet}>
      <PkNews controller={controller} />
      <header>
        <p className={styles.eyebrow}>{tr('DOIS CRIADORES. UM ENCONTRO.')}</p>
        <h2 className={styles.title}>{title}</h2>
        <p className={styles.intro}>{introduction(tr, pk, isInvited, inDuo)}</p>
      </header>
      {sheet && isUnderWay && (
        <UnderWay controller={controller} sheet={sheet} pk={pk} isInvited={isInvited} roomId={roomId} />
      )}
      {sheet && !isUnderWay && <Choice controller={controller} sheet={sheet} />}
      {sheet && inDuo && !isUnderWay && <LeaveDuo controller={controller} sheet={sheet} />}
      {sheet && <ErrorNotice sheet={sheet} />}
    </div>
  );
}

type Tr = ReturnType<typeof useTr>;

/**
 * Uses the same order as the title. A finished battle is neither active nor pending, so it falls
 * through to the last two texts, which invite to a new round.
 */
function introduction(tr: Tr, pk: PkBattle | undefined, isInvited: boolean, inDuo: boolean): string {
  if (pk?.active) {
    return tr('Sua live continua. Os presentes enviados a cada criador somam pontos até o relógio encerrar.');
  }
  if (pk?.pending) {
    const how = isInvited ? tr('Você foi convidado') : tr('Convite enviado');
    return tr('{0} para {1} minutos lado a lado. Cada diamante recebido vale 1 ponto.', [how, pk.minutes]);
  }
  if (inDuo) {
    return tr('A live dupla continua. Convide para uma nova rodada de 3, 5 ou 10 minutos quando vocês quiserem.');
  }
  return tr('Escolha o tempo e convide alguém que já está ao vivo. Cada diamante recebido vale 1 ponto.');
}

interface PartProps {
  controller: LiveController;
  sheet: HostSheetState;
}

/** Disables all buttons while a request is in flight. */
const useBusy = (controller: LiveController) => useSelect(controller, ({ features }) => features.battles.pkBusy);

interface UnderWayProps extends PartProps {
  pk: PkBattle;
  isInvited: boolean;
  roomId: string;
}

/**
 * Rendered while `pk` isn't terminal, for the inviting and the invited host alike.
 */
function UnderWay({ controller, sheet, pk, isInvited, roomId }: UnderWayProps) {
  const tr = useTr();
  const busy = useBusy(controller);
  // Only the text of a pending invitation shows these seconds: the time the invited host has left
  // to respond, or the other host to accept. An active round shows its agreed minutes instead.
  const seconds = useSelect(controller, ({ features }) => features.battles.pkSeconds);
  const { minutes } = pk;
  // Takes the host's own room id, so that the card names the other host on both sides.
  const { host } = pk.otherRoom(roomId);
  // The outlined button of a pending battle has two meanings: the invited host declines with
  // `respond(false)`, the inviting host withdraws with `cancel()`. Once the round is active, just
  // the note remains, so this sheet offers no way to stop a round early.
  return (
    <>
      <div className={styles.card}>
        <Bolt className={styles.bolt} />
        <div>
          <strong dir="auto">{host.name}</strong>
          <span>
            {pk.active
              ? tr('PK de {0} minutos em andamento', [minutes])
              : tr('{0} minutos · {1}s para {2}', [minutes, seconds, isInvited ? tr('responder') : tr('aceitar')])}
          </span>
        </div>
      </div>
      {isInvited && (
        <Button
          className="appears-unasked"
          variant="contained"
          fullWidth
          startIcon={<Bolt />}
          disabled={busy}
          onClick={() => void sheet.respond(true)}
        >
          {tr('Aceitar e começar PK')}
        </Button>
      )}
      {pk.pending && (
        <Button
          className="appears-unasked"
          variant="outlined"
          fullWidth
          disabled={busy}
          onClick={() => void (isInvited ? sheet.respond(false) : sheet.cancel())}
        >
          {isInvited ? tr('Agora não') : tr('Cancelar convite')}
        </Button>
      )}
      {pk.active && (
        <p className={styles.note}>
          {tr(
            'A rodada termina no tempo combinado. Depois vocês podem repetir o PK ou continuar conversando. Você ainda pode encerrar sua própria transmissão.',
          )}
        </p>
      )}
    </>
  );
}

function Choice({ controller, sheet }: PartProps) {
  const tr = useTr();
  const busy = useBusy(controller);
  const duration = useSelect(sheet, ({ duration }) => duration);
  const loading = useSelect(sheet, ({ loading }) => loading);
  // During a duo the `candidates` getter returns a new array with the partner on each read.
  // Comparing by identity would see a change every time, so the elements are compared.
  const candidates = useSelect(sheet, ({ candidates }) => candidates, sameShallow);
  // The chips work with strings, so a duration goes in as `180`, is labelled with 180 / 60 = 3
  // minutes, and is turned back into a number when chosen. Refreshing depends on `loading` instead
  // of `busy`, and rows stay visible meanwhile. The empty note needs a loaded list of length 0;
  // after a failed first load `candidates` is undefined, and neither rows nor the note appear.
  return (
    <>
      <section className={styles.part}>
        <h3>{tr('DURAÇÃO DA BATALHA')}</h3>
        <ChoiceChips<`${PkDuration}`>
          label={tr('DURAÇÃO DA BATALHA')}
          options={pkDurations.map((seconds) => [`${seconds}`, tr('{0} min', [seconds / 60])] as const)}
          current={`${duration}`}
          disabled={busy}
          onChoose={(seconds) => sheet.chooseDuration(Number(seconds) as PkDuration)}
        />
      </section>
      <section className={styles.part}>
        <div className={styles.next}>
          <h3>{tr('Seu próximo encontro')}</h3>
          {loading && <Spinner size={18} aria-label={tr('Carregando')} />}
          <IconButton
            edge="end"
            title={tr('Atualizar criadores')}
            aria-label={tr('Atualizar criadores')}
            disabled={loading}
            onClick={() => void sheet.load()}
          >
            <Refresh />
          </IconButton>
        </div>
        {!loading && candidates?.length === 0 && (
          <p className={styles.note}>
            {tr('Nenhum criador disponível agora. Você pode continuar sua live e tentar novamente daqui a pouco.')}
          </p>
        )}
        <ul className={styles.people}>
          {candidates?.map((room) => (
            <Candidate key={room.id} controller={controller} sheet={sheet} room={room} />
          ))}
        </ul>
      </section>
    </>
  );
}

function Candidate({ controller, sheet, room }: PartProps & { room: LiveRoom }) {
  const tr = useTr();
  const busy = useBusy(controller);
  // In a duo the only candidate is the partner, so the same `invite` call is labelled as a new
  // round.
  const inDuo = useSelect(controller, ({ features }) => features.battles.inDuo);
  // Links the button to the host's name. Its accessible name becomes its own text followed by the
  // host, so the buttons of different rows can be told apart by ear.
  const id = useId();
  return (
    <li className={`${styles.person} appears-unasked`}>
      <LiveAvatar api={controller.api} person={room.host} size={40} animate />
      <div>
        <strong id={`${id}-name`} dir="auto">
          {room.host.name}
        </strong>
        <span>
          {tr(room.category)} · {tr('{0} assistindo', [room.viewerCount])}
        </span>
      </div>
      <Button
        id={id}
        aria-labelledby={`${id} ${id}-name`}
        variant="outlined"
        size="small"
        disabled={busy}
        onClick={() => void sheet.invite(room)}
      >
        {inDuo ? tr('Nova rodada') : tr('Convidar')}
      </Button>
    </li>
  );
}

/**
 * Offered between rounds only, since the parent hides it while a battle is under way. The sheet
 * closes after `leaveDuo` only if the duo has really ended; after a failure it stays open and
 * shows the error.
 */
function LeaveDuo({ controller, sheet }: PartProps) {
  const tr = useTr();
  const busy = useBusy(controller);
  return (
    <div className={`${styles.part} appears-unasked`}>
      <Button variant="outlined" fullWidth startIcon={<Split />} disabled={busy} onClick={() => void sheet.leaveDuo()}>
        {tr('Sair somente da live dupla')}
      </Button>
      <p className={styles.note}>{tr('Sua transmissão individual continua normalmente.')}</p>
    </div>
  );
}

function ErrorNotice({ sheet }: { sheet: HostSheetState }) {
  const error = useSelect(sheet, ({ error }) => error);
  // The paragraph stays mounted without an error, because screen readers announce text put into an
  // existing alert region more reliably than a region that arrives together with its text.
  return (
    <p role="alert" className={styles.error}>
      <Retranslated text={error} />
    </p>
  );
}
