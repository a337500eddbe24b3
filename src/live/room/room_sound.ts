import type { AudioRoomPlayback } from '../../media/media_transport.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from './live_controller.ts';

/** The sound switch of a live. In an audio room, `enabled` is what its transport reports. */
export class RoomSound {
  enabled = true;
  /** The user has switched the sound on, but it doesn't play yet. */
  starting = false;
  /** A call has muted the room, or the browser blocks autoplay. The user didn't mute it. */
  isMutedAutomatically = false;
  private chosen: boolean | undefined;
  private readonly requests = new StaleGuard();

  constructor(private readonly controller: LiveController) {}

  /** Whether to join an audio room with sound. The user's choice survives a change of seats. */
  get choice(): boolean {
    this.chosen ??= this.enabled;
    return this.chosen;
  }

  toggle(): void {
    const { controller } = this;
    this.isMutedAutomatically = false;
    if (controller.room?.audioOnly) {
      const wish = !this.enabled && !this.starting;
      this.chosen = wish;
      this.starting = wish;
      if (!wish) this.enabled = false;
      void this.apply(wish);
    } else {
      this.enabled = !this.enabled;
      // `room` may not be loaded yet and turn out to be an audio room, which reads `choice`.
      this.chosen = this.enabled;
      void this.apply();
      void controller.features.battles.opponent.setSound(this.enabled);
    }
    controller.notify();
  }

  /** Mutes the live during a call. */
  async mute(): Promise<void> {
    this.isMutedAutomatically ||= this.enabled;
    this.chosen = false;
    this.starting = false;
    this.enabled = false;
    this.controller.notify();
    await Promise.all([this.apply(), this.controller.features.battles.opponent.setSound(false)]);
  }

  /** Applies the playback state that an audio room's transport reports. */
  report(playback: AudioRoomPlayback): void {
    this.enabled = playback === 'playing';
    if (playback !== 'pending') this.starting = false;
    if (playback === 'blocked') this.isMutedAutomatically = true;
    // The browser allows autoplay after a tap, such as the one that takes or leaves a seat.
    else if (playback === 'playing') this.isMutedAutomatically = false;
  }

  /** When requests overlap, only the latest one updates the state. */
  async apply(wish = this.enabled): Promise<void> {
    const isCurrent = this.requests.begin();
    const { controller } = this;
    const { media } = controller;
    const { session, remoteStream } = media;
    const output = session?.transport.output;
    if (output) {
      const plays = await output.setOutput(wish).catch((error) => {
        logStep('audio room: sound not switched', error);
        return false;
      });
      if (!controller.isOpen || !isCurrent() || session !== media.session) return;
      this.enabled = output.playback ? output.playback === 'playing' : wish && plays;
      this.starting = false;
      controller.notify();
    } else if (session) {
      await media.switching(() => session.setSound(this.enabled));
    } else {
      if (remoteStream) setLivePlayback(remoteStream, wish);
      this.starting = false;
    }
  }
}

/** Mutes or unmutes a received stream. Its picture keeps playing. */
export function setLivePlayback(stream: MediaStream, enabled: boolean): void {
  for (const track of stream.getAudioTracks()) track.enabled = enabled;
}
