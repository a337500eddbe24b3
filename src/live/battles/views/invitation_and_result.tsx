import Bolt from '@mui/icons-material/BoltRounded';
import Close from '@mui/icons-material/CloseRounded';
import Trophy from '@mui/icons-material/EmojiEventsRounded';
import { useTr } from '../../../i18n/locale.ts';
import { Button, IconButton } from '../../../toolkit/button.tsx';
import { useAnnouncement } from '../../../toolkit/use_announcement.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { VisuallyHidden } from '../../../toolkit/visually_hidden.tsx';
import { diamondLabel } from '../../../widgets/money.ts';
import type { LiveController } from '../../room/live_controller.ts';
import type { PkBattle } from '../pk_battle.ts';
import styles from './invitation_and_result.module.css';

interface PkStatusPanelProps {
  controller: LiveController;
  /** Opens the host's battle sheet. */
  onOpen: () => void;
}

/** The battle whose invitation or result is shown between rounds. Only hosts see invitations. */
function announcedBattle({ features, isHosting, room }: LiveController): PkBattle | undefined {
  const pk = features.battles.visiblePk;
  if (!pk || !room || pk.active) return undefined;
  // A cancelled battle without `endsAt` was an invitation that was withdrawn.
  const hadRound = pk.status === 'finished' || (pk.status === 'cancelled' && pk.endsAt !== undefined);
  return isHosting || hadRound ? pk : undefined;
}

/**
 * Announces invitations, results and new rounds to screen readers, also while the panel is hidden with the controls.
 * Sheets in which hosts see battles have their own announcement, because screen readers skip what lies below a sheet.
 */
export function PkNews({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const roomId = useSelect(controller, (controller) => controller.room?.id ?? '');
  const round = useSelect(controller, ({ features: { battles } }) => (battles.pk?.active ? battles.pk : undefined));
  const pk = useAnnouncement(useSelect(controller, announcedBattle) ?? round);
  return <VisuallyHidden role="status">{pk && headline(tr, pk, roomId)}</VisuallyHidden>;
}

/** The invitation again, at the top of a sheet that covers the panel: it expires after half a minute. */
export function SheetInvitation({ controller, onOpen }: PkStatusPanelProps) {
  const isInvited = useSelect(controller, ({ features, isHosting, room }) => {
    const { pk } = features.battles;
    return isHosting && pk?.pending === true && pk.opponent.id === room?.id;
  });
  return (
    <>
      <PkNews controller={controller} />
      {isInvited && (
        <div className={styles.inSheet}>
          <PkStatusPanel controller={controller} onOpen={onOpen} />
        </div>
      )}
    </>
  );
}

/** Shows an open invitation or the result of the last battle. */
export function PkStatusPanel({ controller, onOpen }: PkStatusPanelProps) {
  const tr = useTr();
  const roomId = useSelect(controller, (controller) => controller.room?.id ?? '');
  const pk = useSelect(controller, announcedBattle);
  const isHost = useSelect(controller, ({ isHosting }) => isHosting);
  const inDuo = useSelect(controller, ({ features }) => features.battles.inDuo);
  if (!pk) return null;
  const isInvited = pk.pending && pk.opponent.id === roomId;
  const action = isInvited
    ? tr('Ver convite')
    : pk.pending
      ? tr('Acompanhar convite')
      : tr('Continuar em dupla · novo PK');
  const hasWinner = pk.status === 'finished' && !pk.isTie;
  return (
    <section className={styles.panel} data-testid="pk-status-panel" data-won={hasWinner || undefined}>
      {pk.pending ? <Bolt className={styles.mark} /> : <Trophy className={styles.mark} />}
      <div className={styles.texts}>
        <strong>{headline(tr, pk, roomId)}</strong>
        <span>{pk.pending ? <Waiting controller={controller} pk={pk} /> : outcome(tr, pk, roomId)}</span>
      </div>
      {pk.terminal && (
        <IconButton
          className={styles.close}
          title={tr('Fechar resultado do PK')}
          aria-label={tr('Fechar resultado do PK')}
          onClick={() => controller.features.battles.dismissPkResult()}
        >
          <Close />
        </IconButton>
      )}
      {(pk.pending || (isHost && inDuo)) && (
        <Button className={styles.action} variant="outlined" size="small" fullWidth onClick={onOpen}>
          {action}
        </Button>
      )}
    </section>
  );
}

type Tr = ReturnType<typeof useTr>;

function headline(tr: Tr, pk: PkBattle, roomId: string): string {
  const other = pk.otherRoom(roomId).host.name;
  if (pk.active) return tr('PK de {0} minutos em andamento', [pk.minutes]);
  if (pk.pending) {
    return pk.opponent.id === roomId ? tr('{0} convidou você', [other]) : tr('Convite enviado para {0}', [other]);
  }
  if (pk.status === 'declined') return tr('O convite não foi aceito.');
  if (pk.status === 'expired') return tr('O tempo do convite terminou.');
  if (pk.status !== 'finished') return tr('A batalha foi encerrada.');
  if (pk.isTie) return tr('Um encontro em equilíbrio.');
  const winner = pk.winnerRoomId === pk.challenger.id ? pk.challenger : pk.opponent;
  return tr('{0} venceu o PK!', [winner.host.name]);
}

/** The points in the order of the score bar: the current live first. */
function outcome(tr: Tr, pk: PkBattle, roomId: string): string {
  if (pk.status !== 'finished') return tr('A transmissão continua normalmente.');
  const points = [roomId, pk.otherRoom(roomId).id].map((id) => diamondLabel(pk.scoreFor(id)));
  return tr('{0} × {1} pontos. Obrigado por fazer parte.', points);
}

function Waiting({ controller, pk }: { controller: LiveController; pk: PkBattle }) {
  const tr = useTr();
  const seconds = useSelect(controller, ({ features }) => features.battles.pkSeconds);
  return <>{tr('{0} minutos · 1 diamante = 1 ponto · {1}s para responder', [pk.minutes, seconds])}</>;
}
