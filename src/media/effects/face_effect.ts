import { effectArt } from './effect_art.ts';
import { EffectPainter } from './effect_painter.ts';
import { type FaceFinder, openFaceFinder } from './face_finder.ts';
import { HeadMotion } from './head_motion.ts';
import { headPose } from './head_pose.ts';

/** The model crops the face to 192 pixels: a larger picture only costs time. */
const shorterSide = 240;
/** Looking for the face may take this part of the time, and isn't done more often than it helps. */
const share = 1 / 3;
const leastPause = 0.08;

/** The effect that is on, and the face on which it is. */
export class FaceEffect {
  private readonly large = new OffscreenCanvas(1, 1);
  private readonly small = new OffscreenCanvas(1, 1);
  private readonly paper = this.large.getContext('2d', { alpha: false })!;
  private readonly copy = this.small.getContext('2d', { alpha: false, willReadFrequently: true })!;
  private find: FaceFinder | undefined;
  private painter: EffectPainter | undefined;
  private readonly motion = new HeadMotion();
  private nextSearch = 0;
  private timestamp = 0;

  async open(): Promise<void> {
    this.find = await openFaceFinder();
  }

  /** The one before stays on until this one is there, or for good when it can't be had. */
  async choose(id: string): Promise<void> {
    const art = effectArt[id];
    if (!art) throw new Error(`No effect ${id}`);
    const painter = await EffectPainter.load(id, art);
    this.painter?.close();
    this.painter = painter;
  }

  /** Takes the picture, and gives it back changed. */
  async putOn(picture: VideoFrame): Promise<VideoFrame> {
    const { large, paper, motion } = this;
    const { displayWidth: width, displayHeight: height } = picture;
    if (large.width !== width || large.height !== height) Object.assign(large, { width, height });
    paper.drawImage(picture, 0, 0, width, height);
    // Another camera may count from elsewhere; whoever sends the pictures drops those that seem to be old.
    this.timestamp = Math.max(picture.timestamp, this.timestamp + 1_000);
    const { duration } = picture;
    picture.close();
    const time = performance.now() / 1_000;
    if (this.find && time >= this.nextSearch) await this.search(time);
    const head = motion.at(time);
    if (head) this.painter?.paint(paper, head.pose, head.strength, time);
    return new VideoFrame(large, { timestamp: this.timestamp, duration: duration ?? undefined });
  }

  private async search(time: number): Promise<void> {
    const { large, small, copy } = this;
    const scale = Math.min(1, shorterSide / Math.min(large.width, large.height));
    const width = Math.round(large.width * scale);
    const height = Math.round(large.height * scale);
    if (small.width !== width || small.height !== height) Object.assign(small, { width, height });
    copy.drawImage(large, 0, 0, width, height);
    const face = await this.find!(small);
    this.motion.see(face && headPose(face, large.width, large.height), time);
    const taken = performance.now() / 1_000 - time;
    this.nextSearch = time + Math.max(leastPause, taken / share);
  }
}
