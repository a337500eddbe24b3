import type { ComponentProps } from 'react';
import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import styles from './gift_panel.module.css';

const GiftCatalogPanel = lazyComponent(() => import('./gift_catalog_panel.tsx').then((file) => file.GiftCatalogPanel));

/** Whoever sees the way to the gifts may soon take it: their panel is fetched while nothing else is. */
export function prepareGiftPanel(): void {
  requestIdleCallback(() => void GiftCatalogPanel.preload());
}

/** The gifts in a sheet, which is as high before they are there. */
export function GiftPanel(props: ComponentProps<typeof GiftCatalogPanel>) {
  return (
    <div className={props.embedded ? styles.embedded : styles.place}>
      <GiftCatalogPanel {...props} />
    </div>
  );
}
