import type { LiveMediaConfig } from '../../media/media_config.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { RoomSight } from '../page/room_in_sight.ts';
import type { LiveCore } from '../room/live_core.ts';
import type { RoomMedia } from '../room/room_media.ts';
import { MicrophoneSwitching } from './microphone_switching.ts';
import { silencedSeat } from './silenced_seat.ts';

/** What the microphone needs of the seat that it belongs to. */
interface OwnSeat {
  /** A voice is sent from here. */
  readonly publishing: boolean;
  readonly mySeat: number | undefined;
  readonly actionBusy: boolean;
  act(action: () => Promise<unknown>): Promise<void>;
  /** Asks the back-end how the room stands now. Never fails. */
  lookAnew(): Promise<void>;
  /** Tells whether the same connection still stands afterwards. */
  switchVoice(on: boolean): Promise<boolean>;
  tellRoom(enabled: boolean): Promise<unknown>;
}

/** Whether whoever has a seat is heard. Switching off waits for nothing else that is on its way. */
export class SeatMicrophone {
  /** A guest was let onto the seat while they saw nothing of the room: nobody hears them until they do. */
  private speaksWhenSeen = false;
  private sight: RoomSight = 'seen';
  /** The request of the guest's own seat, as it was last joined with. */
  seatedBy: unknown;
  private readonly switches = new StaleGuard();
  private readonly room: MicrophoneSwitching;

  constructor(
    private readonly core: LiveCore,
    private readonly media: RoomMedia,
    private readonly seat: OwnSeat,
  ) {
    this.room = new MicrophoneSwitching(async (enabled) => {
      await seat.tellRoom(enabled);
      if (!enabled) silencedSeat.write(undefined);
    });
  }

  /** A connection to the room is about to be made. Tells whether a guest comes to this seat for the first time. */
  prepare({ publisher, audio }: LiveMediaConfig): boolean {
    const { core, media, room, seatedBy } = this;
    this.seatedBy = publisher && !core.hosting ? audio.mySeatRequestId : undefined;
    if (!publisher) room.pending = undefined;
    const isNew = this.seatedBy !== seatedBy;
    if (isNew) {
      if (silencedSeat.is(this.seatedBy)) room.pending ??= false;
      this.speaksWhenSeen = publisher && this.sight !== 'seen' && room.pending !== false;
    }
    // A call may have switched it off while the room was prepared.
    if (core.hosting && !media.microphoneEnabled) room.pending ??= false;
    const enabled = room.pending ?? audio.microphoneEnabled;
    if (typeof enabled === 'boolean') media.local.microphoneEnabled = enabled;
    // Only here: the guest may see the room in another window, and speak there.
    if (this.speaksWhenSeen) media.local.microphoneEnabled = false;
    return isNew && publisher;
  }

  /** Somebody who looks at another page doesn't see that they may speak now. */
  get isUnnoticed(): boolean {
    return this.speaksWhenSeen && this.sight === 'under a page';
  }

  /** Whoever is on the air already knows it, and goes on speaking when they look elsewhere. */
  setSight(sight: RoomSight): void {
    this.sight = sight;
    if (sight === 'seen' && this.speaksWhenSeen) void this.speakAsSeen();
  }

  private async speakAsSeen(): Promise<void> {
    await this.seat.lookAnew();
    if (this.sight === 'seen' && this.speaksWhenSeen) this.switchOrTell(true);
  }

  toggle(): void {
    const { media, seat } = this;
    if (media.microphoneEnabled) this.switchOrTell(false);
    else if (seat.publishing && !seat.actionBusy) this.switchOrTell(true);
  }

  private switchOrTell(enabled: boolean): void {
    const { media, seat } = this;
    const change = () => this.switch(enabled);
    (seat.actionBusy ? change() : seat.act(change)).catch((error) => {
      logStep('audio room: microphone not switched', error);
      // Nothing is left to adjust for whoever has left the seat meanwhile.
      if (seat.publishing) media.tell('Não foi possível ajustar o microfone. Tente novamente.');
    });
  }

  async silence(): Promise<void> {
    const { core, media, seat } = this;
    const isSpeaker = seat.publishing || core.hosting || seat.mySeat !== undefined;
    // It may be on its way to being switched on.
    const mayBeHeard = media.microphoneEnabled || this.speaksWhenSeen || seat.actionBusy;
    if (isSpeaker && mayBeHeard) await this.switch(false);
  }

  async switch(enabled: boolean): Promise<void> {
    const { core, media, room, seat } = this;
    const newest = this.switches.begin();
    this.speaksWhenSeen = false;
    silencedSeat.write(enabled ? undefined : this.seatedBy);
    if (!enabled || !seat.publishing) {
      // The next connection to the seat begins with it, and the room hears of it then.
      room.pending = enabled;
      media.local.microphoneEnabled = enabled;
      core.notify();
    }
    if (!seat.publishing) return;
    if (!(await seat.switchVoice(enabled)) || !newest()) return;
    media.local.microphoneEnabled = enabled;
    core.notify();
    await room.tell(enabled);
  }

  /** A guest with the microphone on, who isn't just switching it. */
  get isUndisturbed(): boolean {
    const { core, media, room, seat } = this;
    const isOn = seat.publishing && media.microphoneEnabled;
    return isOn && !core.hosting && !seat.actionBusy && room.pending === undefined;
  }

  /**
   * What the room says of the own seat, and whether the microphone was undisturbed when it was asked. Off in one window is
   * off in all of them: nobody hears the seat, so nobody should be told that it is on.
   */
  async follow(isOn: boolean | undefined, wasUndisturbed: boolean): Promise<void> {
    if (isOn !== false || !(this.speaksWhenSeen || (wasUndisturbed && this.isUndisturbed))) return;
    this.speaksWhenSeen = false;
    this.media.local.microphoneEnabled = false;
    await this.seat.switchVoice(false);
  }

  /** The room may still have to hear of the last switch. */
  repeat(): Promise<void> {
    return this.room.repeat();
  }
}
