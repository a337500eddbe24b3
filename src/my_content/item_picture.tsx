import ChatBubble from '@mui/icons-material/ChatBubbleOutlineRounded';
import Person from '@mui/icons-material/PersonOutlineRounded';
import type { OrvikApi } from '../data/api.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import { svipCarAsset } from '../svip/arrivals/arrival_overlay.tsx';
import { ShopBubbleArt, SvipBubbleSample } from '../svip/bubble_samples.tsx';
import { Picture } from '../toolkit/picture.tsx';
import styles from './item_picture.module.css';
import type { ItemPreview } from './items_and_end_dates.ts';

const memberFrame = (level: number) => new AvatarFrame({ id: `svip-${level}`, source: 'svip' });

/** Previews an item as it looks when it is worn. */
export function ItemPicture({ preview, api }: { preview: ItemPreview; api: OrvikApi }) {
  switch (preview.kind) {
    case 'frame':
      return <FramedAvatar api={api} name="" frame={preview.frame} size={52} />;
    case 'svipFrame':
      return <FramedAvatar api={api} name="" frame={memberFrame(preview.level)} size={52} />;
    case 'shopBubble':
      return (
        <span className={styles.bubbleArt}>
          <ShopBubbleArt id={preview.id} />
        </span>
      );
    case 'svipBubble':
      return <SvipBubbleSample level={preview.level} />;
    case 'svipEntrance':
      return <Picture className={styles.car} src={svipCarAsset(preview.level)} />;
    case 'shopEntrance':
      return <Picture className={styles.car} src={api.mediaUrl(preview.imageUrl)} />;
    case 'plainBubble':
      return <ChatBubble className={styles.plain} />;
    case 'noEntrance':
      return <Person className={styles.plain} />;
  }
}
