/*
 * Sends a looping clip to viewers in real time, with a separate position for each viewer. One
 * shared timer runs while there are viewers and advances each playback, which sends whatever has
 * become due since its start. Pictures and sounds are counted separately but timed from the same
 * start, which keeps them in sync.
 */
import type { Clip } from './clip.ts';
import { clockRates, type MediaKind } from './media_packet.ts';
import type { Outlet } from './outlet.ts';
import type { Source, Viewer } from './stream.ts';

const tick = 10;
/** After longer delays, playback continues from the current time instead of catching up. */
const maxDelay = 500;

/** Plays a clip in a loop. Each viewer starts at the beginning, so that the first picture appears at once. */
export class ClipPlayer implements Source {
  private readonly playbacks = new Map<Viewer, Playback>();
  private timer?: NodeJS.Timeout;

  /** `load` is called when the first viewer arrives. */
  constructor(private readonly load: () => Clip) {}

  viewerCame(viewer: Viewer): void {
    this.playbacks.set(viewer, new Playback(this.load(), viewer));
    // Later viewers share the running timer, which doesn't keep the process alive.
    this.timer ??= setInterval(() => this.advance(), tick).unref();
    this.advance();
  }

  viewerLeft(viewer: Viewer): void {
    this.playbacks.delete(viewer);
    if (this.playbacks.size > 0) return;
    clearInterval(this.timer);
    this.timer = undefined;
  }

  requestKeyFrame(viewer: Viewer): void {
    this.playbacks.get(viewer)?.skipToKeyFrame();
  }

  private advance(): void {
    const now = performance.now();
    for (const playback of this.playbacks.values()) playback.advance(now);
  }
}

class Playback {
  private startedAt = performance.now();
  private picture = 0;
  /**
   * Moves only the place in the clip. Due times and timestamps follow `picture`, so a skip leaves
   * no gap in them.
   */
  private picturesSkipped = 0;
  /**
   * Counts packets, because one picture can take several.
   */
  private pictureSequence = 0;
  private sound = 0;

  constructor(
    private readonly clip: Clip,
    private readonly viewer: Viewer,
  ) {}

  advance(now: number): void {
    const { clip, viewer } = this;
    const due = (done: number, perSecond: number) => this.startedAt + (done / perSecond) * 1000;
    const delay = now - Math.min(due(this.picture, clip.picturesPerSecond), due(this.sound, clip.soundsPerSecond));
    // With the earlier item due 700 ms ago, the start moves by 700 ms, so that item is due exactly
    // now.
    if (delay > maxDelay) this.startedAt += delay;

    while (due(this.picture, clip.picturesPerSecond) <= now) {
      this.sendPicture(viewer.video);
      this.picture += 1;
    }
    while (due(this.sound, clip.soundsPerSecond) <= now) {
      const payload = clip.sounds[this.sound % clip.sounds.length]!;
      const timestamp = this.timestamp('audio', this.sound, clip.soundsPerSecond);
      // The count continues when the clip repeats, so only the very first sound has the marker.
      viewer.audio?.forward(this, { sequence: this.sound & 0xffff, timestamp, marker: this.sound === 0, payload });
      this.sound += 1;
    }
  }

  /** After too many lost packets, skips to the next key frame. */
  skipToKeyFrame(): void {
    const { pictures } = this.clip;
    // Stays in place if the next picture is a key frame. The clip must contain one, or this never
    // ends.
    while (!pictures[(this.picture + this.picturesSkipped) % pictures.length]!.keyFrame) this.picturesSkipped += 1;
  }

  private sendPicture(outlet: Outlet | undefined): void {
    const { pictures, picturesPerSecond } = this.clip;
    const { payloads } = pictures[(this.picture + this.picturesSkipped) % pictures.length]!;
    const timestamp = this.timestamp('video', this.picture, picturesPerSecond);
    for (const [index, payload] of payloads.entries()) {
      const marker = index === payloads.length - 1;
      outlet?.forward(this, { sequence: this.pictureSequence, timestamp, marker, payload });
      this.pictureSequence = (this.pictureSequence + 1) & 0xffff;
    }
  }

  private timestamp(kind: MediaKind, count: number, perSecond: number): number {
    // Calculated from the total count, so rounding errors don't add up. At 30 pictures per second
    // and 90 kHz, picture 2 gets 6000.
    return Math.round((count / perSecond) * clockRates[kind]) % 2 ** 32;
  }
}
