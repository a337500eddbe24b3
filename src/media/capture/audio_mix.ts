/** Mixes several audio tracks into one, because a live sends a single track. Disabled tracks are silent in it. */
export class AudioMix {
  private readonly context = new AudioContext();
  private readonly output = this.context.createMediaStreamDestination();

  constructor(tracks: MediaStreamTrack[]) {
    for (const track of tracks) {
      this.context.createMediaStreamSource(new MediaStream([track])).connect(this.output);
    }
  }

  get track(): MediaStreamTrack {
    return this.output.stream.getAudioTracks()[0]!;
  }

  close(): void {
    this.track.stop();
    void this.context.close();
  }
}
