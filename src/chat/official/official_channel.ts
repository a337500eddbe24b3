import { failureText } from '../../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonBigInt, jsonText } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { ChatController } from '../chat_controller.ts';

/** The messages of an official channel, in which the service writes to its users. */
export class OfficialChannel extends Notifier {
  /** Sorted by id, without duplicates. */
  messages: readonly JsonMap[] = [];
  loading = false;
  hasOlder = false;
  error: string | undefined;

  private loaded = false;
  private disposed = false;
  private readonly isSameUser: () => boolean;
  private readonly unsubscribe: () => void;

  /** `isOnScreen` tells whether the channel is visible. Otherwise nothing is loaded or marked as read. */
  constructor(
    private readonly chat: ChatController,
    private readonly id: string,
    private readonly isOnScreen: () => boolean,
  ) {
    super();
    this.isSameUser = chat.watchUser();
    this.unsubscribe = chat.events.subscribe(({ type }) => {
      if (type === 'official' || type === 'resync') this.refresh();
    });
    void this.load();
  }

  /** The channel is open, and the user who opened it is still signed in. */
  get isCurrent(): boolean {
    return !this.disposed && this.isSameUser();
  }

  /** Loads new messages if the channel is visible. */
  refresh(): void {
    if (this.isOnScreen()) void this.load();
  }

  /**
   * Loads the newest page, or with `older` the one before the oldest known message. Never rejects: the error is in
   * `error`.
   */
  async load({ older = false } = {}): Promise<void> {
    if (this.loading || !this.isCurrent) return;
    this.loading = true;
    this.error = undefined;
    this.notify();
    const [oldest] = this.messages;
    const before = older && oldest ? `?before=${encodeURIComponent(idOf(oldest))}` : '';
    try {
      const { messages, hasMore } = await this.request('GET', `/messages${before}`);
      if (!this.isCurrent) return;
      const newest = this.merge(messages);
      if (older || !this.loaded) this.hasOlder = hasMore === true;
      this.loaded = true;
      this.notify();
      if (!older && newest !== undefined) await this.markRead(newest);
    } catch (error) {
      if (this.isCurrent) this.error = failureText(error, tr('Não foi possível atualizar o canal.'));
    }
    if (!this.isCurrent) return;
    this.loading = false;
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    this.unsubscribe();
    this.clearListeners();
  }

  /** Adds messages and returns the id of the newest one received. */
  private merge(received: unknown): string | undefined {
    if (!Array.isArray(received) || !received.every(isJsonMap))
      throw new TypeError('messages must be a list of objects');
    const order = new Map([...this.messages, ...received].map((message) => [idOf(message), jsonBigInt(message.id)]));
    if ([...order.values()].includes(undefined)) throw new TypeError('ids must be decimal numbers');
    const byId = new Map([...this.messages, ...received].map((message) => [idOf(message), message]));
    const compare = (a: string, b: string) => (order.get(a)! < order.get(b)! ? -1 : 1);
    this.messages = [...byId.keys()].sort(compare).map((id) => byId.get(id)!);
    return received.map(idOf).sort(compare).at(-1);
  }

  private async markRead(messageId: string): Promise<void> {
    if (this.chat.demoReadOnly || !this.isOnScreen()) return;
    await this.request('POST', '/read', { messageId });
    if (this.isCurrent) this.chat.refreshSoon();
  }

  private request(method: string, path: string, body?: JsonMap): Promise<JsonMap> {
    return this.chat.api.request(method, `/official/channels/${encodeURIComponent(this.id)}${path}`, { body });
  }
}

function idOf(message: JsonMap): string {
  return jsonText(message.id) ?? '';
}
