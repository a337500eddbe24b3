import type { JsonMap } from '../../data/json.ts';
import { logFailure } from '../../toolkit/step_log.ts';
import type { AudioRoomCapture } from '../audio_room/audio_room_capture.ts';
import { AudioRoomTransport } from '../audio_room/audio_room_transport.ts';
import { PlayedVoices } from '../audio_room/played_voices.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import type { AudioRoomPlayback, MediaSwitches } from '../media_transport.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../native_audio_sessions.ts';
import type { VendorClient, VendorEvents, VendorState } from './vendor_client.ts';

/** An audio room over a vendor. Plays only the speakers that the back-end lists. */
export abstract class VendorAudioRoomTransport<Id> extends AudioRoomTransport {
  protected abstract readonly client: VendorClient<Id>;
  private readonly voices = new PlayedVoices<MediaStreamTrack>(() => this.changed(), true);
  private lease: NativeRtcAudioLease | undefined;
  private sound = false;

  protected readonly events: VendorEvents<Id> = {
    // After an error, the next change tries again.
    changed: () => void this.follow().catch(logFailure('audio room: voices not received')),
    stateChanged: (state) => this.stateChanged(state),
    authorisationEnds: () => this.requestRenewal?.(),
    microphoneLost: () => this.capture?.onMicrophoneLost?.(),
    spoken: (levels) => this.updateLevels(this.idKey, levels),
  };

  /** `idKey`: the field with the vendor's id, in the media map for this user and in its list of speakers. */
  constructor(
    private readonly idKey: 'identity' | 'uid' | 'streamId',
    capture?: AudioRoomCapture,
  ) {
    super(capture);
  }

  protected join(config: LiveMediaConfig): Promise<void> {
    return this.client.join(config);
  }

  /** Starts sending. Called for users who have a seat. */
  protected abstract sendVoice(on: boolean): Promise<void>;

  override get playback(): AudioRoomPlayback {
    return this.voices.playback;
  }

  async connect(config: LiveMediaConfig, { microphone, sound }: MediaSwitches): Promise<void> {
    this.config = config;
    this.sound = sound;
    this.voices.begin(sound);
    const lease = await NativeRtcAudioSessions.shared.acquire();
    if (this.closed) return void lease.release();
    this.lease = lease;
    await this.join(config);
    if (this.closed) return;
    await NativeRtcAudioSessions.shared.reconcile();
    if (config.publisher && !this.closed) await this.sendVoice(this.microphone ?? microphone);
    if (this.closed) return;
    await this.follow();
    // A call may have muted the room while it was connecting.
    await this.voices.setOutput(this.sound);
    if (this.state === 'connecting') this.report('connected');
  }

  protected stateChanged(state: VendorState): void {
    if (state === 'lost') this.lost();
    else if (state === 'replaced') this.failAsReplaced();
    else this.report(state);
    if (state === 'connected') void this.clean(() => NativeRtcAudioSessions.shared.reconcile());
  }

  private async follow(): Promise<void> {
    if (this.closed) return;
    const { client, voices } = this;
    await client.receive((id, kind) => {
      const isHeard = this.config.audioSpeakers.some((speaker) => speaker[this.idKey] === id);
      return kind === 'audio' && id !== this.config[this.idKey] && isHeard;
    });
    if (this.closed) return;
    const tracks = client.received.map(({ track }) => track);
    for (const old of voices.seats) if (!tracks.includes(old)) voices.drop(old);
    const known = voices.seats;
    for (const track of tracks) if (!known.includes(track)) voices.play(track, new MediaStream([track]));
  }

  override async renew(config: LiveMediaConfig): Promise<void> {
    if (!this.closed) await this.client.renew(config.token);
    await super.renew(config);
  }

  setOutput(enabled: boolean): Promise<boolean> {
    this.sound = enabled;
    return this.voices.setOutput(enabled);
  }

  override updateSpeakers(speakers: readonly JsonMap[]): void {
    super.updateSpeakers(speakers);
    this.events.changed();
  }

  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    this.clearListeners();
    this.voices.close();
    await this.clean(() => this.client.close());
    this.capture?.close();
    await this.lease?.release({ nativeSessionChanged: true });
  }
}
