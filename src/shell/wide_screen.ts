import { BattleFeature, HomeHero } from '../discovery/lazy_home_hero.ts';
import { lazyComponent } from '../toolkit/lazy_component.tsx';

/** From here on the shell has a sidebar, and the home page a stage for its first live. */
export const wideScreen = matchMedia('(width >= 1050px)');

export const Sidebar = lazyComponent(() => import('./sidebar.tsx').then((file) => file.Sidebar));

/** A phone does without them; a wide screen shows nothing before they are there. */
export async function prepareWideParts(): Promise<void> {
  if (wideScreen.matches) await Promise.all([Sidebar, HomeHero, BattleFeature].map((part) => part.preload()));
}
