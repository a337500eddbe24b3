import { type SecureStore, secureStore } from '../device/secure_store.ts';
import type { SessionController } from '../session/session_controller.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';

export const appearances = ['darkPurple', 'lightPurple'] as const;
export type OrvikAppearance = (typeof appearances)[number];

/**
 * The last appearance on this device, of any user. `localStorage` can be read synchronously, so index.html and the app
 * start with the right colours.
 */
const lastShownKey = 'orvik.appearance.last';

export const lastShownAppearance = {
  read(): OrvikAppearance {
    try {
      return readAppearance(localStorage.getItem(lastShownKey));
    } catch {
      return 'darkPurple';
    }
  },
  write(appearance: OrvikAppearance): void {
    try {
      localStorage.setItem(lastShownKey, appearance);
    } catch {
      // Storage is blocked, so the next start is dark.
    }
  },
};

function readAppearance(stored: string | null | undefined): OrvikAppearance {
  return stored === 'lightPurple' ? 'lightPurple' : 'darkPurple';
}

/** The choice between light and dark mode. It is stored for each user and back-end; guests share one. */
export class AppearanceController extends Notifier {
  appearance = lastShownAppearance.read();
  /** The stored choice is being loaded. Until then, the appearance stays as it was. */
  loading = true;
  /** The last choice couldn't be stored, and is lost when the app closes. */
  saveFailed = false;

  private key: string | undefined;
  private disposed = false;
  private readonly changes = new StaleGuard();
  /** The latest choice is read only after it is written. */
  private readonly storage = new SerialQueue();
  private readonly unsubscribe: () => void;

  constructor(
    private readonly session: SessionController,
    private readonly store: SecureStore = secureStore,
  ) {
    super();
    this.unsubscribe = session.subscribe(() => this.accountChanged());
    this.accountChanged();
  }

  async setAppearance(appearance: OrvikAppearance): Promise<void> {
    const { key } = this;
    if (this.disposed || key === undefined) return;
    const isCurrent = this.changes.begin();
    this.loading = false;
    this.saveFailed = false;
    this.show(appearance);
    await this.storage.run(async () => {
      try {
        await this.store.write(key, appearance);
      } catch {
        if (!isCurrent()) return;
        this.saveFailed = true;
        this.notify();
      }
    });
  }

  dispose(): void {
    this.disposed = true;
    this.changes.end();
    this.unsubscribe();
    this.clearListeners();
  }

  private accountChanged(): void {
    const { api, phase, user } = this.session;
    // Keeps the appearance until the user is known. Otherwise, the guests' choice would flash up at every start.
    if (phase === 'checking' || phase === 'unavailable') return;
    const key = storageKey(api.base, (phase === 'authenticated' && user?.id) || 'guest');
    if (key === this.key) return;
    this.key = key;
    this.loading = true;
    this.saveFailed = false;
    this.notify();
    void this.restore(key);
  }

  private async restore(key: string): Promise<void> {
    const isCurrent = this.changes.begin();
    const stored = await this.storage.run(() => this.store.read(key)).catch(() => undefined);
    if (!isCurrent()) return;
    this.loading = false;
    this.show(readAppearance(stored));
  }

  private show(appearance: OrvikAppearance): void {
    this.appearance = appearance;
    lastShownAppearance.write(appearance);
    this.notify();
  }
}

function storageKey(base: string, owner: string): string {
  const bytes = new TextEncoder().encode(JSON.stringify([base, owner]));
  const text = btoa(String.fromCharCode(...bytes));
  return `orvik.appearance.v1.${text.replaceAll('+', '-').replaceAll('/', '_')}`;
}
