/*
 * Renders one frame of the collection as a button that previews it around the user's picture. The
 * card only displays state and calls onOpen; it starts no purchase or other action itself. Its two
 * text lines come from helpers that turn the flags of the frame into a validity and a status.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import { shortDate } from '../i18n/format.ts';
import { tr, useTr } from '../i18n/locale.ts';
import type { AvatarFrame } from '../people/avatar_frame.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import { RankingGem } from '../rankings/medals_and_crowns.tsx';
import { useApi, useSession } from '../scopes.tsx';
import { PressArea } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { diamondLabel } from '../widgets/money.ts';
import styles from './frame_card.module.css';

interface FrameCardProps {
  frame: AvatarFrame;
  disabled: boolean;
  onOpen: () => void;
}

/** A frame, shown around the user's own picture. */
export function FrameCard({ frame, disabled, onOpen }: FrameCardProps) {
  useTr();
  const api = useApi();
  const user = useSelect(useSession(), (session) => session.user);
  // Without a signed-in user there is no picture to put the frame around. The return follows the
  // hooks, since React needs them in the same order on every render.
  if (!user) return null;
  const { equipped, eligible } = frame;
  const isSold = frame.source === 'shop';
  return (
    <PressArea
      className={styles.card}
      data-equipped={equipped || undefined}
      data-testid={`frame-${frame.id}`}
      disabled={disabled}
      onClick={onOpen}
    >
      <span className={styles.top}>
        {frame.sourceLabel}
        {equipped ? <CheckCircle className={styles.check} /> : frame.animated && <AutoAwesome />}
      </span>
      <span className={styles.stage}>
        <FramedAvatar
          api={api}
          name={user.displayName}
          avatarUrl={user.avatarUrl}
          frame={frame}
          size={128}
          animate
          preview
        />
      </span>
      <bdi className={styles.name}>{frame.name}</bdi>
      <span className={styles.validity}>{validityOf(frame)}</span>
      <span className={styles.status} data-bright={equipped || eligible || isSold || undefined}>
        {isSold && <RankingGem size={16} />}
        <span>{statusOf(frame)}</span>
        <ChevronRight />
      </span>
    </PressArea>
  );
}

/**
 * A frame that isn't owned shows the duration it would have. An owned one shows its end, or that
 * it is permanent if it has none.
 */
function validityOf({ owned, expiresAt, durationLabel }: AvatarFrame): string {
  if (!owned) return durationLabel;
  return expiresAt === undefined ? tr('Permanente') : tr('Até {0}', [shortDate(new Date(expiresAt))]);
}

/**
 * The first match wins, so the order matters. An owned shop frame that isn't worn still shows its
 * price, because the shop is checked before ownership. Only frames from other sources reach the
 * last two lines.
 */
function statusOf({ equipped, source, price, owned, eligible }: AvatarFrame): string {
  if (equipped) return tr('Em uso');
  if (source === 'shop') return price === 0n ? tr('Grátis') : diamondLabel(price);
  if (owned) return tr('Disponível');
  return eligible ? tr('Resgatar') : tr('Ver conquista');
}
