import { connectionFailure } from '../../data/api_failure.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { MediaCaptureLock, type SeatHolder } from '../capture/capture_lock.ts';
import { VoiceMixer } from '../capture/voice_mixer.ts';
import { openDevices, stopStream, watchDevice } from '../capture/watch_device.ts';
import type { AudioMusicOutput, MusicStatus } from './music_output.ts';

const microphone: MediaStreamConstraints = {
  audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true, channelCount: 1 },
  video: false,
};

const defaultMusicVolume = 0.5;

/**
 * With the type `play-and-record`, iPhones keep an `AudioContext` running while another app is in front. By default they
 * stop contexts that can also play sound, such as those of `VoiceMixer` and the vendors' clients, and the room wouldn't
 * hear the speaker.
 */
function setAudioSession(type: 'play-and-record' | 'auto'): void {
  const { audioSession } = navigator as { audioSession?: { type: string } };
  if (audioSession) audioSession.type = type;
}

/**
 * The microphone of a speaker in an audio room, and the music that a host mixes into it. Used for one seat and one
 * connection: it is opened before the room is joined, and closed with it.
 */
export class AudioRoomCapture implements AudioMusicOutput, SeatHolder {
  voiceVolume = 0;
  musicVolume = defaultMusicVolume;

  /** Called when the microphone was lost and is off now. Switching the voice on opens one again. */
  onMicrophoneLost: (() => void) | undefined;
  leaveSeat?: () => Promise<void>;

  private microphone: MediaStream | undefined;
  private mixer: VoiceMixer | undefined;
  private closed = false;
  private prepared: Promise<void> | undefined;
  private reopening: Promise<void> | undefined;

  constructor(private readonly apiBase: string) {}

  /** What is sent: one track, which stays the same until the capture is closed. */
  get stream(): MediaStream | undefined {
    return this.mixer?.stream;
  }

  get isClosed(): boolean {
    return this.closed;
  }

  get microphoneAudible(): boolean {
    return !this.closed && this.voiceVolume > 0;
  }

  /** The volume of what is sent, from 0 to 1. */
  get level(): number {
    return this.mixer?.level ?? 0;
  }

  /** Opens the microphone, muted. Rejects when a call, a camera or a shared screen uses it. */
  prepare(): Promise<void> {
    this.prepared ??= this.open();
    return this.prepared;
  }

  private async open(): Promise<void> {
    if (this.closed || !MediaCaptureLock.acquireAudioRoom(this)) {
      throw connectionFailure('Encerre a chamada ou o compartilhamento de tela antes de usar o microfone.');
    }
    try {
      const opened = await this.openMicrophone();
      if (this.closed) return;
      this.mixer = new VoiceMixer(opened);
      setAudioSession('play-and-record');
    } catch (error) {
      this.release();
      throw error;
    }
  }

  private async openMicrophone(): Promise<MediaStream> {
    const opened = await openDevices(microphone).catch((error: DOMException) => {
      throw error.name === 'NotAllowedError' ? connectionFailure('Permita o microfone para falar na sala.') : error;
    });
    if (this.closed) {
      stopStream(opened);
      return opened;
    }
    this.microphone = opened;
    watchDevice(opened.getAudioTracks()[0]!, (isPaused) => {
      if (this.microphone !== opened) return;
      logStep('audio room: microphone lost');
      stopStream(opened);
      if (isPaused) return this.onMicrophoneLost?.();
      this.reopen().catch((error) => {
        logStep('audio room: no other microphone', error);
        if (!this.closed) this.onMicrophoneLost?.();
      });
    });
    return opened;
  }

  /** Opens another microphone after the device was lost. */
  private reopen(): Promise<void> {
    this.reopening ??= this.openMicrophone()
      .then((next) => {
        if (!this.closed) this.mixer?.replace(next);
      })
      .finally(() => {
        this.reopening = undefined;
      });
    return this.reopening;
  }

  async setMicrophone(on: boolean): Promise<void> {
    await this.musicVolumes(on ? 1 : 0, defaultMusicVolume);
  }

  /**
   * Plays music from the back-end or this device. Rejects any other address, so that a room can't be made to play
   * foreign audio.
   */
  async startMusic(address: string, voiceVolume: number, musicVolume: number): Promise<void> {
    const isOwn =
      address.startsWith('blob:') || new URL(address).origin === new URL(this.apiBase, location.href).origin;
    if (!isOwn) throw new TypeError('Music origin mismatch');
    await this.musicVolumes(voiceVolume, musicVolume);
    await this.use().play(address);
  }

  async stopMusic(): Promise<void> {
    this.mixer?.stop();
  }

  async musicStatus(): Promise<MusicStatus> {
    return this.mixer?.musicStatus ?? {};
  }

  async musicVolumes(voiceVolume: number, musicVolume: number): Promise<void> {
    // Stored before the first `await`, so that switching off takes effect while a microphone is still opening.
    this.voiceVolume = voiceVolume;
    this.musicVolume = musicVolume;
    // The device was lost earlier. It may be connected again.
    const isLost = this.microphone?.getAudioTracks()[0]?.readyState === 'ended';
    if (voiceVolume > 0 && isLost && !this.closed) {
      await this.reopen().catch((error) => {
        this.voiceVolume = 0;
        throw error;
      });
    }
    this.use().setVolumes(this.voiceVolume, this.musicVolume);
  }

  /** Closes the microphone, because the vendor's SDK opens it itself. The capture keeps the lock until it is closed. */
  async releaseForVendor(): Promise<void> {
    await this.prepared;
    this.letGo();
  }

  /** Releases microphone and lock. A microphone that is still being opened is closed as soon as it is open. */
  close(): void {
    this.closed = true;
    this.release();
  }

  private use(): VoiceMixer {
    if (this.closed || !this.mixer) throw new Error('audio mixer unavailable');
    return this.mixer;
  }

  private letGo(): void {
    const { microphone: opened, mixer } = this;
    this.microphone = undefined;
    this.mixer = undefined;
    mixer?.close();
    stopStream(opened);
  }

  private release(): void {
    this.letGo();
    if (MediaCaptureLock.audioRoomOwner === this) setAudioSession('auto');
    MediaCaptureLock.releaseAudioRoom(this);
  }
}
