import type { SessionController } from '../../session/session_controller.ts';
import { loadWithRetry } from '../../toolkit/load_with_retry.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { StoreBilling } from './store_billing.ts';

/** Whether this build includes a simulated store, for development and tests: `VITE_ORVIK_STORE=simulated`. */
const storeIsSimulated = import.meta.env.VITE_ORVIK_STORE === 'simulated';

const nativeAppHasStore = () => window.orvikHost?.sellsThroughStore === true;

/** Whether diamonds are sold through the device's store (in-app purchases). A plain browser has none. */
export function hasDeviceStore(): boolean {
  return nativeAppHasStore() || storeIsSimulated;
}

/** Gives access to the device's store. Its code is only loaded where such a store exists. */
export class DeviceStore extends Notifier {
  /** Undefined until its code is loaded. */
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
