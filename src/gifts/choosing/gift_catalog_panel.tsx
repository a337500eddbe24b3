import Close from '@mui/icons-material/CloseRounded';
import ExpandMore from '@mui/icons-material/ExpandMoreRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import type { ReactNode } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button, IconButton, PressArea } from '../../toolkit/button.tsx';
import { showMenu } from '../../toolkit/dialogs.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useOwnPopups } from '../../toolkit/use_own_popups.ts';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { specialGiftPolicyLabel } from '../special_gift_policy.ts';
import styles from './gift_catalog_panel.module.css';
import { GiftCategories } from './gift_categories.tsx';
import type { GiftChoice } from './gift_choice.ts';
import { GiftGrid } from './gift_grid.tsx';
import { GiftSendBar } from './gift_send_bar.tsx';

interface GiftCatalogPanelProps {
  choice: GiftChoice;
  /** Called once the back-end has confirmed the gift. */
  onSent: () => void;
  onClose?: () => void;
  /** Opens the page that sells diamonds. */
  onRecharge?: () => void;
  /** Shows who gets the gift. */
  target?: ReactNode;
  /** The name of the menu item for the user's own gifts. */
  inventoryLabel?: string;
  /** The surrounding element has its own header. */
  embedded?: boolean;
}

/** Lets the user choose a gift and send it. */
export function GiftCatalogPanel({
  choice,
  onSent,
  onClose,
  onRecharge,
  target,
  inventoryLabel,
  embedded,
}: GiftCatalogPanelProps) {
  return (
    <section className={styles.panel}>
      <div className={styles.offer}>
        {!embedded && <Header choice={choice} onClose={onClose} inventoryLabel={inventoryLabel} />}
        {target && <div className={styles.target}>{target}</div>}
        {!embedded && <GiftCategories choice={choice} />}
        <GiftGrid choice={choice} />
        <Notice choice={choice} />
      </div>
      <Remarks choice={choice} />
      <GiftSendBar choice={choice} onSent={onSent} onRecharge={onRecharge} />
    </section>
  );
}

function Header({
  choice,
  onClose,
  inventoryLabel,
}: Pick<GiftCatalogPanelProps, 'choice' | 'onClose' | 'inventoryLabel'>) {
  const tr = useTr();
  const isLoading = useSelect(
    choice,
    ({ source, inventoryState }) => source !== 'wallet' && inventoryState === 'loading',
  );
  return (
    <header className={styles.header}>
      <h2>{tr('Presentes')}</h2>
      <SourceChoice choice={choice} inventoryLabel={inventoryLabel ?? tr('Meus presentes')} />
      {onClose && (
        <IconButton className={styles.close} title={tr('Fechar')} aria-label={tr('Fechar')} onClick={onClose}>
          <Close />
        </IconButton>
      )}
      {isLoading && <LineProgress className={styles.progress} />}
    </header>
  );
}

function SourceChoice({ choice, inventoryLabel }: { choice: GiftChoice; inventoryLabel: string }) {
  const tr = useTr();
  const popups = useOwnPopups();
  const source = useSelect(choice, (choice) => choice.source);
  const isLocked = useSelect(choice, (choice) => choice.isLocked);
  const names = { wallet: tr('Diamantes'), inventory: inventoryLabel };
  const choose = async (anchor: Element) => {
    const items = (['wallet', 'inventory'] as const).map((value) => ({
      value,
      label: names[value],
      selected: value === source,
    }));
    const chosen = await popups.record((navigator) => showMenu(navigator, anchor, items));
    if (chosen) choice.chooseSource(chosen);
  };
  return (
    <PressArea
      className={styles.source}
      aria-haspopup="menu"
      disabled={isLocked}
      onClick={(event) => void choose(event.currentTarget)}
    >
      {names[source]}
      <ExpandMore />
    </PressArea>
  );
}

/** Extra benefits of gifts, such as points. On small screens it scrolls with the grid instead of taking its space. */
function Notice({ choice }: { choice: GiftChoice }) {
  const notice = useSelect(choice, ({ isUnconfirmed, notice }) => (isUnconfirmed ? undefined : notice));
  return (
    <div className={styles.remarks} role="status">
      {notice !== undefined && <p>{notice}</p>}
    </div>
  );
}

/** Restrictions of the chosen gift, and why it can't be sent. */
function Remarks({ choice }: { choice: GiftChoice }) {
  const tr = useTr();
  const { gift, isUnconfirmed, problem, isLocked, canReload } = useSelect(
    choice,
    ({ gift, isUnconfirmed, problem, isLocked, source, inventoryState }) => ({
      gift,
      isUnconfirmed,
      problem,
      isLocked,
      canReload: source === 'inventory' && inventoryState === 'failed',
    }),
    sameShallow,
  );
  return (
    <div className={styles.remarks} role="status">
      {gift?.isSpecial && !isUnconfirmed && (
        <p>
          {tr('Presente especial com baú')} · {specialGiftPolicyLabel(gift)}
        </p>
      )}
      {problem !== undefined && <p className={styles.trouble}>{problem}</p>}
      {isUnconfirmed && (
        <p>{tr('Este envio ainda aguarda confirmação. Consulte o mesmo envio antes de enviar outro presente.')}</p>
      )}
      {canReload && (
        <Button size="small" startIcon={<Refresh />} disabled={isLocked} onClick={() => void choice.loadInventory()}>
          {tr('Tentar novamente')}
        </Button>
      )}
    </div>
  );
}
