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
import type { LiveMediaConfig } from '../../media_config.ts';
import type { ReceivedTrack, SentMusic, TrackKind, VendorEvents, VoiceClient } from '../vendor_client.ts';

const joinLimit = 20_000;
const levelInterval = 500;
/** Why a client has to go whose number another window has taken. */
const sameUser = /^UID_/;

// Its log goes to the vendor otherwise, and names people.
AgoraRTC.disableLogUpload();
AgoraRTC.setLogLevel(3);

/** One channel of Agora's client: each live or room has its own. */
export class AgoraChannel implements VoiceClient<number> {
  private readonly sdk: typeof AgoraRTC;
  private client: IAgoraRTCClient | undefined;
  private microphone: IMicrophoneAudioTrack | undefined;
  private ourPicture: ILocalVideoTrack | undefined;
  private ourSound: ILocalAudioTrack | undefined;
  private voiceVolume = 1;
  private cameraOn = true;
  /** What the SDK has opened for us, also while it is still on its way to the channel. */
  private readonly opened = new Set<ILocalTrack>();
  /** Two quick switches must not open a device twice. */
  private readonly devices = new SerialQueue();
  private closed = false;
  private levelTimer: ReturnType<typeof setInterval> | undefined;
  private wants: (uid: number, kind: TrackKind) => boolean = () => false;
  private readonly subscriptions = new CoalescedTask((current) => this.subscribe(current));

  /** Tests bring their own SDK. */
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
    // The last one after a lost connection: others are received anew then, in tracks that nothing else tells of.
    for (const event of ['user-published', 'user-unpublished', 'user-left', 'media-reconnect-end']) {
      client.on(event, () => events.changed());
    }
    for (const event of ['token-privilege-will-expire', 'token-privilege-did-expire']) {
      client.on(event, () => events.authorisationEnds());
    }
    await withTimeout(client.join(appId, channel, token, uid), joinLimit);
    // Until now the failure of `join` told everything.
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

  private async subscribe(current: () => boolean): Promise<void> {
    const { client } = this;
    for (const user of [...(client?.remoteUsers ?? [])]) {
      for (const kind of ['audio', 'video'] as const) {
        if (this.closed || !current()) return;
        const isSent = () => (kind === 'audio' ? user.hasAudio : user.hasVideo);
        const isReceived = (kind === 'audio' ? user.audioTrack : user.videoTrack) !== undefined;
        const isWanted = isSent() && this.wants(Number(user.uid), kind);
        if (isWanted === isReceived) continue;
        try {
          await (isWanted ? client!.subscribe(user, kind) : client!.unsubscribe(user, kind));
        } catch (error) {
          // Whoever stops sending just now can't be received, which is no fault.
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
    // Never closed: that would stop a track which is ours.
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
    // It may have been switched again before its turn.
    return this.devices.run(() => this.ourPicture?.setMuted(!this.cameraOn));
  }

  setVoiceVolume(volume: number): Promise<void> {
    this.voiceVolume = volume;
    // Whoever switches off isn't heard any longer because a device is just being opened.
    this.microphone?.setVolume(percent(volume));
    return this.devices.run(async () => {
      if (!this.microphone) await this.openMicrophone();
      // It was taken away meanwhile: perhaps it is back.
      else if (this.voiceVolume > 0) await enable(this.microphone);
      this.microphone?.setVolume(percent(this.voiceVolume));
    });
  }

  private async openMicrophone(): Promise<void> {
    // Music goes out together with the voice, as rich as that.
    const options = { AEC: true, ANS: true, AGC: true, encoderConfig: 'high_quality' } as const;
    const making = this.sdk.createMicrophoneAudioTrack(options).then((track) => {
      this.microphone = track;
      // Before it goes out: nobody hears a voice that is switched off.
      track.setVolume(percent(this.voiceVolume));
      track.on('track-ended', () => void this.replaceLost(track));
      return track;
    });
    try {
      await this.publish(making);
    } catch (error) {
      this.microphone = undefined;
      throw error;
    }
  }

  /** The next microphone takes over from one that was taken away. */
  private async replaceLost(track: IMicrophoneAudioTrack): Promise<void> {
    try {
      await this.devices.run(async () => {
        if (this.closed || !track.enabled) return;
        await track.setEnabled(false);
        await enable(track);
      });
    } catch (error) {
      logStep('agora: no other microphone', error);
      if (!this.closed) this.events.microphoneLost();
    }
  }

  async playMusic(
    address: string,
    volume: number,
    tell: (status: MusicStatus) => void,
  ): Promise<SentMusic | undefined> {
    const track = await this.publish(this.sdk.createBufferSourceAudioTrack({ source: address }));
    if (!track) return undefined;
    const music: SentMusic = {
      setVolume: (next) => track.setVolume(percent(next)),
      stop: () => {
        track.stopProcessAudioBuffer();
        this.giveBack(track);
        // Silent already; without a network the answer takes as long as that.
        this.client?.unpublish(track).catch(logFailure('agora: music not taken back'));
      },
    };
    music.setVolume(volume);
    track.on('source-state-change', (state) => state === 'stopped' && tell({ completed: true }));
    track.startProcessAudioBuffer();
    track.play();
    return music;
  }

  /** None when the channel was left while it was opened. */
  private async publish<Made extends ILocalTrack>(making: Promise<Made>): Promise<Made | undefined> {
    const track = await making;
    this.opened.add(track);
    try {
      if (!this.closed) await this.client?.publish(track);
    } catch (error) {
      this.giveBack(track);
      throw error;
    }
    if (!this.closed) return track;
    this.giveBack(track);
    return undefined;
  }

  private giveBack(track: ILocalTrack): void {
    if (this.opened.delete(track)) track.close();
  }

  async close(): Promise<void> {
    this.closed = true;
    clearInterval(this.levelTimer);
    for (const track of this.opened) this.giveBack(track);
    await this.client?.leave();
  }
}

/** Opens the microphone again, or the next one when it is gone. */
async function enable(track: IMicrophoneAudioTrack): Promise<void> {
  try {
    await track.setEnabled(true);
  } catch (error) {
    const devices = await navigator.mediaDevices.enumerateDevices();
    const next = devices.find(({ kind }) => kind === 'audioinput');
    if (!next) throw error;
    await track.setDevice(next.deviceId);
    await track.setEnabled(true);
  }
}

const percent = (volume: number): number => Math.round(volume * 100);
