import { lookUp } from '../../data/look_up.ts';
import { tr } from '../../i18n/locale.ts';

/** The effects whose pictures are part of the app, with their names in Portuguese. */
export const builtInEffects: Readonly<Record<string, string>> = {
  crown: 'Coroa',
  cat: 'Gatinho',
  neon: 'Neon',
  hearts: 'Corações',
  butterfly: 'Borboletas',
  fox: 'Raposa',
  ice: 'Gelo',
  royal: 'Majestade',
  cyber: 'Cyber',
  halo: 'Auréola',
  flora: 'Flora',
  dragon: 'Dragão',
};

const noEffect = 'Sem efeito';
const categories = ['Todos', 'Realeza', 'Bichos', 'Luz', 'Romance', 'Natureza'];

/** The translated name, unless the back-end has renamed the effect. */
export function effectName(id: string, name: string): string {
  if (name === noEffect) return tr(noEffect);
  const builtIn = lookUp(builtInEffects, id);
  return name === builtIn ? tr(builtIn) : name;
}

export function effectCategoryName(category: string): string {
  const known = categories.find((name) => name === category);
  return known === undefined ? tr(category) : tr(known);
}
