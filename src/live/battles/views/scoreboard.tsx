/*
 * Shows the score of a battle as two counting numbers and a bar that is split between the sides.
 * The scoreboard derives the points, the leader and the current room's share from the visible
 * battle and passes them down. The bar animates outside React: the share drives a notifier, and
 * the painter reads the notifier and repaints when it changes. A render is thus needed for a new
 * score, but not for the steps in between.
 */
import Bolt from '@mui/icons-material/BoltRounded';
import { type CSSProperties, useEffect, useMemo, useRef } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { ValueNotifier } from '../../../toolkit/notifier.ts';
import { PaintedCover, type Painter } from '../../../toolkit/painting.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { diamondLabel } from '../../../widgets/money.ts';
import type { LiveController } from '../../room/live_controller.ts';
import { CountingPoints } from './counting_points.tsx';
import { scoreBarArt } from './score_bar_art.ts';
import styles from './scoreboard.module.css';
import { useAnimatedValue } from './use_animated_value.ts';

/**
 * Milliseconds in which the split moves to a new share.
 */
const pullingTime = 650;
/** The smallest share of the bar, so that the side that is behind stays visible. */
const minShare = 0.015;

/** The points of both sides and the score bar between them. */
export function PkScoreboard({ controller }: { controller: LiveController }) {
  const room = useSelect(controller, (controller) => controller.room?.id);
  const pk = useSelect(controller, ({ features }) => features.battles.visiblePk);
  // A finished battle keeps its scoreboard for as long as the controller has it as the visible
  // one. Any other inactive status hides it.
  if (!pk || room === undefined || !(pk.active || pk.status === 'finished')) return null;
  const own = pk.scoreFor(room);
  const rival = pk.scoreFor(pk.otherRoom(room).id);
  const leader = own === rival ? 0 : own > rival ? 1 : -1;
  // Limits the share to 0.015 to 0.985. A side without points would have a share of 0 and vanish
  // from the bar.
  const fraction = Math.min(Math.max(pk.fractionFor(room), minShare), 1 - minShare);
  return (
    <div className={styles.board} data-testid="pk-scoreboard">
      <div className={styles.scores}>
        <Score value={own} leading={leader > 0} />
        <span className={styles.versus}>VS</span>
        <Score value={rival} leading={leader < 0} isRival />
      </div>
      <Track key={pk.id} fraction={fraction} leader={leader} />
    </div>
  );
}

function Score({ value, leading, isRival }: { value: bigint; leading: boolean; isRival?: boolean }) {
  const tr = useTr();
  const points = diamondLabel(value);
  return (
    <span
      role="img"
      className={styles.score}
      style={{ '--length': points.length } as CSSProperties}
      data-rival={isRival}
      data-leading={leading}
      aria-label={tr(value === 1n ? '{0} ponto' : '{0} pontos', [points])}
    >
      {leading && <Bolt className={styles.bolt} />}
      <CountingPoints value={value} />
    </span>
  );
}

function Track({ fraction, leader }: { fraction: number; leader: number }) {
  // Matches the start value passed below, so the bar opens in the middle and slides to the real
  // share. The `key` on this component repeats that for each new battle.
  const split = useMemo(() => new ValueNotifier(0.5), []);
  useAnimatedValue(
    fraction,
    pullingTime,
    (from, to, part) => from + (to - from) * part,
    (now) => {
      split.value = now;
    },
    0.5,
  );
  // Rebuilt when the leader changes, since the glow depends on it. The split isn't a dependency:
  // it is read from the notifier at each paint.
  const painter = useMemo((): Painter => {
    const track = scoreBarArt(leader);
    return {
      ...track,
      paint: (context, width, height) => track.paint(context, width, height, split.value),
      onChange: (repaint) => split.subscribe(repaint),
    };
  }, [leader, split]);
  const bar = useRef<HTMLDivElement>(null);
  const before = useRef(fraction);
  // The bar jolts towards the side that loses ground.
  useEffect(() => {
    // The first run finds no difference, so the bar doesn't jolt when it appears. The old share is
    // replaced before the early return, so each gain is measured from the share just before it.
    const gain = fraction - before.current;
    before.current = fraction;
    if (Math.abs(gain) < 0.02 || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    // A gain of 0.1 moves the bar 3.4 pixels to the right, then about 1.1 back to the left. The
    // distance is capped at 6 pixels, and a loss gives the same movement mirrored.
    const far = Math.sign(gain) * Math.min(2 + Math.abs(gain) * 14, 6);
    bar.current?.animate({ translate: ['0', `${far}px`, `${-far / 3}px`, '0'] }, { duration: 420, easing: 'ease-out' });
  }, [fraction]);
  return (
    <div ref={bar} className={styles.track}>
      <PaintedCover painter={painter} />
    </div>
  );
}
