/*
 * Draws the controller's supporters as a row of portrait buttons, in the order of the list. Each
 * `Supporter` formats its diamonds twice: shortened for the portrait and for screen readers, and
 * as a whole number for the tooltip. Pressing a portrait opens the same supporters view through
 * the page's actions, whichever person it shows.
 */
import { localizedInteger } from '../../../i18n/format.ts';
import { useTr } from '../../../i18n/locale.ts';
import { PaintedCanvas } from '../../../toolkit/painting.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { VisuallyHidden } from '../../../toolkit/visually_hidden.tsx';
import { crownOfRank } from '../../rankings/supporter_crown.ts';
import type { LiveSupporter } from '../../room/live_supporter.ts';
import { RoomAvatar } from '../../shared/room_avatar.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { compactAmount } from '../pieces/compact_amount.ts';
import styles from './top_supporters.module.css';

/** Portraits of the users who have given most in this live, each with a crown. Renders nothing when there are none. */
export function TopSupporters({ page }: { page: RoomPage }) {
  const supporters = useSelect(page.controller, (controller) => controller.social.supporters);
  if (supporters.length === 0) return null;
  // Supporters without an id are keyed by position, such as `hidden-0`, so that two of them don't
  // share a key.
  return (
    <ul className={styles.supporters}>
      {supporters.map((supporter, index) => (
        <li key={supporter.person.id || `hidden-${index}`}>
          <Supporter page={page} supporter={supporter} />
        </li>
      ))}
    </ul>
  );
}

function Supporter({ page, supporter }: { page: RoomPage; supporter: LiveSupporter }) {
  const tr = useTr();
  const { openSupporters } = page.actions;
  const { rank, person, diamonds } = supporter;
  // Takes the amount as text so that one sentence serves both formats. The singular is chosen by
  // the exact bigint, not by the text: rank 2, Ana and 1n give "2º apoio · Ana · 1 diamante" in
  // the source language.
  const words = (amount: string) =>
    tr(diamonds === 1n ? '{0}º apoio · {1} · {2} diamante' : '{0}º apoio · {1} · {2} diamantes', [
      rank,
      person.name,
      amount,
    ]);
  // Its length also goes to the stylesheet as `--letters`, so "950" passes 3.
  const amount = compactAmount(diamonds);
  return (
    <button
      type="button"
      className={styles.supporter}
      title={words(localizedInteger(String(diamonds)))}
      onClick={openSupporters}
    >
      <VisuallyHidden>{words(amount)}</VisuallyHidden>
      <span aria-hidden className={styles.look}>
        <RoomAvatar page={page} person={person} size={38} />
        <span className={styles.crown}>
          <PaintedCanvas painter={crownOfRank(rank)} width={22} height={13} />
        </span>
        <span className={styles.amount} style={{ '--letters': amount.length } as React.CSSProperties}>
          {amount}
        </span>
      </span>
    </button>
  );
}
