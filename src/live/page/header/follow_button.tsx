import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import styles from './follow_button.module.css';

/** Follows the host. Hidden from the host, and until the host is known. */
export function FollowButton({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller } = page;
  const isOffered = useSelect(controller, (controller) => controller.watchesSomebody);
  const following = useSelect(controller, (controller) => controller.social.following);
  const busy = useSelect(controller, (controller) => controller.social.followBusy);
  if (!isOffered) return null;
  return (
    <button
      type="button"
      // The second half of a double tap doesn't unfollow the host.
      className={`${styles.follow} ${following ? 'appears-unasked' : ''}`}
      data-following={following}
      aria-busy={busy}
      title={following ? tr('Deixar de seguir') : tr('Seguir criador')}
      disabled={busy}
      onClick={() => controller.social.toggleFollow().catch((error) => page.notice(error))}
    >
      {/* The text keeps its width while loading, so that nothing beside it moves. */}
      <span className={styles.text}>{following ? tr('Seguindo|button') : tr('+ Seguir')}</span>
      {busy && (
        <span className={styles.dots} aria-hidden>
          …
        </span>
      )}
    </button>
  );
}
