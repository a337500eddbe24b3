import { adapt } from './adaptation.ts';
import type { Layer } from './layer.ts';
import type { Outlet } from './outlet.ts';

/** The tracks of one stream to one viewer. */
export interface Viewer {
  audio?: Outlet;
  video?: Outlet;
}

/** The source of a stream: a publisher's browser or a clip. */
export interface Source {
  viewerCame(viewer: Viewer): void;
  viewerLeft(viewer: Viewer): void;
  requestKeyFrame(viewer: Viewer): void;
  /** The sizes of the video, the smallest first. Each viewer gets the one that fits the connection. Clips have only one. */
  layers?: readonly Layer[];
  /** How far the source can reduce its video, in bits per second. Only calls do, because they have only one viewer. */
  minBitrate?: number;
  /** Makes the source send at most this many bits of video per second. */
  limitBitrate?(bitrate: number): void;
}

/** Audio and video with one source at a time. The viewers stay when another source replaces it. */
export class Stream {
  source?: Source;
  /** Sources that were replaced by the current one. The latest of them takes over when it ends. */
  private earlier: Source[] = [];
  readonly viewers = new Set<Viewer>();
  /** When the voice was last audible. */
  soundAt = 0;

  /** Replaces the current source until this one ends. */
  play(source: Source): void {
    this.earlier = this.earlier.filter((each) => each !== source);
    if (this.source) this.earlier.push(this.source);
    this.change(source);
  }

  end(source: Source): void {
    if (this.source === source) this.change(this.earlier.pop());
    else this.earlier = this.earlier.filter((each) => each !== source);
  }

  join(viewer: Viewer): void {
    this.viewers.add(viewer);
    this.show(viewer);
  }

  leave(viewer: Viewer): void {
    if (this.viewers.delete(viewer)) this.source?.viewerLeft(viewer);
  }

  private change(next: Source | undefined): void {
    for (const viewer of this.viewers) this.source?.viewerLeft(viewer);
    this.source = next;
    for (const viewer of this.viewers) this.show(viewer);
  }

  private show(viewer: Viewer): void {
    if (!this.source) return;
    adapt(this.source, [viewer]);
    this.source.viewerCame(viewer);
  }
}
