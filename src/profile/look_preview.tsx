import AutoAwesome from '@mui/icons-material/AutoAwesomeOutlined';
import DirectionsCar from '@mui/icons-material/DirectionsCarOutlined';
import PersonOutline from '@mui/icons-material/PersonOutlineRounded';
import { useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import type { OrvikUser } from '../people/orvik_user.ts';
import { useApi } from '../scopes.tsx';
import type { CosmeticItem } from '../shop/cosmetic_shop.ts';
import { svipCarAsset } from '../svip/arrivals/arrival_overlay.tsx';
import { OwnChatBubble } from '../svip/chat_bubble.tsx';
import type { SvipDecoration } from '../svip/decoration.ts';
import { SvipLiveBadge } from '../svip/svip_live_badge.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { useWideEnough } from '../toolkit/use_wide_enough.ts';
import styles from './look_preview.module.css';
import type { LookSection } from './worn_look.ts';

interface LookPreviewProps {
  user: OrvikUser;
  section: LookSection;
  decoration: SvipDecoration;
  /** The level of the worn style; 0 for none. */
  styleLevel: number;
  /** The worn entrance from the shop. */
  entrance: CosmeticItem | undefined;
}

/** Shows what the user wears in one place of a live, as others see it. */
export function LookPreview(props: LookPreviewProps) {
  const tr = useTr();
  return (
    <div className={styles.card} data-section={props.section}>
      <div className={styles.look}>
        <Look {...props} />
      </div>
      <p className={styles.caption}>{tr('Prévia do visual equipado')}</p>
    </div>
  );
}

function Look({ user, section, decoration, styleLevel, entrance }: LookPreviewProps) {
  const api = useApi();
  switch (section) {
    case 'frames':
      return <Portrait user={user} size={112} />;
    case 'bubbles':
      return <Bubble user={user} decoration={decoration} />;
    case 'entrances':
      if (entrance) return <Car key={entrance.id} picture={entrance.imageUrl && api.mediaUrl(entrance.imageUrl)} />;
      return styleLevel > 0 ? (
        <Car key={styleLevel} picture={svipCarAsset(styleLevel)} />
      ) : (
        <PersonOutline className={styles.nobody} />
      );
    case 'badges':
      return styleLevel > 0 ? (
        <div className={styles.badge}>
          <SvipLiveBadge decoration={decoration} />
        </div>
      ) : (
        <AutoAwesome className={styles.nothing} />
      );
  }
}

function Portrait({ user, size }: { user: OrvikUser; size: number }) {
  const api = useApi();
  const { displayName, id, avatarUrl } = user;
  return (
    <FramedAvatar api={api} name={displayName} userId={id} avatarUrl={avatarUrl} size={size} animate resolveFrame />
  );
}

function Bubble({ user, decoration }: { user: OrvikUser; decoration: SvipDecoration }) {
  const tr = useTr();
  const room = useRef<HTMLDivElement>(null);
  const compact = !useWideEnough(room, 300);
  return (
    <div ref={room} className={styles.message}>
      <OwnChatBubble
        decoration={decoration}
        name={user.displayName}
        text={tr('Olá! Que bom estar aqui.')}
        avatar={<Portrait user={user} size={compact ? 30 : 48} />}
        compact={compact}
        animate
      />
    </div>
  );
}

function Car({ picture }: { picture: string | undefined }) {
  return <Picture className={styles.car} src={picture} placeholder={<DirectionsCar className={styles.nothing} />} />;
}
