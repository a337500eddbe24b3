/** The voice of one seat, as this device plays it. */
export class PlayedVoice {
  playing = false;
  closed = false;
  private readonly player = new Audio();
  private wishes = 0;

  constructor(private readonly stream: MediaStream) {
    this.player.srcObject = stream;
  }

  /** The name under which statistics speak of it. */
  get trackId(): string | undefined {
    return this.stream.getAudioTracks()[0]?.id;
  }

  /** Tells whether it is as it was wished. Browsers refuse sound before the first touch of a page. */
  async play(on: boolean): Promise<boolean> {
    const wish = ++this.wishes;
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
    if (wish === this.wishes) this.playing = plays && !this.closed;
    return plays;
  }

  close(): void {
    this.closed = true;
    this.playing = false;
    this.player.pause();
    this.player.srcObject = null;
  }
}
