import { keepAudioRunning } from './running_context.ts';

/** Mixes several audio tracks into one, because a live sends a single track. Disabled tracks are silent in it. */
export class AudioMix {
  private readonly context = new AudioContext();
  private readonly output = this.context.createMediaStreamDestination();
  private readonly sources = new Map<MediaStreamTrack, MediaStreamAudioSourceNode>();

  constructor(tracks: MediaStreamTrack[]) {
    for (const track of tracks) this.add(track);
    keepAudioRunning(this.context);
  }

  add(track: MediaStreamTrack): void {
    const source = this.context.createMediaStreamSource(new MediaStream([track]));
    source.connect(this.output);
    this.sources.set(track, source);
  }

  remove(track: MediaStreamTrack): void {
    this.sources.get(track)?.disconnect();
    this.sources.delete(track);
  }

  get track(): MediaStreamTrack {
    return this.output.stream.getAudioTracks()[0]!;
  }

  close(): void {
    this.track.stop();
    void this.context.close();
  }
}
