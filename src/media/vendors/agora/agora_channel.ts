import AgoraRTC, {
  type IAgoraRTCClient,
  type ILocalAudioTrack,
  type ILocalTrack,
  type ILocalVideoTrack,
  type IMicrophoneAudioTrack,
} from 'agora-rtc-sdk-ng/min';
import { withTimeout } from '../../../device/timeout.ts';
import { CoalescedTask } from '../../../toolkit/coalesced_task.ts';
import { SerialQueue } from '../../../toolkit/serial_queue.ts';
import { logFailure, logStep } from '../../../toolkit/step_log.ts';
import type { MusicStatus } from '../../audio_room/music_output.ts';
import { watchDevice } from '../../capture/watch_device.ts';
import type { LiveMediaConfig } from '../../media_config.ts';
import type { ReceivedTrack, SentMusic, TrackKind, VendorEvents, VoiceClient } from '../vendor_client.ts';

const joinTimeout = 20_000;
const levelInterval = 500;
/** Reasons for a disconnect that mean that the user has joined in another window. */
const sameUser = /^UID_/;

// By default, the SDK uploads its log, which contains user names.
AgoraRTC.disableLogUpload();
AgoraRTC.setLogLevel(3);

/** One channel of Agora's SDK. Each live or audio room has its own. */
export class AgoraChannel implements VoiceClient<number> {
  private readonly sdk: typeof AgoraRTC;
  private client: IAgoraRTCClient | undefined;
  private microphone: IMicrophoneAudioTrack | undefined;
  private wasLost = false;
  private ourPicture: ILocalVideoTrack | undefined;
  private ourSound: ILocalAudioTrack | undefined;
  private voiceVolume = 1;
  private cameraOn = true;
  /** Tracks that the SDK has opened for us, including those that aren't published yet. */
  private readonly opened = new Set<ILocalTrack>();
  /** A queue, so that two quick switches don't open a device twice. */
  private readonly devices = new SerialQueue();
  private closed = false;
  private levelTimer: ReturnType<typeof setInterval> | undefined;
  private wants: (uid: number, kind: TrackKind) => boolean = () => false;
  private readonly subscriptions = new CoalescedTask((isCurrent) => this.subscribe(isCurrent));

  /** Tests pass a fake SDK. */
  constructor(
    private readonly events: VendorEvents<number>,
    sdk: unknown = AgoraRTC,
  ) {
    this.sdk = sdk as typeof AgoraRTC;
  }

  async join({ appId, channel, token, uid, publisher, audioOnly }: LiveMediaConfig): Promise<void> {
    const { events } = this;
    const client = this.sdk.createClient({ mode: 'live', codec: 'vp8', role: publisher ? 'host' : 'audience' });
    this.client = client;
    // `media-reconnect-end`: after a reconnect, others are received in new tracks, and no other event says so.
    for (const event of ['user-published', 'user-unpublished', 'user-left', 'media-reconnect-end']) {
      client.on(event, () => events.changed());
    }
    for (const event of ['token-privilege-will-expire', 'token-privilege-did-expire']) {
      client.on(event, () => events.authorisationEnds());
    }
    await withTimeout(client.join(appId, channel, token, uid), joinTimeout);
    // Listens only from now on, because `join` itself rejects when connecting fails.
    client.on('connection-state-change', (state, _, reason) => {
      if (state === 'RECONNECTING') events.stateChanged('interrupted');
      else if (state === 'DISCONNECTED') events.stateChanged(sameUser.test(reason ?? '') ? 'replaced' : 'lost');
      else if (state === 'CONNECTED') {
        events.changed();
        events.stateChanged('connected');
      }
    });
    if (audioOnly && !this.closed) this.levelTimer = setInterval(() => this.readLevels(uid), levelInterval);
  }

  private readLevels(ownUid: number): void {
    const levels = new Map<number, number>();
    if (this.microphone && this.voiceVolume > 0) levels.set(ownUid, this.microphone.getVolumeLevel());
    for (const { uid, audioTrack } of this.client?.remoteUsers ?? []) {
      if (audioTrack) levels.set(Number(uid), audioTrack.getVolumeLevel());
    }
    this.events.spoken(levels);
  }

  async renew(token: string): Promise<void> {
    await this.client?.renewToken(token);
  }

  receive(wants: (uid: number, kind: TrackKind) => boolean): Promise<void> {
    this.wants = wants;
    return this.subscriptions.request();
  }

  private async subscribe(isCurrent: () => boolean): Promise<void> {
    const { client } = this;
    for (const user of [...(client?.remoteUsers ?? [])]) {
      for (const kind of ['audio', 'video'] as const) {
        if (this.closed || !isCurrent()) return;
        const isSent = () => (kind === 'audio' ? user.hasAudio : user.hasVideo);
        const isReceived = (kind === 'audio' ? user.audioTrack : user.videoTrack) !== undefined;
        const isWanted = isSent() && this.wants(Number(user.uid), kind);
        if (isWanted === isReceived) continue;
        try {
          await (isWanted ? client!.subscribe(user, kind) : client!.unsubscribe(user, kind));
        } catch (error) {
          // Fails as expected if the sender has just stopped.
          if (!this.closed && isSent()) throw error;
        }
      }
    }
  }

  get received(): Array<ReceivedTrack<number>> {
    return (this.client?.remoteUsers ?? []).flatMap(({ uid, audioTrack, videoTrack }) =>
      [audioTrack, videoTrack].flatMap((track) =>
        track ? [{ id: Number(uid), track: track.getMediaStreamTrack() }] : [],
      ),
    );
  }

  send(stream: MediaStream): Promise<void> {
    return this.devices.run(async () => {
      for (const track of stream.getTracks()) await this.sendOurs(track);
    });
  }

  private async sendOurs(mediaStreamTrack: MediaStreamTrack): Promise<void> {
    // Don't close these tracks: that would stop the camera or microphone, which `LocalMedia` owns.
    if (mediaStreamTrack.kind === 'video') {
      this.ourPicture = this.sdk.createCustomVideoTrack({ mediaStreamTrack, optimizationMode: 'motion' });
      await this.client?.publish(this.ourPicture);
    } else {
      this.ourSound = this.sdk.createCustomAudioTrack({ mediaStreamTrack });
      await this.client?.publish(this.ourSound);
    }
  }

  replace(track: MediaStreamTrack): Promise<void> {
    return this.devices.run(async () => {
      if (track.kind === 'video') {
        await this.ourPicture?.replaceTrack(track, false);
      } else if (this.ourSound) {
        await this.client?.unpublish(this.ourSound);
        await this.sendOurs(track);
      }
    });
  }

  setCamera(on: boolean): Promise<void> {
    this.cameraOn = on;
    // Reads `cameraOn` when its turn comes, because the host may have switched again.
    return this.devices.run(() => this.ourPicture?.setMuted(!this.cameraOn));
  }

  setVoiceVolume(volume: number): Promise<void> {
    this.voiceVolume = volume;
    // Takes effect at once instead of waiting in the queue behind a device that is being opened.
    this.microphone?.setVolume(percent(volume));
    return this.devices.run(async () => {
      // A lost microphone is opened again only when the speaker switches on.
      if (!this.microphone && (this.voiceVolume > 0 || !this.wasLost)) await this.openMicrophone();
      this.microphone?.setVolume(percent(this.voiceVolume));
    });
  }

  private async openMicrophone(): Promise<void> {
    // High quality, because the music is sent together with the voice.
    const options = { AEC: true, ANS: true, AGC: true, encoderConfig: 'high_quality' } as const;
    const making = this.sdk.createMicrophoneAudioTrack(options).then((track) => {
      this.microphone = track;
      // Once a volume is set, the SDK returns the track that it sends instead of the device's.
      watchDevice(track.getMediaStreamTrack(), (isPaused) => void this.replaceLost(track, isPaused));
      // Set the volume before the track is published, so that a muted speaker isn't heard.
      track.setVolume(percent(this.voiceVolume));
      return track;
    });
    try {
      await this.publish(making);
    } catch (error) {
      this.microphone = undefined;
      throw error;
    }
  }

  /** Opens another microphone after the device was lost, unless the user has paused it. */
  private async replaceLost(track: IMicrophoneAudioTrack, isPaused: boolean): Promise<void> {
    if (this.closed || track !== this.microphone) return;
    this.microphone = undefined;
    this.wasLost = true;
    this.remove(track);
    if (isPaused) return this.events.microphoneLost();
    try {
      await this.devices.run(async () => {
        if (!this.closed && !this.microphone) await this.openMicrophone();
      });
    } catch (error) {
      logStep('agora: no other microphone', error);
      if (!this.closed) this.events.microphoneLost();
    }
  }

  async playMusic(
    address: string,
    volume: number,
    onStatus: (status: MusicStatus) => void,
  ): Promise<SentMusic | undefined> {
    const track = await this.publish(this.sdk.createBufferSourceAudioTrack({ source: address }));
    if (!track) return undefined;
    const music: SentMusic = {
      setVolume: (next) => track.setVolume(percent(next)),
      stop: () => {
        track.stopProcessAudioBuffer();
        this.remove(track);
      },
    };
    music.setVolume(volume);
    track.on('source-state-change', (state) => state === 'stopped' && onStatus({ completed: true }));
    track.startProcessAudioBuffer();
    track.play();
    return music;
  }

  /** Returns undefined when the channel was left meanwhile. */
  private async publish<Made extends ILocalTrack>(making: Promise<Made>): Promise<Made | undefined> {
    const track = await making;
    this.opened.add(track);
    try {
      if (!this.closed) await this.client?.publish(track);
    } catch (error) {
      this.closeTrack(track);
      throw error;
    }
    if (!this.closed) return track;
    this.closeTrack(track);
    return undefined;
  }

  /** Doesn't wait for the response, which would take long without a network. The track is silent at once. */
  private remove(track: ILocalTrack): void {
    this.closeTrack(track);
    this.client?.unpublish(track).catch(logFailure('agora: track not unpublished'));
  }

  private closeTrack(track: ILocalTrack): void {
    if (this.opened.delete(track)) track.close();
  }

  async close(): Promise<void> {
    this.closed = true;
    clearInterval(this.levelTimer);
    for (const track of this.opened) this.closeTrack(track);
    await this.client?.leave();
  }
}

const percent = (volume: number): number => Math.round(volume * 100);
