import AccountCircle from '@mui/icons-material/AccountCircleOutlined';
import AutoAwesome from '@mui/icons-material/AutoAwesomeOutlined';
import Badge from '@mui/icons-material/BadgeOutlined';
import CardGiftcard from '@mui/icons-material/CardGiftcardOutlined';
import ChatBubble from '@mui/icons-material/ChatBubbleOutlineRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import CropFree from '@mui/icons-material/CropFreeRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import DirectionsCar from '@mui/icons-material/DirectionsCarOutlined';
import EmojiEmotions from '@mui/icons-material/EmojiEmotionsOutlined';
import Favorite from '@mui/icons-material/FavoriteRounded';
import GraphicEq from '@mui/icons-material/GraphicEqRounded';
import MailOutline from '@mui/icons-material/MailOutlineRounded';
import TextFields from '@mui/icons-material/TextFieldsRounded';
import VisibilityOff from '@mui/icons-material/VisibilityOffOutlined';
import WorkspacePremium from '@mui/icons-material/WorkspacePremiumOutlined';
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import type { ComponentType } from 'react';
import { lookUp } from '../data/look_up.ts';
import { useTr } from '../i18n/locale.ts';
import { Button, PressArea } from '../toolkit/button.tsx';
import { type PageNavigator, useNavigator } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import { GiftPicture } from './level_gift_picture.tsx';
import styles from './privilege_list.module.css';
import { type PrivilegeKey, privileges } from './privilege_texts.ts';
import type { SvipState } from './svip_state.ts';

const icons: Partial<Record<string, ComponentType<{ className?: string }>>> = {
  title: WorkspacePremium,
  profileCard: Badge,
  invitationCard: MailOutline,
  liveFrame: CropFree,
  chatEmoji: EmojiEmotions,
  avatarFrame: AccountCircle,
  liveBubble: ChatBubble,
  privateBubble: ChatBubble,
  nickname: TextFields,
  entrance: DirectionsCar,
  enhancedEntrance: DirectionsCar,
  rechargeDiscount: Diamond,
  exclusiveGift: CardGiftcard,
  audioTheme: GraphicEq,
  anonymousRanking: VisibilityOff,
  specialLike: Favorite,
  superLike: Favorite,
};

const svipBenefitIcon = (key: string) => lookUp(icons, key) ?? AutoAwesome;

/** Whether a level currently includes a privilege. */
function isIncluded(svip: SvipState, key: PrivilegeKey, level: number): boolean {
  if (key === 'exclusiveGift') return svip.mode === 'recharge';
  if (key === 'anonymousRanking') return svip.rankingPrivacy.enabled && svip.rankingPrivacy.levels.includes(level);
  return hasPrivilege(svip, key, level);
}

export function hasPrivilege(svip: SvipState, key: PrivilegeKey, level: number): boolean {
  const minLevel = svip.benefitLevels[key];
  return minLevel >= 1 && minLevel <= level;
}

/** Lists all privileges of a level. Tapping one shows details. */
export function Privileges({ svip, level }: { svip: SvipState; level: number }) {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <section className={styles.privileges}>
      <h3>{tr('Privilégios deste nível')}</h3>
      <ul>
        {privileges
          .filter(({ key }) => isIncluded(svip, key, level))
          .map(({ key, title }) => {
            const Icon = svipBenefitIcon(key);
            return (
              <li key={key}>
                <PressArea className={styles.privilege} onClick={() => void explain(navigator, key, level)}>
                  <Icon className={styles.icon} />
                  <span>{tr(title)}</span>
                  <ChevronRight className={styles.more} />
                </PressArea>
              </li>
            );
          })}
      </ul>
    </section>
  );
}

function explain(navigator: PageNavigator, key: PrivilegeKey, level: number): Promise<unknown> {
  return showOrvikDialog(
    navigator,
    (route) => <Explanation privilege={key} level={level} onClose={() => route.close()} />,
    { width: 520 },
  );
}

function Explanation({ privilege, level, onClose }: { privilege: PrivilegeKey; level: number; onClose: () => void }) {
  const tr = useTr();
  const { title, detail } = privileges.find(({ key }) => key === privilege)!;
  return (
    <>
      <DialogTitle>{tr(title)}</DialogTitle>
      <DialogContent>
        {privilege === 'exclusiveGift' && <GiftPicture level={level} className={styles.gift} />}
        {tr(detail)}
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>{tr('Fechar')}</Button>
      </DialogActions>
    </>
  );
}
