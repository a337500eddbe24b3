import { type SecureStore, secureStore } from '../device/secure_store.ts';
import type { SessionController } from '../session/session_controller.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';

export const appearances = ['darkPurple', 'lightPurple'] as const;
export type OrvikAppearance = (typeof appearances)[number];

/**
 * The appearance that was shown last, whoever chose it. It can be read at once, so that the first picture of the next
 * start (index.html reads it too) already has the right colours.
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
      // The next start then begins dark.
    }
  },
};

function readAppearance(stored: string | null | undefined): OrvikAppearance {
  return stored === 'lightPurple' ? 'lightPurple' : 'darkPurple';
}

/** The light or dark look, as each person chose it for this back-end; guests share one choice. */
export class AppearanceController extends Notifier {
  appearance = lastShownAppearance.read();
  /** The stored choice is being read. Until it is there, what was shown before stays. */
  loading = true;
  /** The last choice holds, but only for as long as the app runs. */
  saveFailed = false;

  private key: string | undefined;
  private disposed = false;
  private readonly changes = new StaleGuard();
  private saves: Promise<void> = Promise.resolve();
  private readonly stopFollowing: () => void;

  constructor(
    private readonly session: SessionController,
    private readonly store: SecureStore = secureStore,
  ) {
    super();
    this.stopFollowing = session.addListener(() => this.accountChanged());
    this.accountChanged();
  }

  async setAppearance(appearance: OrvikAppearance): Promise<void> {
    const { key } = this;
    if (this.disposed || key === undefined) return;
    const current = this.changes.begin();
    this.loading = false;
    this.saveFailed = false;
    this.show(appearance);
    this.saves = this.saves.then(async () => {
      try {
        await this.store.write(key, appearance);
      } catch {
        if (!current()) return;
        this.saveFailed = true;
        this.notify();
      }
    });
    await this.saves;
  }

  dispose(): void {
    this.disposed = true;
    this.changes.end();
    this.stopFollowing();
    this.clearListeners();
  }

  private accountChanged(): void {
    const { api, phase, user } = this.session;
    // While nobody knows who it is, the look stays: a start would otherwise flash through the guests' choice.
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
    const current = this.changes.begin();
    // A choice that is still being written is to be read back.
    await this.saves;
    const stored = await this.store.read(key).catch(() => undefined);
    if (!current()) return;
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
