import type { ComponentProps } from 'react';
import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import styles from './gift_panel.module.css';

const GiftCatalogPanel = lazyComponent(() => import('./gift_catalog_panel.tsx').then((file) => file.GiftCatalogPanel));

/** Preloads the panel while the browser is idle. Call it when a gift button appears. */
export function prepareGiftPanel(): void {
  requestIdleCallback(() => void GiftCatalogPanel.preload());
}

/** The lazily loaded gift panel. Its place has the final height from the start. */
export function GiftPanel(props: ComponentProps<typeof GiftCatalogPanel>) {
  return (
    <div className={props.embedded ? styles.embedded : styles.place}>
      <GiftCatalogPanel {...props} />
    </div>
  );
}
