import type { OrvikApi } from '../data/api.ts';
import { ApiFailure, connectionFailure } from '../data/api_failure.ts';
import { ItemCache } from '../data/item_cache.ts';
import { isJsonMap } from '../data/json.ts';
import { ServerState } from '../data/server_state.ts';
import { outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import { OrvikNotice } from './orvik_notice.ts';

/** The notifications of the signed-in user. */
export class NotificationList extends ServerState<readonly OrvikNotice[]> {
  /** Ids of the notifications that are being marked as read. */
  marking: ReadonlySet<string> = new Set();

  private readonly items = new ItemCache((json) => new OrvikNotice(json));

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível consultar suas notificações.'));
  }

  async markRead(id: string): Promise<void> {
    if (this.marking.has(id)) return;
    const showOutcome = outcomeSnackBar(this.api);
    this.mark(id, true);
    try {
      await this.api.request('POST', `/notifications/${encodeURIComponent(id)}/read`);
      // Show it as read at once, without waiting for the list.
      this.accept(
        (this.value ?? []).map((notification) => (notification.id === id ? asRead(notification) : notification)),
      );
      await this.load({ quiet: true });
    } catch (error) {
      if (!(error instanceof ApiFailure)) throw error;
      showOutcome(error.message);
    } finally {
      this.mark(id, false);
    }
  }

  protected async read(): Promise<readonly OrvikNotice[]> {
    const { notifications } = await this.api.request('GET', '/notifications');
    if (!Array.isArray(notifications) || !notifications.every(isJsonMap)) {
      throw new TypeError('notifications must be a list of objects');
    }
    return this.items.read(notifications).filter(canBeShown);
  }

  private mark(id: string, isPending: boolean): void {
    const marking = new Set(this.marking);
    if (isPending) marking.add(id);
    else marking.delete(id);
    this.marking = marking;
    this.notify();
  }
}

function asRead(notification: OrvikNotice): OrvikNotice {
  return notification.isRead
    ? notification
    : new OrvikNotice({ ...notification.json, readAt: new Date().toISOString() });
}

/** Leaves out malformed notifications, so that the others are shown. */
function canBeShown(notification: OrvikNotice): boolean {
  try {
    return notification.id !== '' && [notification.title, notification.body].every((text) => typeof text === 'string');
  } catch {
    return false;
  }
}
