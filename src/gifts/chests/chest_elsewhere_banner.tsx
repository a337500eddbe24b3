import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import type { OrvikApi } from '../../data/api.ts';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { PaintedCanvas } from '../../toolkit/painting.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { closedChest } from './chest_artwork.ts';
import styles from './chest_elsewhere_banner.module.css';
import type { SpecialGiftController } from './special_gift_controller.ts';

interface PromotionBannerProps {
  special: SpecialGiftController;
  api: OrvikApi;
  onVisit: (liveId: string) => void;
}

/** A link to another live that has a chest. */
export function PromotionBanner({ special, api, onVisit }: PromotionBannerProps) {
  const tr = useTr();
  const promotion = useSelect(special, (special) => special.visiblePromotion, sameShallow);
  if (!promotion) return null;
  const { thumbnailUrl, title, liveId } = promotion;
  return (
    <PressArea
      className={styles.card}
      aria-label={`${tr('Presente especial')}, ${title}`}
      onClick={() => onVisit(liveId)}
    >
      <span className={styles.picture}>
        <Picture
          src={thumbnailUrl && api.mediaUrl(thumbnailUrl)}
          placeholder={<PaintedCanvas painter={closedChest} width={30} height={30} />}
        />
      </span>
      <span className={styles.texts}>
        <span className={styles.kind}>{tr('Presente especial')}</span>
        <span className={styles.title}>{title}</span>
      </span>
      <ChevronRight className={styles.chevron} />
    </PressArea>
  );
}
