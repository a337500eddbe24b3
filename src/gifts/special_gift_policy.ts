import { tr } from '../i18n/locale.ts';
import type { LiveGift } from './live_gift.ts';

export function specialGiftPolicyLabel({ svipRestricted, allowedSvipLevels }: LiveGift): string {
  if (!svipRestricted) return tr('Disponível para todos os níveis.');
  return tr('Disponível para SVIP {0} (níveis exatos).', [allowedSvipLevels.join(', ')]);
}
