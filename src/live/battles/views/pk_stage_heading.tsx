/*
 * Draws the strip above a shared live: both hosts with their viewer counts, a badge for the kind
 * of live, the clock and the leave button. The heading selects the room and its duo partner from
 * the controller and renders nothing until both exist. The badge and the clock make their own
 * selections from the same controller, so a tick of the clock changes no value that the heading
 * itself selects. The callbacks are passed down to the hosts' parts, where a missing one turns a
 * pressable area into plain text.
 */
import Close from '@mui/icons-material/CloseRounded';
import Eye from '@mui/icons-material/VisibilityRounded';
import { minutesAndSeconds } from '../../../i18n/clock_time.ts';
import { useTr } from '../../../i18n/locale.ts';
import { LiveAvatar } from '../../../people/live_avatar.tsx';
import { SvipName } from '../../../svip/svip_name.tsx';
import { IconButton, PressArea } from '../../../toolkit/button.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import type { LiveRoom } from '../../room/live_room.ts';
import styles from './pk_stage_heading.module.css';

interface PkStageHeadingProps {
  controller: LiveController;
  /** Leaves the live. Without it there is no such button. */
  onLeave?: () => void;
  /** Opens the list of viewers. */
  onViewers?: () => void;
  /**
   * Receives the host's id. It isn't called for an anonymous host, whose name and portrait get no
   * press handler.
   */
  onProfile?: (personId: string) => void;
  /**
   * Shrinks the portraits from 36 to 30 and sets `data-compact` for the style sheet.
   */
  compact?: boolean;
  /** Whether portrait frames are animated. */
  animate: boolean;
}

/** The clock is highlighted for these last seconds. */
const closing = 10;

/** The hosts of both lives, the current one first, and the time left in a round. */
export function PkStageHeading({ controller, onLeave, onViewers, onProfile, compact, animate }: PkStageHeadingProps) {
  const tr = useTr();
  const room = useSelect(controller, (controller) => controller.room);
  const partner = useSelect(controller, ({ features }) => features.battles.duoPartner);
  const isHost = useSelect(controller, ({ isHosting }) => isHosting);
  // This return has to stay below the hooks, which React needs to run in the same order in each
  // render.
  if (!room || !partner) return null;
  // What both hosts have in common. `onViewers` is left out and passed to the current room alone,
  // so the partner's viewer count can't be pressed.
  const creator = { controller, onProfile, animate, size: compact ? 30 : 36 };
  return (
    <div className={styles.heading} data-compact={compact || undefined}>
      <div className={styles.creators}>
        <Creator {...creator} room={room} onViewers={onViewers} />
        <Creator {...creator} room={partner} isRival />
      </div>
      <div className={styles.middle}>
        <Mode controller={controller} />
        <span className={styles.divider} />
        <Clock controller={controller} />
        {onLeave && (
          <IconButton
            className={styles.leave}
            title={isHost ? tr('Encerrar transmissão') : tr('Sair da live')}
            aria-label={isHost ? tr('Encerrar transmissão') : tr('Sair da live')}
            onClick={onLeave}
          >
            <Close />
          </IconButton>
        )}
      </div>
    </div>
  );
}

function Mode({ controller }: { controller: LiveController }) {
  const tr = useTr();
  // The comparison turns a missing battle into `false`, so the label and the `key` below depend on
  // a plain boolean. When it flips, the new key makes React replace the badge, which restarts a
  // CSS animation on it.
  const isActive = useSelect(controller, ({ features }) => features.battles.pk?.active === true);
  return (
    <span
      key={String(isActive)}
      role="img"
      className={styles.mode}
      data-active={isActive}
      aria-label={isActive ? tr('Batalha PK') : tr('Live em dupla')}
    >
      {isActive ? 'PK' : tr('DUPLA')}
    </span>
  );
}

function Clock({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const isActive = useSelect(controller, ({ features }) => features.battles.pk?.active === true);
  const seconds = useSelect(controller, ({ features }) => features.battles.pkSeconds);
  // The visible text and the spoken label are chosen together, so that they can't disagree.
  // Without an active battle both say that the live is on. With 1 second left the label takes the
  // singular, and at 0 the battle is still active but its result is being counted.
  const [text, label] = !isActive
    ? [tr('Ao vivo'), tr('Ao vivo juntos')]
    : seconds > 0
      ? [minutesAndSeconds(seconds), tr(seconds === 1 ? '{0} segundo restante' : '{0} segundos restantes', [seconds])]
      : [tr('Apurando'), tr('Apurando resultado')];
  // True from 10 down to 1. At 0 the highlight ends, because the text is then no longer a number.
  const isClosing = isActive && seconds > 0 && seconds <= closing;
  return (
    <span role="timer" className={styles.clock} data-testid="pk-stage-timer" aria-label={label}>
      {/* The `key` restarts the animation in each of the last seconds. */}
      <span key={isClosing ? seconds : undefined} className={isClosing ? styles.closing : undefined}>
        {text}
      </span>
    </span>
  );
}

interface CreatorProps extends Pick<PkStageHeadingProps, 'controller' | 'onViewers' | 'onProfile' | 'animate'> {
  room: LiveRoom;
  size: number;
  isRival?: boolean;
}

function Creator({ controller, room, size, isRival, onViewers, onProfile, animate }: CreatorProps) {
  const tr = useTr();
  const { host, viewerCount } = room;
  // One handler for the portrait and the name, so that both are pressable or neither is. Without
  // it the name is put in a `bdi`, which keeps a name in the other writing direction from
  // reordering the text around it.
  const open = onProfile && !host.anonymous ? () => onProfile(host.id) : undefined;
  const name = <SvipName api={controller.api} userId={host.id} name={host.name} />;
  const watching = (
    <>
      <Eye className={styles.eye} />
      <span className={styles.count}>{tr('{0} assistindo', [viewerCount])}</span>
    </>
  );
  return (
    <div className={styles.creator} data-rival={isRival}>
      <span className={styles.portrait}>
        <LiveAvatar api={controller.api} person={host} size={size} animate={animate} onPress={open} />
      </span>
      <div className={styles.words}>
        {open ? (
          <PressArea className={styles.name} onClick={open}>
            {name}
          </PressArea>
        ) : (
          <bdi className={styles.name}>{name}</bdi>
        )}
        {onViewers ? (
          <PressArea className={styles.watching} onClick={onViewers}>
            {watching}
          </PressArea>
        ) : (
          <span className={styles.watching}>{watching}</span>
        )}
      </div>
    </div>
  );
}
