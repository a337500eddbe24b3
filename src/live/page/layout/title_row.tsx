import Diamond from '@mui/icons-material/DiamondRounded';
import Explore from '@mui/icons-material/ExploreRounded';
import Share from '@mui/icons-material/ReplyRounded';
import Shield from '@mui/icons-material/ShieldRounded';
import { useTr } from '../../../i18n/locale.ts';
import { Button, IconButton } from '../../../toolkit/button.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { OrvikCoinMark } from '../../../widgets/coin_mark.tsx';
import { diamondLabel } from '../../../widgets/money.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import styles from './title_row.module.css';

/** Title of the live and the user's own balance, below the picture of the wide layout. */
export function TitleRow({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller } = page;
  const { explore, share, openSafety, openWallet } = page.actions;
  const title = useSelect(controller, (controller) => controller.room?.title);
  const isHost = useSelect(controller, (controller) => controller.isHosting);
  const balance = useSelect(controller, ({ facts }) => (facts.isBalanceKnown ? diamondLabel(facts.balance) : '…'));
  return (
    <div className={styles.row}>
      <div className={styles.texts}>
        <h1 dir="auto">{title ?? page.expected?.title ?? tr('Conectando sua live…')}</h1>
        <p>{tr('Converse, conheça e faça parte desse momento.')}</p>
      </div>
      <IconButton title={tr('Explorar')} onClick={explore}>
        <Explore />
      </IconButton>
      <IconButton title={tr('Compartilhar')} onClick={share}>
        <Share className={styles.share} />
      </IconButton>
      <IconButton title={tr('Segurança da live')} onClick={() => openSafety()}>
        <Shield />
      </IconButton>
      <Button
        variant="outlined"
        startIcon={isHost ? <OrvikCoinMark size={20} /> : <Diamond />}
        // Screen readers would read only a number without this label.
        aria-label={isHost ? undefined : `${tr('Carteira')}: ${balance}`}
        onClick={openWallet}
      >
        {isHost ? tr('Seus ganhos') : balance}
      </Button>
    </div>
  );
}
