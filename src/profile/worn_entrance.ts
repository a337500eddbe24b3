import { useEffect, useState } from 'react';
import { OutfitCache } from '../people/outfit_cache.ts';
import { useSession } from '../scopes.tsx';
import { type CosmeticItem, CosmeticShop } from '../shop/cosmetic_shop.ts';
import { useSelect } from '../toolkit/use_select.ts';

/** Returns the entrance from the shop that the user wears. Lives show it instead of that of the membership. */
export function useWornEntrance(): CosmeticItem | undefined {
  const session = useSession();
  const [shop] = useState(() => new CosmeticShop(session, 'entries'));
  useEffect(() => {
    void shop.load();
    return OutfitCache.revision.subscribe(() => void shop.load());
  }, [shop]);
  return useSelect(shop, ({ items }) => items?.find(isWorn));
}

function isWorn({ owned, equipped, expiresAt }: CosmeticItem): boolean {
  return owned && equipped && (expiresAt === undefined || expiresAt > Date.now());
}
