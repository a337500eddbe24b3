import type { OrvikApi } from '../data/api.ts';
import { ApiFailure, failureText } from '../data/api_failure.ts';
import { isJsonMap } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { tellerOf } from '../session/telling_outcomes.ts';
import { Latest } from '../toolkit/latest.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { OrvikNotice } from './orvik_notice.ts';

/** The signed-in person's notifications, as the service keeps them. */
export class NotificationList extends Notifier {
  notices: readonly OrvikNotice[] = [];
  /** The first load has ended, well or not. */
  loaded = false;
  loading = false;
  /** Why the last load failed, ready to be shown. */
  error: string | undefined;
  /** Notifications that are being marked as read. */
  marking: ReadonlySet<string> = new Set();

  private readonly loads = new Latest();
  private disposed = false;

  constructor(private readonly api: OrvikApi) {
    super();
  }

  /** One that nobody asked for is `quiet`: it leaves a shown error until it succeeds. `force` overtakes a running one. */
  async load({ quiet = false, force = false } = {}): Promise<void> {
    if (this.disposed || (this.loading && !force)) return;
    const current = this.loads.begin();
    this.loading = true;
    if (!quiet) this.error = undefined;
    this.notify();
    try {
      const { notifications } = await this.api.request('GET', '/notifications');
      if (!current()) return;
      this.notices = readNotices(notifications).filter(canBeShown);
      this.error = undefined;
    } catch (error) {
      if (current()) this.error = failureText(error, tr('Não foi possível consultar suas notificações.'));
    } finally {
      if (current()) {
        this.loaded = true;
        this.loading = false;
        this.notify();
      }
    }
  }

  async markRead(id: string): Promise<void> {
    if (this.marking.has(id)) return;
    const tell = tellerOf(this.api);
    this.mark(id, true);
    try {
      await this.api.request('POST', `/notifications/${encodeURIComponent(id)}/read`);
      if (this.disposed) return;
      // Seen at once, even when the list takes its time.
      this.notices = this.notices.map((notice) => (notice.id === id ? asRead(notice) : notice));
      await this.load({ quiet: true, force: true });
    } catch (error) {
      if (!(error instanceof ApiFailure)) throw error;
      tell(error.message);
    } finally {
      if (!this.disposed) this.mark(id, false);
    }
  }

  dispose(): void {
    this.disposed = true;
    this.loads.end();
    this.clearListeners();
  }

  private mark(id: string, isPending: boolean): void {
    const marking = new Set(this.marking);
    if (isPending) marking.add(id);
    else marking.delete(id);
    this.marking = marking;
    this.notify();
  }
}

function readNotices(notifications: unknown): OrvikNotice[] {
  if (!Array.isArray(notifications) || !notifications.every(isJsonMap)) {
    throw new TypeError('notifications must be a list of objects');
  }
  return notifications.map((notice) => new OrvikNotice(notice));
}

function asRead(notice: OrvikNotice): OrvikNotice {
  return notice.isRead ? notice : new OrvikNotice({ ...notice.json, readAt: new Date().toISOString() });
}

/** One odd notification must not take the others with it. */
function canBeShown(notice: OrvikNotice): boolean {
  try {
    return notice.id !== '' && [notice.title, notice.body].every((text) => typeof text === 'string');
  } catch {
    return false;
  }
}
