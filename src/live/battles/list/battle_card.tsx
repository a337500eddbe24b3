/*
 * Draws one listed battle as a card with both hosts, their points, a clock and a button that opens
 * a live. Scores, share and catalog entries come ready from the battle; the card itself works out
 * just who leads. The clock asks the controller for the remaining time every second, so it
 * advances without a refresh of the list.
 */
import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import Bolt from '@mui/icons-material/BoltRounded';
import { type CSSProperties, useId, useState } from 'react';
import { LiveCatalogImage } from '../../../discovery/cover_image.tsx';
import { openCatalogLive } from '../../../discovery/open_catalog_live.ts';
import { minutesAndSeconds } from '../../../i18n/clock_time.ts';
import { useTr } from '../../../i18n/locale.ts';
import type { LivePerson } from '../../../people/live_person.ts';
import { useApi, useSession } from '../../../scopes.tsx';
import { PressArea } from '../../../toolkit/button.tsx';
import { useNavigator } from '../../../toolkit/navigator.tsx';
import { usePolling } from '../../../toolkit/on_screen.ts';
import { Picture } from '../../../toolkit/picture.tsx';
import { diamondLabel } from '../../../widgets/money.ts';
import { CountingPoints } from '../views/counting_points.tsx';
import styles from './battle_card.module.css';
import type { ListedBattle, PkDiscoveryController } from './pk_discovery_controller.ts';

interface PkCardProps {
  controller: PkDiscoveryController;
  battle: ListedBattle;
}

/** A battle of two lives. The leader's side takes more of the card. */
export function PkCard({ controller, battle }: PkCardProps) {
  const tr = useTr();
  const navigator = useNavigator();
  // The user's id decides which live opens: challengers get their opponent's, since they are
  // already in their own, and everybody else, signed in or not, gets the challenger's.
  const session = useSession();
  // Ties the hosts' names to the watch button as its description, because its text is the same on
  // every card.
  const hosts = useId();
  const { challenger, opponent, challengerScore, opponentScore, challengerShare } = battle;
  // Has three values: `true` if the challenger leads, `false` if the opponent does, `undefined` on
  // a tie. The scores below compare with `=== true` and `=== false`, so at 5 to 5 neither is
  // highlighted; a plain `!lead` would mark the opponent.
  const lead = challengerScore === opponentScore ? undefined : challengerScore > opponentScore;
  // `--share` is the challenger's part of the points, such as 0.75 at 3 to 1. The pictures are
  // hidden from screen readers and unlabelled, as the hosts are named in text further down.
  return (
    <article className={styles.card} data-appearance="dark" style={{ '--share': challengerShare } as CSSProperties}>
      <div className={styles.stage} aria-hidden>
        <span className={styles.ground} data-rival>
          <LiveCatalogImage entry={battle.opponentEntry} labelled={false} />
        </span>
        <span className={styles.seam} />
        <span className={styles.ground}>
          <LiveCatalogImage entry={battle.challengerEntry} labelled={false} />
        </span>
      </div>
      <header className={styles.header}>
        <Bolt className={styles.bolt} />
        <span className={styles.label}>{tr('PK AO VIVO')}</span>
        <Clock controller={controller} battle={battle} />
      </header>
      <div className={styles.hosts} id={hosts}>
        <Host person={challenger.host} />
        <span className={styles.versus}>VS</span>
        <Host person={opponent.host} isRival />
      </div>
      <div className={styles.scores}>
        <Score value={challengerScore} leading={lead === true} />
        <Score value={opponentScore} leading={lead === false} isRival />
      </div>
      <span className={styles.bar} />
      {/* The touch area of this button covers the whole card. */}
      <PressArea
        className={styles.watch}
        aria-describedby={hosts}
        onClick={() => openCatalogLive(navigator, battle.entryFor(session.user?.id))}
      >
        {tr('Assistir à batalha')}
        <ArrowForward />
      </PressArea>
    </article>
  );
}

/** The clock is highlighted for these last seconds. */
const closing = 10;

function Clock({ controller, battle }: PkCardProps) {
  const tr = useTr();
  const [seconds, setSeconds] = useState(() => controller.secondsLeft(battle));
  // The time is read anew instead of counted down by one, so late or skipped ticks can't make the
  // clock drift.
  usePolling(() => setSeconds(controller.secondsLeft(battle)), 1_000);
  // True from 10 down to 1. At 0 the highlight ends.
  const isClosing = seconds > 0 && seconds <= closing;
  // In the closing seconds the key changes with each second, so React replaces the inner span and
  // a CSS animation on it starts again. Before and after, the key is undefined and the span is
  // kept.
  return (
    <span
      role="timer"
      className={styles.clock}
      aria-label={tr(seconds === 1 ? '{0} segundo restante' : '{0} segundos restantes', [seconds])}
    >
      <span key={isClosing ? seconds : undefined} className={isClosing ? styles.closing : undefined}>
        {minutesAndSeconds(seconds)}
      </span>
    </span>
  );
}

function Host({ person, isRival }: { person: LivePerson; isRival?: boolean }) {
  const tr = useTr();
  const api = useApi();
  const { avatarUrl } = person;
  // The initials are rendered whether or not there is an avatar, and `Picture` then gets no
  // address. `bdi` keeps a right-to-left name from reordering the text around it.
  return (
    <div className={styles.host} data-rival={isRival}>
      <span className={styles.face} aria-hidden>
        {person.initials}
        <Picture src={avatarUrl && api.mediaUrl(avatarUrl)} />
      </span>
      <bdi className={styles.name}>{person.name}</bdi>
      {person.publicId && <span className={styles.id}>{tr('ID {0}', [person.publicId])}</span>}
    </div>
  );
}

function Score({ value, leading, isRival }: { value: bigint; leading: boolean; isRival?: boolean }) {
  const tr = useTr();
  // As an image with a label, the score is announced as one phrase with its unit, whatever
  // `CountingPoints` is drawing. The singular is tested with `1n` because a bigint is never
  // strictly equal to the number 1.
  return (
    <span
      role="img"
      className={styles.score}
      data-rival={isRival}
      data-leading={leading}
      aria-label={tr(value === 1n ? '{0} ponto' : '{0} pontos', [diamondLabel(value)])}
    >
      <CountingPoints value={value} />
    </span>
  );
}
