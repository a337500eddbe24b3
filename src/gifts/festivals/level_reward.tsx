import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import type { OrvikApi } from '../../data/api.ts';
import { useTr } from '../../i18n/locale.ts';
import { Picture } from '../../toolkit/picture.tsx';
import { diamondCount } from '../../widgets/money.ts';
import type { FestivalLevel } from './gift_festival.ts';
import styles from './level_reward.module.css';

export function LevelReward({ level, api }: { level: FestivalLevel; api: OrvikApi }) {
  const tr = useTr();
  const { diamonds, gift } = level;
  return (
    <>
      <h4 className={styles.heading}>{tr('Recompensas do nível {0}', [level.level])}</h4>
      <ul className={styles.rewards}>
        {diamonds > 0n && (
          <li>
            <Diamond className={styles.icon} />
            {diamondCount(diamonds)}
          </li>
        )}
        {gift && (
          <li>
            <GiftImage address={gift.thumbnailUrl && api.mediaUrl(gift.thumbnailUrl)} />
            {tr('{0} × {1}', [gift.name ?? tr('Presente'), gift.quantity])}
          </li>
        )}
      </ul>
    </>
  );
}

function GiftImage({ address }: { address: string | undefined }) {
  return <Picture className={styles.picture} src={address} placeholder={<CardGiftcard className={styles.icon} />} />;
}
