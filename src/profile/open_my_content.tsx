import { type CSSProperties, useEffect, useState } from 'react';
import { type GiftInventoryItem, giftInventory } from '../gifts/owned_gifts.ts';
import { useTr } from '../i18n/locale.ts';
import { ContentSheet } from '../my_content/my_content_sheet.tsx';
import { useApi } from '../scopes.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showOrvikModalBottomSheet } from '../widgets/modals.tsx';
import { ProfileGiftInventory } from './profile_gift_inventory.tsx';
import type { LookSection } from './worn_look.ts';

interface CollectionOptions {
  section: LookSection;
  onOpenWallet: () => void;
  onChanged: () => void;
}

/** Opens a sheet with the user's frames, bubbles, entrances and gifts. It closes when the session ends. */
export async function openCollection(navigator: PageNavigator, options: CollectionOptions): Promise<void> {
  const { onOpenWallet, onChanged } = options;
  const opensWallet = await showOrvikModalBottomSheet<true>(
    navigator,
    (route) => <Collection {...options} onClose={() => route.close()} onOpenWallet={() => route.close(true)} />,
    { maxWidth: 540, safeArea: true, tall: true },
  );
  onChanged();
  if (opensWallet) onOpenWallet();
}

function Collection({ section, onOpenWallet, onChanged, onClose }: CollectionOptions & { onClose: () => void }) {
  const tr = useTr();
  const gifts = useOwnedGifts();
  return (
    <div data-testid="profile-collection-sheet" style={{ '--content-height': '83dvh' } as CSSProperties}>
      <ContentSheet
        firstSection={section}
        gifts={<ProfileGiftInventory gifts={gifts} onOpenWallet={onOpenWallet} />}
        backLabel={tr('Voltar ao perfil')}
        onBack={onClose}
        onClose={onClose}
        onChanged={onChanged}
      />
    </div>
  );
}

/** Loads the gifts when the sheet opens, so that they are there when the user selects their tab. */
function useOwnedGifts(): readonly GiftInventoryItem[] | 'failed' | undefined {
  const api = useApi();
  const [gifts, setGifts] = useState<readonly GiftInventoryItem[] | 'failed'>();
  useEffect(() => {
    let isOpen = true;
    api.request('GET', '/wallet/inventory').then(
      (response) => isOpen && setGifts(giftInventory(response)),
      () => isOpen && setGifts('failed'),
    );
    return () => {
      isOpen = false;
    };
  }, [api]);
  return gifts;
}
