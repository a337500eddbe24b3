import { withTimeout } from '../../device/timeout.ts';
import type { MusicStatus } from '../audio_room/music_output.ts';

/** However slow the line: later it would begin out of nowhere. */
const longestStart = 15_000;

/**
 * Voice and music in one track, as a room hears them. Whoever plays the music hears it too, but not themselves. The track
 * is there from the start and stays the same, silent until the voice is switched on.
 */
export class VoiceMixer {
  private readonly context = new AudioContext();
  private readonly output = this.context.createMediaStreamDestination();
  private readonly voice = this.context.createGain();
  private readonly music = this.context.createGain();
  private readonly meter = this.context.createAnalyser();
  private source: MediaStreamAudioSourceNode;
  private player: HTMLAudioElement | undefined;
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
    // Opened by a tap a moment ago; where the browser wants another one, the next tap wakes it.
    void this.context.resume();
    addEventListener('pointerup', this.wake);
  }

  /** What the room gets. */
  get stream(): MediaStream {
    return this.output.stream;
  }

  /** How loud it is at this moment, from 0 to 1. */
  get level(): number {
    const wave = new Float32Array(this.meter.fftSize);
    this.meter.getFloatTimeDomainData(wave);
    return wave.reduce((loudest, value) => Math.max(loudest, Math.abs(value)), 0);
  }

  /** Another microphone takes the place of one that was taken away. */
  replace(microphone: MediaStream): void {
    this.source.disconnect();
    this.source = this.listenTo(microphone);
  }

  setVolumes(voice: number, music: number): void {
    // Not at once: a jump clicks.
    for (const [gain, volume] of [
      [this.voice.gain, voice],
      [this.music.gain, music],
    ] as const) {
      gain.setTargetAtTime(volume, this.context.currentTime, 0.02);
    }
  }

  /** Fails when the piece can't be had. */
  async play(address: string): Promise<void> {
    this.stop();
    const player = new Audio();
    // Without it the browser would mix silence for a back-end under another address.
    player.crossOrigin = 'anonymous';
    player.src = address;
    this.player = player;
    player.addEventListener('ended', () => this.tell(player, { completed: true }));
    player.addEventListener('error', () => this.tell(player, { error: 'unavailable' }));
    this.context.createMediaElementSource(player).connect(this.music);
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
    player?.pause();
    player?.removeAttribute('src');
    player?.load();
  }

  close(): void {
    removeEventListener('pointerup', this.wake);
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

  private readonly wake = () => {
    if (this.context.state === 'suspended') void this.context.resume();
  };
}
