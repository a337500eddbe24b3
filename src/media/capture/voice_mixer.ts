import { withTimeout } from '../../device/timeout.ts';
import type { MusicStatus } from '../audio_room/music_output.ts';
import { keepRunning } from './running_context.ts';

/** Gives up a song that loads longer than this, so that it doesn't start unexpectedly. */
const longestStart = 15_000;

/**
 * Mixes voice and music into one track for the room. The host hears the music, but not their own voice. The track
 * exists from the start and stays the same. It is silent until the voice is switched on or music plays.
 */
export class VoiceMixer {
  private readonly context = new AudioContext();
  private readonly output = this.context.createMediaStreamDestination();
  private readonly voice = this.context.createGain();
  private readonly music = this.context.createGain();
  private readonly meter = this.context.createAnalyser();
  private source: MediaStreamAudioSourceNode;
  private player: HTMLAudioElement | undefined;
  private song: AudioNode | undefined;
  private status: MusicStatus = {};

  constructor(microphone: MediaStream) {
    for (const track of this.stream.getTracks()) track.contentHint = 'music';
    this.voice.gain.value = 0;
    this.voice.connect(this.output);
    this.voice.connect(this.meter);
    this.music.connect(this.output);
    this.music.connect(this.meter);
    this.music.connect(this.context.destination);
    this.source = this.listenTo(microphone);
    keepRunning(this.context);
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
    // A gradual change, because a sudden one clicks.
    for (const [gain, volume] of [
      [this.voice.gain, voice],
      [this.music.gain, music],
    ] as const) {
      gain.setTargetAtTime(volume, this.context.currentTime, 0.02);
    }
  }

  /** Rejects when the song can't be played. */
  async play(address: string): Promise<void> {
    this.stop();
    const player = new Audio();
    // Without CORS, the browser mixes silence when the back-end has another origin.
    player.crossOrigin = 'anonymous';
    player.src = address;
    this.player = player;
    player.addEventListener('ended', () => this.tell(player, { completed: true }));
    player.addEventListener('error', () => this.tell(player, { error: 'unavailable' }));
    this.song = this.context.createMediaElementSource(player);
    this.song.connect(this.music);
    try {
      await withTimeout(player.play(), longestStart);
    } catch (error) {
      if (player === this.player) this.stop();
      throw error;
    }
  }

  get musicStatus(): MusicStatus {
    return this.status;
  }

  stop(): void {
    const { player } = this;
    this.player = undefined;
    this.status = {};
    // A connected source keeps its player in memory for as long as the room is open.
    this.song?.disconnect();
    player?.pause();
    player?.removeAttribute('src');
    player?.load();
  }

  close(): void {
    this.stop();
    for (const track of this.stream.getTracks()) track.stop();
    void this.context.close();
  }

  private listenTo(microphone: MediaStream): MediaStreamAudioSourceNode {
    const source = this.context.createMediaStreamSource(microphone);
    source.connect(this.voice);
    return source;
  }

  private tell(player: HTMLAudioElement, status: MusicStatus): void {
    if (player === this.player) this.status = status;
  }
}
