import type { CSSProperties } from 'react';
import { useTr } from '../i18n/locale.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import { HiddenRankingPortrait } from '../people/hidden_ranking_portrait.tsx';
import { useApi } from '../scopes.tsx';
import { SvipLiveBadge } from '../svip/svip_live_badge.tsx';
import { SvipLiveName } from '../svip/svip_live_name.tsx';
import { PressArea } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { VisuallyHidden } from '../toolkit/visually_hidden.tsx';
import { OrvikCoinMark } from '../widgets/coin_mark.tsx';
import { medalPlaces, RankingCrown, RankingGem, RankingMedal } from './medals_and_crowns.tsx';
import type { RankingEntry } from './ranking_entry.ts';
import styles from './ranking_row.module.css';

interface RankingRowProps {
  entry: RankingEntry;
  /** Width and height of the picture in pixels. */
  faceSize: number;
  /** One of the first three places, which stand on the podium. */
  winner?: boolean;
}

/** One place of the ranking. It links to the user's profile, unless they are anonymous. */
export function RankingRow({ entry, faceSize, winner = false }: RankingRowProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const { id, rank, level, name } = entry;
  const row = {
    className: `${styles.row} ${winner ? styles.winner : ''}`,
    'data-testid': `ranking-entry-${rank}`,
    'data-rank': rank,
    style: { '--face': `${faceSize}px` } as CSSProperties,
  };
  const words = [tr('{0}º lugar', [rank]), name, ...(level ? [`SVIP ${level}`] : []), entry.scoreSemantics];
  const content = (
    <>
      <VisuallyHidden>{words.join(', ')}</VisuallyHidden>
      <span className={styles.rank} aria-hidden>
        {rank <= medalPlaces ? <RankingMedal place={rank} size={34} /> : rank}
      </span>
      <span className={styles.face} data-bare={isBare(entry) || undefined} aria-hidden>
        {winner && rank === 1 && (
          <span className={styles.crown}>
            <RankingCrown size={40} />
          </span>
        )}
        <Face entry={entry} size={faceSize} />
      </span>
      <span className={styles.texts} aria-hidden>
        <SvipLiveName className={styles.name} decoration={entry.badge} name={name} maxLines={2} />
        <span className={styles.details}>
          <SvipLiveBadge decoration={entry.badge} />
          <Score entry={entry} />
        </span>
      </span>
    </>
  );
  if (!id) {
    return <div {...row}>{content}</div>;
  }
  return (
    <PressArea {...row} onClick={() => void navigator.open(`/pessoa/${encodeURIComponent(id)}`)}>
      {content}
    </PressArea>
  );
}

/** Has no frame, or only the plain one. */
const isBare = ({ anonymous, frame }: RankingEntry) => !anonymous && (!frame || frame.id === 'essential');

function Face({ entry: { anonymous, name, id, avatarUrl, frame }, size }: { entry: RankingEntry; size: number }) {
  const api = useApi();
  if (anonymous) return <HiddenRankingPortrait size={size} animate />;
  return (
    <FramedAvatar api={api} name={name} userId={id} avatarUrl={avatarUrl} frame={frame} size={size} animate preview />
  );
}

export function Score({ entry }: { entry: RankingEntry }) {
  return (
    <span className={styles.score} title={entry.scoreSemantics}>
      {entry.scoreUnit === 'orvikcoins' ? <OrvikCoinMark size={18} /> : <RankingGem size={18} />}
      <span>{entry.scoreLabel}</span>
    </span>
  );
}
