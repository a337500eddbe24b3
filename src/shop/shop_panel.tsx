import { useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { useSession } from '../scopes.tsx';
import { useShownOnPage } from '../session/outcome_snack_bar.ts';
import { usePolling } from '../toolkit/on_screen.ts';
import { LineProgress } from '../toolkit/progress.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { RefreshButton } from '../widgets/refresh_button.tsx';
import { CosmeticCard } from './bubble_or_entrance_card.tsx';
import { type CosmeticKind, CosmeticShop } from './cosmetic_shop.ts';
import styles from './shop_panel.module.css';

interface BubbleShopPanelProps {
  kind: CosmeticKind;
  /** Shows only owned items. */
  ownedOnly: boolean;
}

const refreshInterval = 30_000;

/** Chat bubbles or entrances, to buy and to wear. */
export function BubbleShopPanel({ kind, ownedOnly }: BubbleShopPanelProps) {
  const tr = useTr();
  const session = useSession();
  const [shop] = useState(() => new CosmeticShop(session, kind));
  const items = useSelect(shop, ({ items }) => items);
  const error = useSelect(shop, ({ error }) => error);
  const failedId = useSelect(shop, ({ failedId }) => failedId);
  const busy = useSelect(shop, ({ busy }) => busy);
  useShownOnPage(shop);
  // Changes when a purchase from before this page was opened takes effect.
  const revision = useSelect(OutfitCache.revision, ({ value }) => value);
  usePolling(() => void shop.load(), refreshInterval, revision);
  const isEntrance = kind === 'entries';
  const listed = items?.filter(({ owned }) => owned || !ownedOnly);
  const nothing = isEntrance ? 'Nenhuma entrada disponível no momento.' : 'Nenhum balão disponível no momento.';
  return (
    <section className={styles.panel}>
      <header className={styles.heading}>
        <h2>{tr(isEntrance ? 'Entradas' : 'Balões de mensagem')}</h2>
        <RefreshButton label={tr('Atualizar')} busy={busy} onRefresh={() => void shop.load()} />
      </header>
      <p className={styles.note}>
        {tr('Apenas visual. Sua insígnia, seu nível e sua moldura continuam independentes.')}
      </p>
      {error !== undefined && !listed?.some(({ id }) => id === failedId) && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      {!items && error === undefined && <LoadingSpinner />}
      {listed?.length === 0 && (
        <p className={styles.nothing}>{tr(ownedOnly ? 'Você ainda não possui itens nesta categoria.' : nothing)}</p>
      )}
      {listed?.map((item) => (
        <CosmeticCard key={item.id} shop={shop} kind={kind} item={item} isSold={!ownedOnly} />
      ))}
      {busy && <LineProgress aria-label={tr('Aguarde…')} />}
    </section>
  );
}
