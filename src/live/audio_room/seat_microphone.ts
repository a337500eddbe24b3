import { tr } from '../../i18n/locale.ts';
import type { LiveMediaConfig } from '../../media/media_config.ts';
import { hideSnackBar, showSnackBar } from '../../toolkit/snack_bar.tsx';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { RoomMedia } from '../room/room_media.ts';
import { MicrophoneSwitching } from './microphone_switching.ts';
import type { RoomSeats } from './room_seats.ts';
import type { RoomVisibility } from './room_visibility.ts';
import { silencedSeat } from './silenced_seat.ts';

const heardMessage = () => tr('O microfone é seu. A sala já ouve você.');

/** The microphone of the user's own seat. Muting never waits for other requests in flight. */
export class SeatMicrophone {
  /** Set when a guest got a seat while the room wasn't visible. The guest stays muted until they see the room. */
  private isUnmutePending = false;
  /** Joining may begin before the page of the room is there. */
  private visibility: RoomVisibility = 'unseen';
  /** The id of the request that led to the guest's seat, as of the last join. */
  seatedBy: string | undefined;
  private readonly switches = new StaleGuard();
  private readonly reports: MicrophoneSwitching;

  constructor(
    private readonly controller: LiveController,
    private readonly media: RoomMedia,
    private readonly seats: RoomSeats,
  ) {
    this.reports = new MicrophoneSwitching(async (enabled) => {
      await seats.sendMicrophoneState(enabled);
      if (!enabled) silencedSeat.write(undefined);
    });
  }

  /**
   * Called before connecting. Decides whether the microphone starts muted, and returns whether the guest is new on this
   * seat.
   */
  prepare({ publisher, audio, seatRequestId }: LiveMediaConfig): boolean {
    const { controller, media, reports, seatedBy } = this;
    this.seatedBy = publisher && !controller.isHosting ? seatRequestId : undefined;
    if (!publisher) reports.pending = undefined;
    const isNew = this.seatedBy !== seatedBy;
    if (silencedSeat.is(this.seatedBy)) reports.pending ??= false;
    // A call may have muted the microphone while the room was being created.
    if (controller.isHosting && !media.microphoneEnabled) reports.pending ??= false;
    // A late response may be older than the guest's last change on this seat.
    const staysMuted = !isNew && !media.microphoneEnabled;
    const enabled = reports.pending ?? (staysMuted ? false : audio.microphoneEnabled);
    if (isNew) this.isUnmutePending = publisher && this.visibility !== 'seen' && enabled !== false;
    // The guest has left the seat while waiting to be unmuted, but the back-end didn't free it.
    else if (reports.pending === false) this.isUnmutePending = false;
    if (typeof enabled === 'boolean') media.local.microphoneEnabled = enabled;
    // Doesn't set `reports.pending`: the guest may see the room in another window, and speak there.
    if (this.isUnmutePending) media.local.microphoneEnabled = false;
    return isNew && publisher;
  }

  /** Tells a guest who is new on a seat whether the room hears them. */
  announceSeat(): void {
    // Otherwise the new message would wait until this one is over.
    hideSnackBar(tr('Solicitação enviada'));
    if (!this.isUnmutePending) {
      const { microphoneEnabled } = this.media;
      showSnackBar(microphoneEnabled ? heardMessage() : tr('O microfone é seu, mas está desligado.'));
    } else if (this.visibility === 'under a page') {
      showSnackBar(tr('O microfone é seu. Volte à sala para falar.'));
    }
  }

  /** Removes the message that the room hears the guest, who may mute or leave while it is still shown. */
  retractAnnouncement(): void {
    hideSnackBar(heardMessage());
  }

  /**
   * Unmutes a guest who was waiting to see the room, once the back-end has said that no other window has muted the seat.
   * A guest who speaks already stays unmuted when the room is covered.
   */
  setVisibility(visibility: RoomVisibility): void {
    this.visibility = visibility;
    if (this.mayUnmute) void this.seats.refreshAgain();
  }

  /** Whether the guest was waiting to see the room, and sees it now. */
  get mayUnmute(): boolean {
    return this.visibility === 'seen' && this.isUnmutePending;
  }

  toggle(): void {
    const { media, seats } = this;
    if (media.microphoneEnabled) this.switchOrShowError(false);
    else if (seats.publishing && !seats.isBusy) this.switchOrShowError(true);
  }

  private switchOrShowError(enabled: boolean): void {
    const { media, seats } = this;
    const change = () => this.switch(enabled);
    (seats.isBusy ? change() : seats.act(change)).catch((error) => {
      logStep('audio room: microphone not switched', error);
      // If the user has left the seat meanwhile, the error doesn't matter any more.
      if (seats.publishing) media.showMessage('Não foi possível ajustar o microfone. Tente novamente.');
    });
  }

  async silence(): Promise<void> {
    const { controller, media, seats } = this;
    const isSpeaker = seats.publishing || controller.isHosting || seats.mySeat !== undefined;
    // With an action in flight, the microphone may be about to be switched on.
    const mayBeHeard = media.microphoneEnabled || this.isUnmutePending || seats.isBusy;
    if (isSpeaker && mayBeHeard) await this.switch(false);
  }

  async switch(enabled: boolean): Promise<void> {
    const { controller, media, reports, seats } = this;
    const isCurrent = this.switches.begin();
    const isNewGuest = enabled && this.isUnmutePending;
    this.isUnmutePending = false;
    silencedSeat.write(enabled ? undefined : seats.requestId);
    if (!enabled) this.retractAnnouncement();
    if (!enabled || !seats.publishing) {
      // The next connection to the seat starts with this state, and the back-end is told then.
      reports.pending = enabled;
      media.local.microphoneEnabled = enabled;
      controller.notify();
    }
    if (!seats.publishing) return;
    if (!(await seats.audio.switchVoice(enabled)) || !isCurrent()) return;
    media.local.microphoneEnabled = enabled;
    controller.notify();
    if (isNewGuest) this.announceSeat();
    await reports.report(enabled);
  }

  /** Whether a guest's microphone is on and no change of it is in flight. */
  get isUndisturbed(): boolean {
    const { controller, media, reports, seats } = this;
    const isOn = seats.publishing && media.microphoneEnabled;
    return isOn && !controller.isHosting && !seats.isBusy && reports.pending === undefined;
  }

  /**
   * Applies what the back-end says about the own seat. Muted in one window means muted in all: the room doesn't hear
   * the seat, so the button must not say "on". `before`: `isUndisturbed` and `mayUnmute` at the time of the request.
   */
  async applyRemoteState(isOn: boolean | undefined, before: Pick<this, 'isUndisturbed' | 'mayUnmute'>): Promise<void> {
    if (isOn && before.mayUnmute && this.mayUnmute) this.switchOrShowError(true);
    if (isOn !== false || !(this.isUnmutePending || (before.isUndisturbed && this.isUndisturbed))) return;
    await this.muteHere();
  }

  /**
   * Called when another tab has stored something. If the guest has muted or left the seat there, this tab doesn't wait
   * until the back-end knows: the room would hear it meanwhile.
   */
  readonly followOtherTabs = (): void => {
    if (silencedSeat.is(this.seatedBy)) this.muteHere().catch(logFailure('audio room: not muted like another tab'));
  };

  /** Mutes this window without telling the back-end, which another window does. */
  private async muteHere(): Promise<void> {
    this.switches.end();
    // An unmuting that the back-end hasn't confirmed is older, and must not be sent again.
    if (this.reports.pending) this.reports.pending = undefined;
    this.isUnmutePending = false;
    this.media.local.microphoneEnabled = false;
    this.controller.notify();
    await this.seats.audio.switchVoice(false);
  }

  /** Retries an unsent change of the microphone. */
  repeat(): Promise<void> {
    return this.reports.repeat();
  }
}
