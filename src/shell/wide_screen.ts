import { BattleFeature, HomeHero } from '../discovery/lazy_home_hero.ts';
import { lazyComponent } from '../toolkit/lazy_component.tsx';

/**
 * The breakpoint of desktops: from this width on, the shell has a sidebar, and the home page shows its first live
 * large.
 */
export const wideScreen = matchMedia('(width >= 1050px)');

export const Sidebar = lazyComponent(() => import('./sidebar.tsx').then((file) => file.Sidebar));

/** Preloads the parts that only wide screens show. They are needed for the first render there. */
export async function prepareWideParts(): Promise<void> {
  if (wideScreen.matches) await Promise.all([Sidebar, HomeHero, BattleFeature].map((part) => part.preload()));
}
