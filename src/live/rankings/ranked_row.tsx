/*
 * Draws one place in a ranked list: rank, avatar, name and diamonds. The outer component only
 * chooses the container, pressable for a known user and plain for an anonymous one, and passes the
 * rest to a memoised inner component. A user's id is what the press hands to onOpen.
 */
import { memo } from 'react';
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { SvipLiveBadge } from '../../svip/svip_live_badge.tsx';
import { SvipName } from '../../svip/svip_name.tsx';
import { PressArea } from '../../toolkit/button.tsx';
import { PaintedCanvas } from '../../toolkit/painting.tsx';
import { diamondLabel } from '../../widgets/money.ts';
import type { LiveSupporter } from '../room/live_supporter.ts';
import { RoomAvatar } from '../shared/room_avatar.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import styles from './ranked_row.module.css';
import { crownOfRank } from './supporter_crown.ts';

interface RankedRowProps {
  page: RoomPage;
  ranked: LiveSupporter;
  onOpen: (userId: string) => void;
}

/**
 * The last rank that gets a crown; rank 0 and below get none either.
 */
const crowned = 3;

export function RankedRow({ page, ranked, onOpen }: RankedRowProps) {
  const { id } = ranked.person;
  const content = <Content page={page} ranked={ranked} />;
  if (!id) return <div className={styles.row}>{content}</div>;
  return (
    <PressArea className={styles.row} onClick={() => onOpen(id)}>
      {content}
    </PressArea>
  );
}

/**
 * Takes no onOpen, because a parent that passes a new function on each render would defeat the
 * memo. The content is drawn again only when page or ranked is another object, so changed data
 * must come as a new LiveSupporter, not as a mutated one.
 */
const Content = memo(function Content({ page, ranked }: Omit<RankedRowProps, 'onOpen'>) {
  const tr = useTr();
  const { person, rank, svipLevel } = ranked;
  // Already formatted text, which is why the singular is chosen by comparing with the string '1'.
  const amount = diamondLabel(ranked.diamonds);
  return (
    <>
      <span className={styles.rank}>{localizedInteger(String(rank))}</span>
      <span className={styles.face} aria-hidden>
        <RoomAvatar page={page} person={person} size={48} />
        {rank >= 1 && rank <= crowned && (
          <span className={styles.crown}>
            <PaintedCanvas painter={crownOfRank(rank)} width={22} height={13} />
          </span>
        )}
      </span>
      <span className={styles.texts}>
        <SvipName
          api={page.controller.api}
          userId={person.id}
          name={person.name}
          untitled={svipLevel > 0}
          className={styles.name}
        />
        {svipLevel > 0 ? (
          <span>
            <SvipLiveBadge decoration={{ level: svipLevel, benefits: { title: true } }} />
          </span>
        ) : (
          person.publicId && <span className={styles.id}>{tr('ID {0}', [person.publicId])}</span>
        )}
      </span>
      <span className={styles.amount} title={tr(amount === '1' ? '{0} diamante' : '{0} diamantes', [amount])}>
        ◇ {amount}
      </span>
    </>
  );
});
