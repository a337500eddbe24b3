import { jsonMap } from '../data/json.ts';
import { ServerClock } from '../data/server_clock.ts';
import { tr } from '../i18n/locale.ts';
import type { ChatCallController } from './call_controller.ts';
import type { ChatCall } from './chat_call.ts';

const heartbeatSeconds = 10;
const refreshSeconds = { connected: 15, disconnected: 4 };

/** Ticks once a second: ends an expired call, and otherwise sends heartbeats or polls for changes. */
export class CallClock {
  private readonly server = new ServerClock();
  private readonly timer = setInterval(() => this.tick(), 1_000);
  private ticks = 0;
  private heartbeatBusy = false;
  /** The `expiresAt` for which the back-end has been asked once whether the call is really over. */
  private checkedExpiry: number | undefined;

  constructor(private readonly calls: ChatCallController) {}

  /** The server's time in milliseconds, or the device's until the server's is known. */
  get now(): number {
    return this.server.now ?? Date.now();
  }

  sync({ serverTime }: ChatCall): void {
    this.server.sync(serverTime);
  }

  dispose(): void {
    clearInterval(this.timer);
  }

  private tick(): void {
    const { calls } = this;
    const { call } = calls;
    if (calls.userId === undefined || calls.isAway) return;
    this.ticks++;
    const hasExpired = call?.expiresAt !== undefined && !call.isEnded && this.now >= call.expiresAt;
    if (hasExpired && (calls.incoming || calls.isOnThisPage)) {
      this.expire(call);
      return;
    }
    if (calls.busy) calls.changed();
    const interval = calls.chat.connected ? refreshSeconds.connected : refreshSeconds.disconnected;
    if (this.ticks % heartbeatSeconds === 0 && call?.status === 'active' && calls.mediaOwner.ownsCall)
      void this.heartbeat(call);
    else if (this.ticks % interval === 0) void calls.refresh();
  }

  private expire({ status, expiresAt }: ChatCall): void {
    const { calls } = this;
    // The response may extend the call, so wait for it.
    if (calls.refreshing) return;
    // The back-end may have extended the call at the last moment, so ask it once.
    if (status === 'active' && this.checkedExpiry !== expiresAt) {
      this.checkedExpiry = expiresAt;
      void calls.refresh();
      return;
    }
    calls.error = status === 'active' ? tr('A conexão expirou. Inicie uma nova chamada.') : undefined;
    // While this device was offline, the user may have continued the call on another one.
    void calls.end({ unlessElsewhere: true });
  }

  /** Tells the back-end that this page still carries the call. */
  private async heartbeat(call: ChatCall): Promise<void> {
    const { calls } = this;
    const { isCurrent, canCapture } = calls.watchCall(call);
    if (this.heartbeatBusy || !canCapture()) return;
    this.heartbeatBusy = true;
    try {
      const response = await calls.requests.act(call.id, 'heartbeat');
      if (isCurrent()) calls.apply(jsonMap(response.call));
      if (canCapture()) calls.mediaOwner.device?.touch();
    } catch {
      if (isCurrent()) void calls.refresh();
    } finally {
      this.heartbeatBusy = false;
    }
  }
}
