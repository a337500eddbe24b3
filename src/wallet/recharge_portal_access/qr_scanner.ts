import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { loadQrDetector, type QrDetector } from './qr_library.ts';

/** Often enough for a hand that passes by, seldom enough for a phone's battery. */
const lookTime = 150;

/** The camera that looks for QR codes. */
export class QrCamera extends Notifier {
  /** Shows what the camera sees. */
  readonly video = document.createElement('video');
  /** Why there is no picture. "refused": the person, or the browser for them, doesn't allow the camera. */
  failure: 'refused' | 'broken' | undefined;
  /** The texts of all codes in one picture. */
  onCodes: ((texts: string[]) => void) | undefined;

  private stream: MediaStream | undefined;
  private detector: Promise<QrDetector> | undefined;
  private readonly runs = new StaleGuard();

  constructor(private readonly loadDetector = loadQrDetector) {
    super();
    this.video.muted = true;
    this.video.playsInline = true;
    this.video.disablePictureInPicture = true;
  }

  /** Fails when the camera can't be used; `failure` says why. */
  async start(): Promise<void> {
    if (this.stream) return;
    const current = this.runs.begin();
    try {
      this.detector ??= this.loadDetector();
      this.detector.catch(() => {
        this.detector = undefined;
      });
      const stream = await navigator.mediaDevices.getUserMedia({
        video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
      });
      if (!current()) return stopTracks(stream);
      this.show(stream);
      const detector = await this.detector;
      if (current()) void this.look(detector, current);
    } catch (error) {
      if (!current()) return;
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
    // Whoever holds a code before a screen's own camera finds it as in a mirror.
    this.video.toggleAttribute('data-mirror', track?.getSettings().facingMode !== 'environment');
    this.video.play().catch(() => {});
    this.notify();
  }

  private fail(error: unknown): void {
    logStep('code camera: no picture', error);
    this.stop();
    this.failure = error instanceof DOMException && error.name === 'NotAllowedError' ? 'refused' : 'broken';
    this.notify();
  }

  private async look(detector: QrDetector, current: () => boolean): Promise<void> {
    while (current()) {
      // Until the first picture is there, the detector refuses to look.
      const codes = await detector.detect(this.video).catch(() => []);
      if (!current()) return;
      if (codes.length > 0) this.onCodes?.(codes.map((code) => code.rawValue));
      await new Promise((resolve) => setTimeout(resolve, lookTime));
    }
  }

  /** Gives the camera back at once. Its last picture stays, so that a question comes up over it and not over nothing. */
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
