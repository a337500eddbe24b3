import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { AudioRoomPlayback } from '../media_transport.ts';
import { PlayedVoice } from './played_voice.ts';

/**
 * Plays all voices of an audio room. They are switched together: when the browser refuses to play one, all are muted
 * until the user asks for sound again.
 */
export class PlayedVoices<Seat> {
  playback: AudioRoomPlayback = 'muted';
  private readonly voices = new Map<Seat, PlayedVoice>();
  private wanted = false;
  private readonly switches = new StaleGuard();
  private closed = false;
  private readonly onReturn = () => {
    // iPhones pause players during phone calls.
    const isPaused = [...this.voices.values()].some((voice) => voice.isPaused);
    if (this.wanted && isPaused && document.visibilityState === 'visible') void this.setOutput(true);
  };

  /** `quietPlays`: whether an empty room counts as playing. */
  constructor(
    private readonly changed: () => void,
    private readonly quietPlays: boolean,
  ) {}

  /** Sets whether the room is joined with sound. */
  begin(sound: boolean): void {
    document.addEventListener('visibilitychange', this.onReturn);
    // After a phone call in a banner over the page, listeners' pages only learn from a touch that the user is back.
    for (const type of ['pointerup', 'phonecallend']) addEventListener(type, this.onReturn);
    this.wanted = sound;
    this.playback = sound ? 'pending' : 'muted';
  }

  get seats(): Seat[] {
    return [...this.voices.keys()];
  }

  /** The seat whose voice has this id in the WebRTC statistics. */
  seatOf(trackId: string | undefined): Seat | undefined {
    return [...this.voices].find(([, voice]) => voice.trackId === trackId)?.[0];
  }

  /** Plays a new voice on this seat and closes the previous one. */
  play(seat: Seat, stream: MediaStream): void {
    this.voices.get(seat)?.close();
    const voice = new PlayedVoice(stream);
    this.voices.set(seat, voice);
    const isCurrent = this.switches.watch();
    void voice.play(this.wanted).then((plays) => {
      if (this.closed || !isCurrent() || this.voices.get(seat) !== voice) return;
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
    const isCurrent = this.switches.begin();
    this.wanted = enabled;
    const voices = [...this.voices.values()];
    const switching = Promise.all(voices.map((voice) => voice.play(enabled)));
    this.confirm();
    const results = await switching;
    if (this.closed || !isCurrent()) return false;
    if (enabled && voices.some((voice, index) => !results[index] && !voice.closed)) {
      this.block();
      return false;
    }
    this.confirm();
    return !enabled || this.playback === 'playing';
  }

  /** Sound counts as on once every voice plays. */
  private confirm(): void {
    const voices = [...this.voices.values()];
    const allPlay = (voices.length > 0 || this.quietPlays) && voices.every(({ playing }) => playing);
    this.setPlayback(!this.wanted ? 'muted' : allPlay ? 'playing' : 'pending');
  }

  /** Mutes all voices, because the browser allows no sound before a touch. */
  private block(): void {
    this.switches.end();
    this.wanted = false;
    for (const voice of this.voices.values()) void voice.play(false);
    this.setPlayback('blocked');
  }

  private setPlayback(playback: AudioRoomPlayback): void {
    if (this.closed || playback === this.playback) return;
    this.playback = playback;
    this.changed();
  }

  close(): void {
    this.closed = true;
    document.removeEventListener('visibilitychange', this.onReturn);
    for (const type of ['pointerup', 'phonecallend']) removeEventListener(type, this.onReturn);
    this.switches.end();
    for (const voice of this.voices.values()) voice.close();
    this.voices.clear();
  }
}
