import { runningCall } from '../../device/running_call.ts';
import { withTimeout } from '../../device/timeout.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { MusicStatus } from '../audio_room/music_output.ts';
import { keepAudioRunning } from './running_context.ts';

/** Gives up a song that loads longer than this, so that it doesn't start unexpectedly. */
const startTimeout = 15_000;

/**
 * Mixes voice and music into one track for the room. The host hears the music, but not their own voice. The track
 * exists from the start and stays the same. It is silent until the voice is switched on or music plays.
 */
export class VoiceMixer {
  private readonly context = new AudioContext();
  private readonly output = this.context.createMediaStreamDestination();
  private readonly voice = this.context.createGain();
  private readonly music = this.context.createGain();
  /** The music on this device. Off during a call, which another tab may play. */
  private readonly ownMusic = this.context.createGain();
  private readonly meter = this.context.createAnalyser();
  private source: MediaStreamAudioSourceNode;
  /** Plays all songs, because Chromium keeps every player that was ever connected until the room is closed. */
  private readonly player = new Audio();
  private readonly songs = new StaleGuard();
  private status: MusicStatus = {};
  private readonly forgetCall = runningCall.subscribe(() => this.followCall());

  constructor(microphone: MediaStream) {
    for (const track of this.stream.getTracks()) track.contentHint = 'music';
    this.voice.gain.value = 0;
    this.voice.connect(this.output);
    this.voice.connect(this.meter);
    this.music.connect(this.output);
    this.music.connect(this.meter);
    this.music.connect(this.ownMusic);
    this.ownMusic.connect(this.context.destination);
    this.followCall();
    // Without CORS, the browser mixes silence when the back-end has another origin.
    this.player.crossOrigin = 'anonymous';
    this.player.addEventListener('ended', () => {
      this.status = { completed: true };
    });
    this.player.addEventListener('error', () => {
      this.status = { error: 'unavailable' };
    });
    this.context.createMediaElementSource(this.player).connect(this.music);
    this.source = this.listenTo(microphone);
    keepAudioRunning(this.context);
  }

  /** What the room hears. */
  get stream(): MediaStream {
    return this.output.stream;
  }

  /** The current volume, from 0 to 1. */
  get level(): number {
    const wave = new Float32Array(this.meter.fftSize);
    this.meter.getFloatTimeDomainData(wave);
    return wave.reduce((loudest, value) => Math.max(loudest, Math.abs(value)), 0);
  }

  /** Uses another microphone after the device was lost. */
  replace(microphone: MediaStream): void {
    this.source.disconnect();
    this.source = this.listenTo(microphone);
  }

  setVolumes(voice: number, music: number): void {
    this.fade(this.voice, voice);
    this.fade(this.music, music);
  }

  private followCall(): void {
    this.fade(this.ownMusic, runningCall.value ? 0 : 1);
  }

  /** Changes a volume gradually, because a sudden change clicks. */
  private fade({ gain }: GainNode, volume: number): void {
    gain.setTargetAtTime(volume, this.context.currentTime, 0.02);
  }

  /** Rejects when the song can't be played. */
  async play(address: string): Promise<void> {
    this.stop();
    const isCurrent = this.songs.begin();
    this.player.src = address;
    try {
      await withTimeout(this.player.play(), startTimeout);
    } catch (error) {
      if (isCurrent()) this.stop();
      throw error;
    }
  }

  get musicStatus(): MusicStatus {
    return this.status;
  }

  stop(): void {
    this.songs.end();
    this.player.pause();
    this.player.removeAttribute('src');
    this.player.load();
    this.status = {};
  }

  close(): void {
    this.forgetCall();
    this.stop();
    for (const track of this.stream.getTracks()) track.stop();
    void this.context.close();
  }

  private listenTo(microphone: MediaStream): MediaStreamAudioSourceNode {
    const source = this.context.createMediaStreamSource(microphone);
    source.connect(this.voice);
    return source;
  }
}
