import { openDevices } from '../../media/capture/watch_device.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { pause } from '../../toolkit/pause.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { loadQrDetector, type QrDetector } from './qr_library.ts';

/** Fast enough for a code that is held up briefly, slow enough to save battery. */
const scanInterval = 150;

/** Opens the camera and detects QR codes in its picture. */
export class QrCamera extends Notifier {
  /** Shows the camera picture. */
  readonly video = document.createElement('video');
  /** "refused": the user or the browser's settings deny access to the camera. */
  failure: 'refused' | 'broken' | undefined;
  /** Called with the texts of all codes in one picture. */
  onCodes: ((texts: string[]) => void) | undefined;

  private stream: MediaStream | undefined;
  private detector: Promise<QrDetector> | undefined;
  private readonly runs = new StaleGuard();

  constructor() {
    super();
    this.video.muted = true;
    this.video.playsInline = true;
    this.video.disablePictureInPicture = true;
  }

  /** Rejects when the camera can't be used; `failure` has the reason. */
  async start(): Promise<void> {
    if (this.stream) return;
    const isCurrent = this.runs.begin();
    try {
      this.detector ??= loadQrDetector();
      this.detector.catch(() => {
        this.detector = undefined;
      });
      const stream = await openDevices({
        video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
      });
      if (!isCurrent()) return stopTracks(stream);
      this.show(stream);
      const detector = await this.detector;
      if (isCurrent()) void this.look(detector, isCurrent);
    } catch (error) {
      if (!isCurrent()) return;
      this.fail(error);
      throw error;
    }
  }

  private show(stream: MediaStream): void {
    const [track] = stream.getVideoTracks();
    track?.addEventListener('ended', () => {
      if (this.stream === stream) this.fail(new Error('The camera was taken away'));
    });
    this.stream = stream;
    this.failure = undefined;
    this.video.srcObject = stream;
    // Users expect a front camera to be mirrored.
    this.video.toggleAttribute('data-mirror', track?.getSettings().facingMode !== 'environment');
    this.video.play().catch(() => {});
    this.notify();
  }

  private fail(error: unknown): void {
    logStep('QR camera: failed', error);
    this.stop();
    this.failure = error instanceof DOMException && error.name === 'NotAllowedError' ? 'refused' : 'broken';
    this.notify();
  }

  private async look(detector: QrDetector, isCurrent: () => boolean): Promise<void> {
    while (isCurrent()) {
      // Before the first picture, `detect` rejects.
      const codes = await detector.detect(this.video).catch(() => []);
      if (!isCurrent()) return;
      if (codes.length > 0) this.onCodes?.(codes.map((code) => code.rawValue));
      await pause(scanInterval);
    }
  }

  /** Releases the camera at once. The last picture stays visible behind the question. */
  stop(): void {
    this.runs.end();
    const { stream } = this;
    this.stream = undefined;
    if (stream) stopTracks(stream);
  }
}

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
