import { lookUp } from '../data/look_up.ts';
import { tr } from '../i18n/locale.ts';
import type { CosmeticItem } from './cosmetic_shop.ts';

/** The original names of the catalog, which are translated. A renamed entrance is shown as it is. */
const entranceNames: Readonly<Record<string, string>> = {
  'golden-ride': 'Passeio dourado',
  'blue-neon': 'Neon azul',
  'emerald-racer': 'Esmeralda veloz',
};

export function cosmeticName({ id, name }: Pick<CosmeticItem, 'id' | 'name'>): string {
  const builtIn = lookUp(entranceNames, id);
  return name === builtIn ? tr(builtIn) : tr(name);
}
