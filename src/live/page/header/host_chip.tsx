import Diamond from '@mui/icons-material/DiamondRounded';
import { useTr } from '../../../i18n/locale.ts';
import { SvipName } from '../../../svip/svip_name.tsx';
import { useMediaQuery } from '../../../toolkit/media_queries.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { diamondLabel } from '../../../widgets/money.ts';
import { RoomAvatar } from '../../shared/room_avatar.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { compactAmount } from '../pieces/compact_amount.ts';
import { useHost } from '../pieces/use_host.ts';
import styles from './host_chip.module.css';

/** Narrower screens, or ones with large text, hide the host's SVIP level to leave space for the name. */
const fitsTitle = matchMedia('(width >= 18em)');

/** Shows the host and the diamonds that this live has received. */
export function HostChip({ page }: { page: RoomPage }) {
  const { openProfile } = page.actions;
  const host = useHost(page);
  const isThere = useSelect(page.controller, (controller) => controller.room !== undefined);
  const hasRoom = useMediaQuery(fitsTitle);
  const content = (
    <>
      <span className={styles.face}>
        <RoomAvatar page={page} person={host} size={46} />
      </span>
      <span className={styles.text}>
        <SvipName
          api={page.controller.api}
          userId={host?.id ?? ''}
          name={host?.name ?? 'Orvik Live'}
          untitled={!hasRoom}
          className={styles.name}
        />
        <ReceivedDiamonds page={page} />
      </span>
    </>
  );
  if (!host?.id) return <div className={styles.chip}>{content}</div>;
  return (
    <button type="button" className={styles.chip} disabled={!isThere} onClick={() => openProfile(host.id)}>
      {content}
    </button>
  );
}

/** A component of its own, because the number changes often and only it should render again. */
function ReceivedDiamonds({ page }: { page: RoomPage }) {
  const tr = useTr();
  const diamonds = useSelect(page.controller, (controller) => controller.room?.receivedDiamonds);
  // Until the live has loaded, a space keeps the name in its place.
  if (diamonds === undefined) return <span className={styles.diamonds}>&nbsp;</span>;
  const label = tr(diamonds === 1n ? '{0} diamante recebido nesta live' : '{0} diamantes recebidos nesta live', [
    diamondLabel(diamonds),
  ]);
  return (
    <span className={styles.diamonds} role="img" aria-label={label} title={label}>
      <Diamond className={styles.diamond} />
      {compactAmount(diamonds)}
    </span>
  );
}
