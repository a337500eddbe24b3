import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import type { OrvikApi } from '../data/api.ts';
import { lookUp } from '../data/look_up.ts';
import { Picture } from '../toolkit/picture.tsx';
import { liveChatTextSpan } from '../widgets/live_chat_text.tsx';
import styles from './gift_artwork.module.css';
import type { LiveGift } from './live_gift.ts';

/** Built-in drawings for gifts without a picture, by gift id or name. */
const drawings: Readonly<Record<string, string>> = {
  orbit: 'orbit',
  spark: 'spark',
  faísca: 'spark',
  rose: 'rose',
  meteor: 'comet',
  cometa: 'comet',
  sintonia: 'heart',
  majestade: 'crown',
};

/** The picture of a gift. It fills the available width. */
export function GiftArtwork({ gift, api }: { gift: LiveGift; api: OrvikApi }) {
  const address = pictureOf(gift, api);
  return (
    <span className={styles.artwork} aria-hidden>
      {address ? (
        <Picture src={address} decoding="async" placeholder={<CardGiftcard />} />
      ) : (
        <span className={styles.symbol}>{liveChatTextSpan(gift.symbol)}</span>
      )}
    </span>
  );
}

function pictureOf({ thumbnailUrl, id, name }: LiveGift, api: OrvikApi): string | undefined {
  if (thumbnailUrl) return api.mediaUrl(thumbnailUrl);
  const drawing = lookUp(drawings, id) ?? lookUp(drawings, name.toLowerCase());
  return drawing && `/assets/orvik/gifts/${drawing}.svg`;
}
