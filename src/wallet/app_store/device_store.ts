import type { SessionController } from '../../session/session_controller.ts';
import { loadWithRetry } from '../../toolkit/load_with_retry.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { StoreBilling } from './store_billing.ts';

/** Whether this build plays a store of its own, for development and tests: `VITE_ORVIK_STORE=simulated`. */
const storeIsSimulated = import.meta.env.VITE_ORVIK_STORE === 'simulated';

const nativeAppHasStore = () => window.orvikHost?.sellsThroughStore === true;

/** Whether diamonds are sold through the device's store here. A plain browser has none. */
export function hasDeviceStore(): boolean {
  return nativeAppHasStore() || storeIsSimulated;
}

/** The way to the device's store. Only where there is one, its code is loaded. */
export class DeviceStore extends Notifier {
  /** Nothing until it is loaded. */
  billing: StoreBilling | undefined;
  private disposed = false;

  constructor(session: SessionController) {
    super();
    if (hasDeviceStore()) void this.open(session);
  }

  private async open(session: SessionController): Promise<void> {
    const [{ StoreBilling }, platform] = await loadWithRetry(() =>
      Promise.all([import('./store_billing.ts'), loadPlatform()]),
    );
    if (this.disposed) return;
    this.billing = new StoreBilling(session, platform);
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    this.billing?.dispose();
    this.clearListeners();
  }
}

async function loadPlatform() {
  if (storeIsSimulated && !nativeAppHasStore()) return new (await import('./simulated_store.tsx')).SimulatedStore();
  return new (await import('./native_store.ts')).NativeStore();
}
