/*
 * Both components come from one dynamically imported module, which is evaluated only once.
 */
import { lazyComponent } from '../toolkit/lazy_component.tsx';

const load = () => import('./home_hero.tsx');

export const HomeHero = lazyComponent(() => load().then((file) => file.HomeHero));
export const BattleFeature = lazyComponent(() => load().then((file) => file.BattleFeature));
