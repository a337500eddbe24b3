import type { AudioRoomPlayback } from '../media_transport.ts';
import { PlayedVoice } from './played_voice.ts';

/**
 * All voices that this device plays of an audio room. They are switched together: as soon as the browser refuses one, all
 * are silent until somebody asks for sound again.
 */
export class PlayedVoices<Seat> {
  playback: AudioRoomPlayback = 'muted';
  private readonly voices = new Map<Seat, PlayedVoice>();
  private wanted = false;
  /** Of two quick switches only the newer one's result counts. */
  private switches = 0;
  private closed = false;

  /** `quietPlays`: sound is known to work also while nobody is there to be heard. */
  constructor(
    private readonly changed: () => void,
    private readonly quietPlays: boolean,
  ) {}

  /** The sound with which the room is joined. */
  begin(sound: boolean): void {
    this.wanted = sound;
    this.playback = sound ? 'pending' : 'muted';
  }

  get seats(): Seat[] {
    return [...this.voices.keys()];
  }

  /** Whose voice the browser knows by this name. */
  seatOf(trackId: string | undefined): Seat | undefined {
    return [...this.voices].find(([, voice]) => voice.trackId === trackId)?.[0];
  }

  /** Somebody is heard from now on, in place of who sat there before. */
  take(seat: Seat, stream: MediaStream): void {
    this.voices.get(seat)?.close();
    const voice = new PlayedVoice(stream);
    this.voices.set(seat, voice);
    const current = this.switches;
    void voice.play(this.wanted).then((plays) => {
      if (this.closed || current !== this.switches || this.voices.get(seat) !== voice) return;
      if (this.wanted && !plays) this.block();
      else this.confirm();
    });
  }

  drop(seat: Seat): void {
    this.voices.get(seat)?.close();
    this.voices.delete(seat);
    this.confirm();
  }

  async setOutput(enabled: boolean): Promise<boolean> {
    if (this.closed) return false;
    const current = ++this.switches;
    this.wanted = enabled;
    const voices = [...this.voices.values()];
    const switching = Promise.all(voices.map((voice) => voice.play(enabled)));
    this.confirm();
    const results = await switching;
    if (this.closed || current !== this.switches) return false;
    if (enabled && voices.some((voice, index) => !results[index] && !voice.closed)) {
      this.block();
      return false;
    }
    this.confirm();
    return !enabled || this.playback === 'playing';
  }

  /** What was asked for is in force once every voice plays. */
  private confirm(): void {
    const voices = [...this.voices.values()];
    const allPlay = (voices.length > 0 || this.quietPlays) && voices.every(({ playing }) => playing);
    this.become(!this.wanted ? 'muted' : allPlay ? 'playing' : 'pending');
  }

  /** The browser lets nobody be heard before a touch. */
  private block(): void {
    this.switches++;
    this.wanted = false;
    for (const voice of this.voices.values()) void voice.play(false);
    this.become('blocked');
  }

  private become(playback: AudioRoomPlayback): void {
    if (this.closed || playback === this.playback) return;
    this.playback = playback;
    this.changed();
  }

  close(): void {
    this.closed = true;
    this.switches++;
    for (const voice of this.voices.values()) voice.close();
    this.voices.clear();
  }
}
