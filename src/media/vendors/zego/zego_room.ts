import type { ZegoExpressEngine } from 'zego-express-engine-webrtc';
import type {
  ZegoEvent,
  ZegoPlayerState,
  ZegoPublisherState,
} from 'zego-express-engine-webrtc/sdk/code/zh/ZegoExpressEntity.web';
import { withTimeout } from '../../../device/timeout.ts';
import { CoalescedTask } from '../../../toolkit/coalesced_task.ts';
import { SerialQueue } from '../../../toolkit/serial_queue.ts';
import { logStep } from '../../../toolkit/step_log.ts';
import type { MusicStatus } from '../../audio_room/music_output.ts';
import { AudioMix } from '../../capture/audio_mix.ts';
import { watchDevice } from '../../capture/watch_device.ts';
import type { LiveMediaConfig } from '../../media_config.ts';
import { zegoBitrate, zegoMusicBitrate } from '../../quality.ts';
import type { ReceivedTrack, SentMusic, TrackKind, VendorEvents, VendorState, VoiceClient } from '../vendor_client.ts';
import { ZegoEngineLease } from './zego_engine.ts';

const loginTimeout = 20_000;
const levelInterval = 500;
const voiceQuality = { AEC: true, ANS: true, AGC: true };

type LocalStream = Awaited<ReturnType<ZegoExpressEngine['createZegoStream']>>;

/** One room of ZEGO's engine. Senders are identified by the id of their stream. */
export class ZegoRoom implements VoiceClient<string> {
  private config: LiveMediaConfig | undefined;
  private engine: ZegoExpressEngine | undefined;
  private readonly unsubscribers: Array<() => void> = [];
  private isIn = false;
  private closed = false;
  private leave: () => void = () => {};

  /** The ids of the streams that others send now. */
  private readonly offered = new Set<string>();
  private readonly playing = new Map<string, MediaStream>();
  private readonly darkened = new Set<string>();
  private wants: (id: string, kind: TrackKind) => boolean = () => false;
  private readonly subscriptions = new CoalescedTask((isCurrent) => this.subscribe(isCurrent));

  private own: LocalStream | undefined;
  private sound: AudioMix | undefined;
  private cameraOn = true;
  private voiceVolume = 1;
  /** The clone of the camera's track that is sent. */
  private ourPicture: MediaStreamTrack | undefined;
  /** In a live: whether the host's stream is being sent or received. */
  private mediaFlows = false;
  /** Another microphone is being opened for `own`. */
  private isReopening = false;
  /** A queue, so that two quick switches don't open a device twice. */
  private readonly devices = new SerialQueue();

  constructor(
    private readonly events: VendorEvents<string>,
    private readonly lease: ZegoEngineLease = ZegoEngineLease.shared,
  ) {}

  async join(config: LiveMediaConfig): Promise<void> {
    const { roomId, identity, token, audioOnly } = config;
    const engine = this.lease.acquire(config);
    this.config = config;
    this.engine = engine;
    // Registered before the login, which reports the streams that exist already.
    this.on('roomStreamUpdate', (room, change, streams) => {
      if (room !== roomId) return;
      for (const { streamID } of streams) {
        if (change === 'ADD') this.offered.add(streamID);
        else this.offered.delete(streamID);
      }
      this.events.changed();
    });
    this.on('remoteCameraStatusUpdate', (stream, status) => {
      if (status === 'MUTE') this.darkened.add(stream);
      else this.darkened.delete(stream);
      this.events.changed();
    });
    // After a reconnect, others are received in new tracks.
    for (const event of ['playerVideoTrackUpdate', 'playerAudioTrackUpdate'] as const) {
      this.on(event, () => this.events.changed());
    }
    this.on('publisherStateUpdate', (own) => this.mediaChanged(own));
    if (!audioOnly) this.on('playerStateUpdate', (played) => this.mediaChanged(played));
    this.on('tokenWillExpire', (room) => room === roomId && this.events.authorisationEnds());
    const login = engine.loginRoom(roomId, token, { userID: identity, userName: identity }, { userUpdate: false });
    // When the room is left during the login, the engine never settles its promise.
    const left = new Promise<never>((_, reject) => {
      this.leave = () => reject(new Error('room left'));
    });
    const isAdmitted = await withTimeout(Promise.race([login, left]), loginTimeout);
    if (!isAdmitted) throw new Error('login refused');
    if (this.closed) return;
    // Listens only from now on, because `join` itself rejects when connecting fails.
    this.on('roomStateChanged', (room, reason, errorCode) => {
      if (room !== roomId) return;
      // Checked first, because this state may come with an error code although the engine keeps trying.
      if (reason === 'RECONNECTING') this.events.stateChanged('interrupted');
      else if (errorCode !== 0 || /KICKOUT|_FAILED/.test(reason)) this.events.stateChanged(endedBy(errorCode));
      else if (reason === 'RECONNECTED' && (audioOnly || this.mediaFlows)) this.events.stateChanged('connected');
    });
    this.isIn = true;
    if (!audioOnly) return;
    this.on('deviceError', () => this.recoverMicrophone());
    const own = new Map<string, number>();
    this.on('capturedSoundLevelUpdate', (level) => own.set(config.streamId, share(level)));
    this.on('soundLevelUpdate', (levels) => {
      const heard = levels.filter(({ type }) => type === 'pull');
      this.events.spoken(
        new Map([...own, ...heard.map((voice) => [voice.streamID, share(voice.soundLevel)] as const)]),
      );
    });
    engine.setSoundLevelDelegate(true, levelInterval);
  }

  private on<Event extends keyof ZegoEvent>(event: Event, listener: ZegoEvent[Event]): void {
    const { engine } = this;
    engine?.on(event, listener);
    this.unsubscribers.push(() => engine?.off(event, listener));
  }

  private mediaChanged({ streamID, state, errorCode }: ZegoPublisherState | ZegoPlayerState): void {
    const { config, events } = this;
    if (streamID !== config?.streamId && !this.offered.has(streamID)) return;
    this.mediaFlows = state === 'PUBLISHING' || state === 'PLAYING';
    if (!this.isIn) return;
    // Other states may come with an error code while the engine retries.
    if (errorCode !== 0 && (state === 'NO_PUBLISH' || state === 'NO_PLAY')) events.stateChanged(endedBy(errorCode));
    else if (!config?.audioOnly) events.stateChanged(this.mediaFlows ? 'connected' : 'interrupted');
  }

  async renew(token: string): Promise<void> {
    this.engine?.renewToken(token, this.config?.roomId);
  }

  receive(wants: (id: string, kind: TrackKind) => boolean): Promise<void> {
    this.wants = wants;
    return this.subscriptions.request();
  }

  private async subscribe(isCurrent: () => boolean): Promise<void> {
    const { engine, offered, playing } = this;
    for (const id of [...playing.keys()]) {
      if (offered.has(id) && (this.wants(id, 'audio') || this.wants(id, 'video'))) continue;
      playing.delete(id);
      engine?.stopPlayingStream(id);
    }
    for (const id of [...offered]) {
      if (this.closed || !isCurrent()) return;
      const kinds = { audio: this.wants(id, 'audio'), video: this.wants(id, 'video') };
      if (playing.has(id) || (!kinds.audio && !kinds.video)) continue;
      try {
        const stream = await engine!.startPlayingStream(id, kinds);
        if (!this.closed) playing.set(id, stream);
      } catch (error) {
        // Fails as expected if the sender has just stopped.
        if (!this.closed && offered.has(id)) throw error;
      }
    }
  }

  get received(): Array<ReceivedTrack<string>> {
    return [...this.playing].flatMap(([id, stream]) =>
      stream
        .getTracks()
        .filter(({ kind }) => kind === 'audio' || !this.darkened.has(id))
        .map((track) => ({ id, track })),
    );
  }

  send(stream: MediaStream): Promise<void> {
    return this.devices.run(async () => {
      if (!this.engine || this.closed) return;
      // The engine stops the tracks that it is given, so it gets a clone of the picture. The sound goes through a mix,
      // which also follows the `enabled` of its source.
      const [picture] = stream.getVideoTracks();
      const source = new MediaStream(picture ? [picture.clone()] : []);
      const sounds = stream.getAudioTracks();
      if (sounds.length > 0) {
        this.sound = new AudioMix(sounds);
        source.addTrack(this.sound.track);
      }
      const video = { source, optimizationMode: 'motion' as const };
      const custom = { video, ...(this.sound && { audio: { source } }) };
      [this.ourPicture] = source.getVideoTracks();
      await this.open({ custom, videoBitrate: zegoBitrate });
      // A clone doesn't follow its original, which may have been switched off meanwhile.
      if (this.ourPicture && !picture?.enabled) this.ourPicture.enabled = false;
      this.publish();
    });
  }

  replace(track: MediaStreamTrack): Promise<void> {
    return this.devices.run(async () => {
      const { engine, own, ourPicture, sound } = this;
      if (!engine || !own?.stream || this.closed) return;
      let given: MediaStreamTrack;
      if (track.kind === 'video') {
        given = track.clone();
        given.enabled = track.enabled && this.cameraOn;
        this.ourPicture = given;
      } else {
        this.sound = new AudioMix([track]);
        given = this.sound.track;
      }
      try {
        // Unlike the engine's other methods, this one takes the browser's stream.
        const { errorCode } = await engine.replaceTrack(own.stream, given);
        if (errorCode !== 0) throw new Error(`${track.kind} not replaced: ${errorCode}`);
      } finally {
        if (track.kind === 'video') ourPicture?.stop();
        else sound?.close();
      }
    });
  }

  releaseVideo(): void {
    this.ourPicture?.stop();
  }

  setCamera(on: boolean): Promise<void> {
    this.cameraOn = on;
    // Takes effect at once instead of waiting in the queue.
    if (this.ourPicture && !on) this.ourPicture.enabled = false;
    return this.devices.run(() => {
      if (this.ourPicture) this.ourPicture.enabled = this.cameraOn;
      if (this.own) this.engine?.mutePublishStreamVideo(this.own, !this.cameraOn);
    });
  }

  setVoiceVolume(volume: number): Promise<void> {
    this.voiceVolume = volume;
    // Takes effect at once instead of waiting in the queue behind a device that is being opened.
    if (this.own) void this.engine?.setCaptureVolume(this.own, percent(volume));
    return this.devices.run(async () => {
      const isNew = !this.own;
      const own = await this.open({ camera: { video: false, audio: voiceQuality }, audioBitrate: zegoMusicBitrate });
      if (!own) return;
      if (this.voiceVolume > 0) await this.replaceLost();
      await this.engine?.setCaptureVolume(own, percent(this.voiceVolume));
      if (!isNew) return;
      this.watchMicrophone(own);
      this.publish();
    });
  }

  /** The engine doesn't notice when an iPhone leaves the microphone silent after a phone call. */
  private watchMicrophone(own: LocalStream): void {
    for (const track of own.audioCaptureStream?.getAudioTracks() ?? []) {
      watchDevice(track, (isPaused) => {
        // The engine reports this itself.
        if (track.readyState === 'ended') return;
        track.stop();
        if (isPaused) this.events.microphoneLost();
        else this.recoverMicrophone();
      });
    }
  }

  private recoverMicrophone(): void {
    this.devices
      .run(() => this.replaceLost())
      .catch((error) => {
        logStep('zego: no other microphone', error);
        if (!this.closed) this.events.microphoneLost();
      });
  }

  /** Opens another microphone if the device was lost. */
  private async replaceLost(): Promise<void> {
    const { engine, own } = this;
    const isLost = own?.audioCaptureStream?.getTracks().some(({ readyState }) => readyState === 'ended');
    if (!engine || !own || !isLost || this.closed) return;
    const devices = await navigator.mediaDevices.enumerateDevices();
    const id = devices.find(({ kind }) => kind === 'audioinput')?.deviceId ?? '';
    this.isReopening = true;
    // biome-ignore lint/correctness/useHookAtTopLevel: a method of the vendor's client, not a React hook
    const { errorCode } = await engine.useAudioDevice(own, id).finally(() => {
      this.isReopening = false;
    });
    if (this.closed) return discard(engine, own);
    if (errorCode === 0) return this.watchMicrophone(own);
    // Otherwise, the next device would be heard as soon as it is opened.
    this.voiceVolume = 0;
    await engine.setCaptureVolume(own, 0);
    throw new Error(`microphone ${errorCode}`);
  }

  /** Returns undefined when the room was left meanwhile. */
  private async open(options: Parameters<ZegoExpressEngine['createZegoStream']>[0]): Promise<LocalStream | undefined> {
    const { engine } = this;
    if (this.own || !engine || this.closed) return this.own;
    const own = await engine.createZegoStream(options);
    if (this.closed) discard(engine, own);
    else this.own = own;
    return this.own;
  }

  private publish(): void {
    if (this.closed || !this.own || !this.config) return;
    if (!this.engine?.startPublishingStream(this.config.streamId, this.own)) throw new Error('stream not published');
  }

  async playMusic(
    address: string,
    volume: number,
    onStatus: (status: MusicStatus) => void,
  ): Promise<SentMusic | undefined> {
    const { engine, own } = this;
    if (!engine || !own) return undefined;
    const player = new Audio();
    // Without CORS, the browser mixes silence when the back-end has another origin.
    player.crossOrigin = 'anonymous';
    player.src = address;
    const music: SentMusic = {
      // The engine sends what the player plays, at its volume.
      setVolume: (next) => {
        player.volume = next;
        // iPhones have no volume for players. There the host hears the music at full volume.
        if (player.volume !== next) engine.setMixingAudioVolume(own, percent(next), player);
      },
      stop: () => {
        player.pause();
        engine.stopMixingAudio(own, [player]);
        player.removeAttribute('src');
      },
    };
    music.setVolume(volume);
    await player.play();
    engine.startMixingAudio(own, [player]);
    player.addEventListener('ended', () => onStatus({ completed: true }));
    player.addEventListener('error', () => onStatus({ error: 'unavailable' }));
    return music;
  }

  async close(): Promise<void> {
    this.closed = true;
    this.leave();
    this.sound?.close();
    // A clone keeps the camera open, even if the engine never got it.
    this.ourPicture?.stop();
    for (const unsubscribe of this.unsubscribers.splice(0)) unsubscribe();
    const { config, engine, own } = this;
    if (!config || !engine) return;
    this.engine = undefined;
    try {
      for (const id of this.playing.keys()) engine.stopPlayingStream(id);
      if (own) {
        engine.stopPublishingStream(config.streamId);
        // Otherwise `replaceLost` does so later: a device that opens for a destroyed stream can't be closed.
        if (!this.isReopening) engine.destroyStream(own);
      }
      engine.logoutRoom(config.roomId);
    } finally {
      this.lease.release(config);
    }
  }
}

/** Closes a device that has opened after the room was left. */
function discard(engine: ZegoExpressEngine, own: LocalStream): void {
  // A destroyed engine doesn't stop the tracks.
  for (const track of own.getTracks()) track.stop();
  engine.destroyStream(own);
}

/** 1002050: the user has joined in another window. */
const endedBy = (errorCode: number): VendorState => (errorCode === 1002050 ? 'replaced' : 'lost');

const share = (level: number): number => Math.min(Math.max(level / 100, 0), 1);
const percent = (volume: number): number => Math.round(volume * 100);
