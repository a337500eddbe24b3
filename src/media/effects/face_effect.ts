import { lookUp } from '../../data/look_up.ts';
import { effectArt } from './effect_art.ts';
import { EffectPainter } from './effect_painter.ts';
import type { FaceRequest, FaceResult } from './face_worker.ts';
import { FrameCanvas } from './frame_canvas.ts';
import { HeadMotion } from './head_motion.ts';

/** The model scales faces down to 192 pixels, so larger frames give no better result. */
const searchedPixels = 320 * 240;
/** The part of one core's time that face detection may use. */
const share = 0.4;
const minPause = 0.06;
/** Limits the pause after a detection that was slow only because the device was busy. */
const maxPause = 0.25;
/**
 * In seconds. If detection is usually faster than this, the frame waits for it, so that the effect sits on the real
 * position instead of a predicted one.
 */
const quick = 0.025;

/** Finds the head in the camera's frames and draws the chosen effect on it. */
export class FaceEffect {
  private readonly paper = new FrameCanvas();
  private readonly small = new OffscreenCanvas(1, 1);
  private readonly copy = this.small.getContext('2d', { alpha: false, willReadFrequently: true })!;
  private readonly motion = new HeadMotion();
  private painter: EffectPainter | undefined;
  private timestamp = 0;
  /** When the detection that is in flight was started. */
  private detectionStartedAt: number | undefined;
  private nextDetectionAt = 0;
  private averageTime = 1;
  private goOn: (() => void) | undefined;

  private constructor(
    private readonly faces: Worker,
    private readonly onFailure: (reason: string) => void,
  ) {}

  static open(onFailure: (reason: string) => void): Promise<FaceEffect> {
    const faces = new Worker(new URL('./face_worker.ts', import.meta.url), { type: 'module' });
    const effect = new FaceEffect(faces, onFailure);
    return new Promise((resolve) => {
      faces.onerror = () => onFailure('broken face worker');
      faces.onmessage = ({ data }: MessageEvent<FaceResult>) => {
        if (data.kind === 'ready') resolve(effect);
        else effect.handleResult(data);
      };
    });
  }

  /** Replaces the effect. The current one stays until the new one is loaded, and also if loading fails. */
  async choose(id: string): Promise<void> {
    const art = lookUp(effectArt, id);
    if (!art) throw new Error(`No effect ${id}`);
    const painter = await EffectPainter.load(id, art);
    this.painter?.close();
    this.painter = painter;
  }

  /** Closes the given frame and returns a new one with the effect. */
  async putOn(picture: VideoFrame): Promise<VideoFrame> {
    const { paper, motion } = this;
    await paper.lay(picture);
    // Timestamps of another camera may be lower, and the encoder drops frames that seem to be older than the last one.
    this.timestamp = Math.max(picture.timestamp, this.timestamp + 1_000);
    picture.close();
    const time = performance.now() / 1_000;
    if (this.detectionStartedAt === undefined && time >= this.nextDetectionAt) {
      this.detect(time);
      if (this.averageTime < quick) await new Promise<void>((resolve) => Object.assign(this, { goOn: resolve }));
    }
    const head = motion.at(time);
    if (head) this.painter?.paint(paper.context, head.pose, head.strength, time);
    return new VideoFrame(paper.canvas, { timestamp: this.timestamp });
  }

  private detect(time: number): void {
    const { small, copy } = this;
    const { canvas: large } = this.paper;
    const scale = Math.min(1, Math.sqrt(searchedPixels / (large.width * large.height)));
    const width = Math.round(large.width * scale);
    const height = Math.round(large.height * scale);
    if (small.width !== width || small.height !== height) Object.assign(small, { width, height });
    copy.drawImage(large, 0, 0, width, height);
    const question: FaceRequest = { picture: small.transferToImageBitmap(), width: large.width, height: large.height };
    this.detectionStartedAt = time;
    this.faces.postMessage(question, [question.picture]);
  }

  private handleResult(result: FaceResult): void {
    if (result.kind === 'failed') this.onFailure(result.reason);
    if (result.kind !== 'found' || this.detectionStartedAt === undefined) return;
    const { detectionStartedAt } = this;
    this.detectionStartedAt = undefined;
    this.motion.see(result.pose, detectionStartedAt);
    const taken = performance.now() / 1_000 - detectionStartedAt;
    this.averageTime += (taken - this.averageTime) / 4;
    this.goOn?.();
    this.nextDetectionAt = detectionStartedAt + Math.min(maxPause, Math.max(minPause, taken / share));
  }
}
