import type { LiveVideoView } from '../../media/video_view.tsx';
import type { LiveController } from '../room/live_controller.ts';
import { PkReceiver } from './pk_receiver.ts';
import type { RoomBattles } from './room_battles.ts';

/** Failed media are retried at this interval while the two lives are together. */
const retryDelay = 4_000;

interface Connection {
  readonly path: string;
  readonly receiver: PkReceiver;
  retry?: ReturnType<typeof setTimeout>;
}

/** The sound and picture of the other live in a battle or duo. */
export class OpponentMedia {
  private connection: Connection | undefined;

  constructor(
    private readonly controller: LiveController,
    private readonly battles: RoomBattles,
  ) {}

  /** Why the picture is missing. Translated. */
  get message(): string | undefined {
    return this.connection?.receiver.message;
  }

  get view(): LiveVideoView | undefined {
    return this.connection?.receiver.view;
  }

  setSound(enabled: boolean): Promise<void> {
    return this.connection?.receiver.setSound(enabled) ?? Promise.resolve();
  }

  /** Connects, reconnects or stops, depending on the present battle or duo. */
  sync(): void {
    const { controller } = this;
    const isWanted =
      controller.isOpen && controller.phase !== 'failed' && controller.peerId !== undefined && !controller.room?.ended;
    const path = isWanted ? this.battles.opponentMediaPath : undefined;
    if (this.connection?.path === path) return;
    this.stop();
    if (path === undefined) return;
    const connection: Connection = { path, receiver: new PkReceiver(controller.api, path, () => controller.serverNow) };
    this.connection = connection;
    connection.receiver.subscribe(() => this.changed(connection));
    void connection.receiver.start(controller.media.sound.enabled);
  }

  /** Disconnects. The battle itself continues. */
  stop(): void {
    const { connection } = this;
    this.connection = undefined;
    clearTimeout(connection?.retry);
    connection?.receiver.dispose();
  }

  private changed(connection: Connection): void {
    if (!this.controller.isOpen || connection !== this.connection) return;
    const hasFailed = connection.receiver.message !== undefined;
    if (!hasFailed) {
      clearTimeout(connection.retry);
      connection.retry = undefined;
    } else {
      connection.retry ??= setTimeout(() => void this.retry(connection), retryDelay);
    }
    this.controller.notify();
  }

  /** Reconnects, after checking that the two lives are still together. */
  private async retry(connection: Connection): Promise<void> {
    const isCurrent = () => connection === this.connection && this.controller.isOpen;
    if (!isCurrent()) return;
    await this.battles.refreshPk();
    if (!isCurrent() || !this.battles.opponentMediaPath || connection.receiver.message === undefined) return;
    this.stop();
    this.sync();
    this.controller.notify();
  }
}
