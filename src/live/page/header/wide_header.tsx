/*
 * Puts the host with a subtitle, the follow button, the exact viewer count and the close button in
 * one row. The subtitle depends on the role: hosts read the diamonds received, others the category
 * of the live. `useHost` supplies the person, and the button for the profile also waits for the
 * controller's room.
 */
import { useTr } from '../../../i18n/locale.ts';
import { SvipName } from '../../../svip/svip_name.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { diamondLabel } from '../../../widgets/money.ts';
import { RoomAvatar } from '../../shared/room_avatar.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { useHost } from '../pieces/use_host.ts';
import { CloseButton } from './close_button.tsx';
import { FollowButton } from './follow_button.tsx';
import { ViewerChip } from './viewer_chip.tsx';
import styles from './wide_header.module.css';

/** The header over the picture of the wide layout: host, follow button, viewers and close button. */
export function WideHeader({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller, expected } = page;
  const { openProfile } = page.actions;
  const host = useHost(page);
  // An id can be enough to show the host as a button, but the button stays disabled until the room
  // is there.
  const isThere = useSelect(controller, (controller) => controller.room !== undefined);
  // A host without a loaded room reads the plural text with 0n diamonds. For viewers, `||` rather
  // than `??` lets an empty category fall through to the expected one, and then to the general
  // phrase.
  const subtitle = useSelect(controller, ({ isHosting, room }) =>
    isHosting
      ? tr(room?.receivedDiamonds === 1n ? '{0} diamante nesta live' : '{0} diamantes nesta live', [
          diamondLabel(room?.receivedDiamonds ?? 0n),
        ])
      : tr(room?.category || expected?.category || 'Seu próximo encontro'),
  );
  // Built once for two wrappers: a button when the host has an id, and a plain block otherwise,
  // since `openProfile` needs that id.
  const person = (
    <>
      <RoomAvatar page={page} person={host} size={38} />
      <span className={styles.names}>
        <SvipName
          api={controller.api}
          userId={host?.id ?? ''}
          name={host?.name ?? 'Orvik Live'}
          className={styles.name}
        />
        <span className={styles.subtitle}>{subtitle}</span>
      </span>
    </>
  );
  return (
    <div className={styles.header}>
      <div className={styles.host}>
        {host?.id ? (
          <button type="button" className={styles.person} disabled={!isThere} onClick={() => openProfile(host.id)}>
            {person}
          </button>
        ) : (
          <div className={styles.person}>{person}</div>
        )}
        <FollowButton page={page} />
      </div>
      <ViewerChip page={page} exact />
      <CloseButton page={page} />
    </div>
  );
}
