import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { livePlayer } from '../live_players.ts';

/** Plays the voice of one seat on this device. */
export class PlayedVoice {
  playing = false;
  closed = false;
  private readonly player = livePlayer();
  private readonly wishes = new StaleGuard();

  constructor(private readonly stream: MediaStream) {
    this.player.srcObject = stream;
  }

  /** The id under which WebRTC statistics list this voice. */
  get trackId(): string | undefined {
    return this.stream.getAudioTracks()[0]?.id;
  }

  get isPaused(): boolean {
    return this.player.paused;
  }

  /** Returns whether the change took effect. Browsers refuse to play sound before the user has touched the page. */
  async play(on: boolean): Promise<boolean> {
    const isCurrent = this.wishes.begin();
    for (const track of this.stream.getAudioTracks()) track.enabled = on;
    if (!on) {
      this.player.pause();
      this.playing = false;
      return true;
    }
    const plays = await this.player.play().then(
      () => true,
      () => false,
    );
    if (isCurrent()) this.playing = plays && !this.closed;
    return plays;
  }

  close(): void {
    this.closed = true;
    this.playing = false;
    this.player.pause();
    this.player.srcObject = null;
  }
}
