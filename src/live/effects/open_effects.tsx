import type { ReactNode } from 'react';
import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import { PageNavigator, type StackRoute } from '../../toolkit/navigator.tsx';
import { showOrvikModalBottomSheet } from '../../widgets/modals.tsx';
import type { LiveController } from '../room/live_controller.ts';

const LiveEffectsSheet = lazyComponent(() => import('./live_effects_sheet.tsx').then((file) => file.LiveEffectsSheet));

/** A part of the page that opens its own sheets and closes them when it is removed. */
interface SheetPlace {
  openSheet(render: (route: StackRoute) => ReactNode, options: { compact: true }): Promise<void>;
}

/** Opens the sheet where a host chooses an effect. Resolves when it is closed. */
export async function showLiveEffects(over: PageNavigator | SheetPlace, live: LiveController): Promise<void> {
  live.features.effects.open();
  const render = (route: StackRoute) => <LiveEffectsSheet live={live} onClose={() => route.close()} />;
  if (over instanceof PageNavigator) {
    await showOrvikModalBottomSheet(over, render, { maxWidth: 540, safeArea: true, tall: true });
  } else {
    await over.openSheet(render, { compact: true });
  }
}
