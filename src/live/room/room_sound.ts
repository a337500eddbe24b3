import type { LiveMediaSession } from '../../media/media_session.ts';
import type { AudioRoomPlayback } from '../../media/media_transport.ts';
import { Latest } from '../../toolkit/latest.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveCore } from './live_core.ts';

/** Where the sound comes from at the moment. */
interface SoundSources {
  readonly session: LiveMediaSession | undefined;
  readonly remoteStream: MediaStream | undefined;
  /** Tells in the room when a switch of the session fails. */
  switching(change: () => Promise<void>): Promise<boolean>;
}

/** Whether the room is heard. In an audio room that is what its transport reports, not what was asked. */
export class RoomSound {
  enabled = true;
  /** Asked for, and not playing yet. */
  starting = false;
  /** A call has silenced the room, or the browser doesn't let it be heard yet; nobody here has asked for that. */
  gaveWay = false;
  private chosen: boolean | undefined;
  private readonly requests = new Latest();

  constructor(
    private readonly core: LiveCore,
    private readonly sources: SoundSources,
  ) {}

  /** With which sound an audio room is joined: the person's own choice outlives a change of seats. */
  get choice(): boolean {
    this.chosen ??= this.enabled;
    return this.chosen;
  }

  toggle(): void {
    const { core } = this;
    this.gaveWay = false;
    if (core.room?.audioOnly) {
      const wish = !this.enabled && !this.starting;
      this.chosen = wish;
      this.starting = wish;
      if (!wish) this.enabled = false;
      void this.apply(wish);
    } else {
      this.enabled = !this.enabled;
      // The audio room may be yet to come.
      this.chosen = this.enabled;
      void this.apply();
      void core.features.battles.setSound(this.enabled);
    }
    core.notify();
  }

  /** For a call, which has the sound of the device. */
  async mute(): Promise<void> {
    this.gaveWay ||= this.enabled;
    this.chosen = false;
    this.starting = false;
    this.enabled = false;
    this.core.notify();
    await Promise.all([this.apply(), this.core.features.battles.setSound(false)]);
  }

  /** What an audio room's transport says. */
  report(playback: AudioRoomPlayback): void {
    this.enabled = playback === 'playing';
    if (playback !== 'pending') this.starting = false;
    if (playback === 'blocked') this.gaveWay = true;
    // Whoever takes a seat or leaves it has touched the page: the sound comes by itself.
    else if (playback === 'playing') this.gaveWay = false;
  }

  /** Of two quick requests only the newer one's result counts. */
  async apply(wish = this.enabled): Promise<void> {
    const newest = this.requests.begin();
    const { core, sources } = this;
    const { session } = sources;
    const output = session?.transport.output;
    if (output) {
      const plays = await output.setOutput(wish).catch((error) => {
        logStep('audio room: sound not switched', error);
        return false;
      });
      if (!core.isOpen || !newest() || session !== sources.session) return;
      this.enabled = output.playback ? output.playback === 'playing' : wish && plays;
      this.starting = false;
      core.notify();
    } else if (session) {
      await sources.switching(() => session.setSound(this.enabled));
    } else {
      if (sources.remoteStream) setLivePlayback(sources.remoteStream, wish);
      this.starting = false;
    }
  }
}

/** Turns the sound of a received stream on or off; its picture goes on. */
export function setLivePlayback(stream: MediaStream, enabled: boolean): void {
  for (const track of stream.getAudioTracks()) track.enabled = enabled;
}
