/*
 * Draws two glass panels of the card from the controller's `data`: the row of figures and the list
 * of badges. Both panels read the controller through `useSelect` and never change it. The badges
 * also depend on the controller's `now`, which decides whether a chosen badge has expired.
 */
import Premium from '@mui/icons-material/WorkspacePremiumRounded';
import type { CSSProperties } from 'react';
import type { OrvikApi } from '../../data/api.ts';
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { SvipLiveBadge } from '../../svip/svip_live_badge.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import styles from './card_figures.module.css';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';
import type { CardBadge } from './profile_card.ts';
import card from './svip_profile_card.module.css';

export function CardFigures({ controller }: { controller: LiveProfileCardController }) {
  const tr = useTr();
  const { stats, level } = useSelect(controller, ({ data }) => data);
  // The level is written as text like the other values, because the length of the text decides the
  // font size. With followers shown as "1.234.567" and level 5, `letters` is 9, as "SVIP 5" has
  // only 6 characters. Separators count too.
  const figures = [
    [tr('Seguidores'), localizedInteger(stats.followers)],
    [tr('Seguindo|number'), localizedInteger(stats.following)],
    [tr('Curtidas'), localizedInteger(stats.uniqueLikes)],
    [tr('Nível'), `SVIP ${level}`],
  ] as const;
  // All numbers use the font size that the longest one needs.
  const letters = Math.max(...figures.map(([, value]) => value.length));
  return (
    <dl className={`${card.glass} ${styles.figures}`} style={{ '--letters': letters } as CSSProperties}>
      {figures.map(([label, value]) => (
        <div key={label} className={styles.figure}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/** The badge of the SVIP level and the badges that the user has chosen. */
export function CardInsignia({ controller }: { controller: LiveProfileCardController }) {
  const tr = useTr();
  const svip = useSelect(controller, ({ data }) => data.svip);
  // The filter builds a new array on every run, so `sameShallow` compares the elements instead;
  // otherwise an unchanged list would look like a change. A badge whose `expiresAt` equals `now`
  // is already left out.
  const badges = useSelect(
    controller,
    ({ data, now }) => data.badges.filter(({ expiresAt }) => expiresAt > now),
    sameShallow,
  );
  // The level's badge comes first and stays when no chosen badge is left.
  return (
    <section className={`${card.glass} ${styles.insignia}`}>
      <h3>{tr('Insígnias')}</h3>
      <ul>
        <li>
          <span className={styles.picture}>
            <SvipLiveBadge decoration={svip} />
          </span>
          <span className={styles.current}>{tr('Nível atual')}</span>
        </li>
        {badges.map((badge, place) => (
          <Badge key={place} badge={badge} api={controller.api} />
        ))}
      </ul>
    </section>
  );
}

/**
 * Without an image URL, `mediaUrl` isn't called and `Picture` gets the empty value.
 */
function Badge({ badge: { name, imageUrl }, api }: { badge: CardBadge; api: OrvikApi }) {
  return (
    <li>
      <span className={styles.picture}>
        <Picture src={imageUrl && api.mediaUrl(imageUrl)} placeholder={<Premium />} />
      </span>
      <bdi className={styles.badgeName}>{name}</bdi>
    </li>
  );
}
