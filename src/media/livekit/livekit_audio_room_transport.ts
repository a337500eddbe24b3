/*
 * Joins three things with different lives: a lease on the native audio session, the room client
 * and the voices that are played. `connect` takes the lease before it opens the room, and a
 * publisher then sends the first audio track of its capture. Each change in the room's tracks goes
 * through `playTracks`, which brings the played voices into line. `close` can come in while
 * `connect` waits, so `connect` looks at `closed` again before it goes on to the next larger step.
 */
import type { JsonMap } from '../../data/json.ts';
import type { AudioRoomCapture } from '../audio_room/audio_room_capture.ts';
import { AudioRoomTransport } from '../audio_room/audio_room_transport.ts';
import { PlayedVoices } from '../audio_room/played_voices.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../audio_sessions.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import type { AudioRoomPlayback, MediaSwitches } from '../media_transport.ts';
import { LiveKitRoom } from './livekit_room.ts';

/** An audio room over a LiveKit server: whoever the back-end names as a speaker is heard, and nobody else. */
export class LiveKitAudioRoomTransport extends AudioRoomTransport {
  private readonly room: LiveKitRoom;
  private readonly voices = new PlayedVoices<MediaStreamTrack>(() => this.changed(), true);
  private lease: NativeRtcAudioLease | undefined;

  constructor(capture?: AudioRoomCapture, client?: unknown) {
    super(capture);
    this.room = new LiveKitRoom(
      {
        wants: (identity, kind) => kind === 'audio' && this.isHeard(identity),
        tracksChanged: () => this.playTracks(),
        stateChanged: (state) => this.stateChanged(state),
        spoken: (levels) => this.tellLevels('identity', levels),
      },
      client,
    );
  }

  override get playback(): AudioRoomPlayback {
    return this.voices.playback;
  }

  /**
   * Reads the speakers from the configuration at each question, so no second list has to be kept
   * in step. With speakers a and b, and a as the user's own identity, only b is heard; the user
   * would otherwise hear an echo.
   */
  private isHeard(identity: string): boolean {
    const { audioSpeakers, identity: own } = this.config;
    return identity !== own && audioSpeakers.some((speaker) => speaker.identity === identity);
  }

  async connect(config: LiveMediaConfig, { microphone, sound }: MediaSwitches): Promise<void> {
    this.config = config;
    this.voices.begin(sound);
    const lease = await NativeRtcAudioSessions.shared.acquire();
    // A `close` during the wait found no lease in the field, so the lease has to be given back
    // here.
    if (this.closed) return void lease.release();
    this.lease = lease;
    await this.room.connect(config.url, config.token);
    if (this.closed) return;
    await NativeRtcAudioSessions.shared.reconcile();
    if (config.publisher && !this.closed) await this.publish(microphone);
    if (this.closed) return;
    await this.voices.setOutput(sound);
    this.report('connected');
  }

  private async publish(microphone: boolean): Promise<void> {
    const { capture } = this;
    await capture?.setMicrophone(microphone);
    const [track] = capture?.stream?.getAudioTracks() ?? [];
    // Also reached without any capture. The error makes `connect` fail, so a speaker without a
    // voice is never reported as connected.
    if (!track) throw new Error('audio mixer unavailable');
    await this.room.send(track);
  }

  private stateChanged(state: 'connected' | 'interrupted' | 'lost'): void {
    // The client sends the voice again by itself, and keeps quiet when that fails.
    const isUnheard = state === 'connected' && this.config.publisher && !this.room.sendsVoice;
    // For a publisher, being connected is not enough: without a sent voice the connection counts
    // as lost.
    if (state === 'lost' || isUnheard) {
      this.lost();
      return;
    }
    this.report(state);
    if (state === 'connected') void this.clean(() => NativeRtcAudioSessions.shared.reconcile());
  }

  private playTracks(): void {
    if (this.closed) return;
    const tracks = this.room.received.map(({ track }) => track);
    // Compares by the track object. With b and c played and a and b received, c is dropped, a is
    // taken and b plays on untouched.
    for (const old of this.voices.seats) if (!tracks.includes(old)) this.voices.drop(old);
    const known = this.voices.seats;
    for (const track of tracks) if (!known.includes(track)) this.voices.take(track, new MediaStream([track]));
  }

  setOutput(enabled: boolean): Promise<boolean> {
    return this.voices.setOutput(enabled);
  }

  override updateSpeakers(speakers: readonly JsonMap[]): void {
    super.updateSpeakers(speakers);
    if (!this.closed) this.room.update();
  }

  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    this.clearListeners();
    this.voices.close();
    await this.clean(() => this.room.close(true));
    // `closed` was set before the first wait, so a second call does nothing. Neither of these two
    // can keep the other from ending, and a failure of either is not passed on.
    await Promise.allSettled([this.capture?.close(), this.lease?.release({ nativeSessionChanged: true })]);
  }
}
