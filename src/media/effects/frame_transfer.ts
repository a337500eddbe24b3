import type { FromEffectsWorker, ToEffectsWorker } from './effects_messages.ts';

/** Sends the camera's frames to the effects worker, and makes a track of what it returns. */
export interface FrameTransfer {
  readonly track: MediaStreamTrack;
  /** Uses the frames of this camera instead of the previous one's. */
  setCamera(camera: MediaStreamTrack): void;
  received(message: FromEffectsWorker): void;
  /** Stops reading the camera. `setCamera` starts again. */
  rest(): void;
}

/** Only Chromium has these in pages. */
interface PictureStreams {
  MediaStreamTrackProcessor: new (options: { track: MediaStreamTrack }) => { readable: ReadableStream<VideoFrame> };
  MediaStreamTrackGenerator: new (options: {
    kind: 'video';
  }) => MediaStreamTrack & { writable: WritableStream<VideoFrame> };
}

const browser = self as unknown as Partial<PictureStreams>;

type Post = (message: ToEffectsWorker, transfer?: Transferable[]) => void;

export function openFrameTransfer(say: Post): FrameTransfer {
  const { MediaStreamTrackGenerator, MediaStreamTrackProcessor } = browser;
  return MediaStreamTrackGenerator && MediaStreamTrackProcessor
    ? new StreamedPictures(say, { MediaStreamTrackGenerator, MediaStreamTrackProcessor })
    : new CanvasPictures(say);
}

/** Frames go to the worker without passing the main thread, so a hidden page keeps its full frame rate. */
class StreamedPictures implements FrameTransfer {
  readonly track: MediaStreamTrack;
  /** The worker reads a clone, which the page can stop even if the worker has crashed. */
  private source: MediaStreamTrack | undefined;

  constructor(
    private readonly say: Post,
    private readonly streams: PictureStreams,
  ) {
    const generator = new streams.MediaStreamTrackGenerator({ kind: 'video' });
    this.track = generator;
    say({ kind: 'output', pictures: generator.writable }, [generator.writable]);
  }

  setCamera(camera: MediaStreamTrack): void {
    this.source?.stop();
    this.source = camera.clone();
    const { readable: pictures } = new this.streams.MediaStreamTrackProcessor({ track: this.source });
    this.say({ kind: 'camera', pictures }, [pictures]);
  }

  received(): void {}

  rest(): void {
    this.source?.stop();
    this.source = undefined;
  }
}

/**
 * For browsers without streams of frames. The worker's timer starts each frame. `requestVideoFrameCallback` would add
 * as much delay as the effect itself, and fires once a second in hidden pages.
 */
class CanvasPictures implements FrameTransfer {
  readonly track: MediaStreamTrack;
  private readonly canvas = document.createElement('canvas');
  private readonly paper = this.canvas.getContext('2d')!;
  private readonly video = document.createElement('video');

  constructor(private readonly say: Post) {
    this.track = this.canvas.captureStream().getVideoTracks()[0]!;
    this.video.muted = true;
    this.video.playsInline = true;
  }

  setCamera(camera: MediaStreamTrack): void {
    this.video.srcObject = new MediaStream([camera]);
    void this.video.play().catch(() => {});
    this.say({ kind: 'tick' });
  }

  /**
   * Sends the next frame only after the last one has returned, so a slow device lowers the frame rate instead of adding
   * delay.
   */
  received(message: FromEffectsWorker): void {
    if (message.kind === 'picture') this.show(message.picture);
    if (!this.video.srcObject) return;
    if (message.kind === 'picture') this.say({ kind: 'tick' });
    if (message.kind === 'tick') this.send();
  }

  private send(): void {
    const { canvas, paper, video } = this;
    const isMuted = (video.srcObject as MediaStream).getVideoTracks()[0]!.muted;
    // Without effects, Safari sends black frames while the user has paused the camera or is in another app.
    if (isMuted) paper.fillRect(0, 0, canvas.width, canvas.height);
    // A camera that has just opened has no frame yet.
    if (isMuted || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) {
      this.say({ kind: 'tick' });
      return;
    }
    const picture = new VideoFrame(video, { timestamp: performance.now() * 1_000 });
    this.say({ kind: 'picture', picture }, [picture]);
  }

  private show(picture: VideoFrame): void {
    const { displayWidth: width, displayHeight: height } = picture;
    if (this.canvas.width !== width || this.canvas.height !== height) Object.assign(this.canvas, { width, height });
    this.paper.drawImage(picture, 0, 0);
    picture.close();
  }

  rest(): void {
    this.video.srcObject = null;
  }
}
