/*
 * Draws one pairing as two halves around a "VS", each tinted with its own side colour through a
 * custom property. `StarMatch` derives both the winner's mark and the line below from
 * `match.result`, while the points are shown as the server sent them and never compared here.
 */
import Person from '@mui/icons-material/PersonRounded';
import type { CSSProperties } from 'react';
import type { OrvikApi } from '../../../data/api.ts';
import { type Translate, useTr } from '../../../i18n/locale.ts';
import { Picture } from '../../../toolkit/picture.tsx';
import { readableAccent } from '../../../widgets/readable_accent.ts';
import type { PkStar, PkStarMatch } from './pk_star_event.ts';
import styles from './pk_star_match.module.css';

const pink = readableAccent('#f2a2ca');
const cyan = readableAccent('#8bd8ef');

/** Two hosts and their points in a round. */
export function StarMatch({ api, match }: { api: OrvikApi; match: PkStarMatch }) {
  const tr = useTr();
  const result = resultText(match, tr);
  return (
    <article className={styles.match}>
      <Star api={api} star={match.left} color={pink} hasWon={match.result === 'left'} />
      <span className={styles.versus}>VS</span>
      <Star api={api} star={match.right} color={cyan} hasWon={match.result === 'right'} />
      {result && <p className={styles.result}>{result}</p>}
    </article>
  );
}

/**
 * Gets `tr` from the component, because it is a plain function and calls no hook.
 */
function resultText({ result, left, right }: PkStarMatch, tr: Translate): string | undefined {
  if (result === 'tie') return tr('Empate');
  if (result === 'void') return tr('Confronto sem resultado');
  // A match without a result, or with an unknown one, has no winner; undefined is then returned
  // and no line is drawn.
  const winner = result === 'left' ? left : result === 'right' ? right : undefined;
  return winner && tr('Vitória de {0}', [winner.displayName]);
}

interface StarProps {
  api: OrvikApi;
  star: PkStar;
  color: string;
  /**
   * False on both sides for a tie, a void match or an undecided one.
   */
  hasWon: boolean;
}

function Star({ api, star, color, hasWon }: StarProps) {
  const tr = useTr();
  // Without an avatar, `mediaUrl` is not called and `Picture` gets no address.
  const { avatarUrl } = star;
  return (
    <div className={styles.star} style={{ '--side': color } as CSSProperties}>
      <span className={styles.face} data-won={hasWon}>
        <Picture src={avatarUrl && api.mediaUrl(avatarUrl)} placeholder={<Person />} />
      </span>
      <strong className={styles.name}>
        <bdi>{star.displayName}</bdi>
      </strong>
      <span className={styles.points}>{star.points}</span>
      <span className={styles.unit}>{tr('pontos')}</span>
      {star.excluded && <span className={styles.excluded}>{tr('Participação encerrada')}</span>}
    </div>
  );
}
