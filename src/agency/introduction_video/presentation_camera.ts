import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import { openDevices, stopStream } from '../../media/capture/watch_device.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { logStep } from '../../toolkit/step_log.ts';

const maxDuration = 10_000;
const tick = 100;
const noCamera = 'Não foi possível abrir a câmera. Confira a permissão e tente novamente.';
const inAudioRoom = 'Saia do microfone da sala de áudio antes de abrir a câmera.';
const noRecording = 'Não foi possível gravar. Tente novamente.';

/** MP4 is preferred because all browsers play it, but not all can record it. */
const types = ['video/mp4;codecs=avc1.42E01F,mp4a.40.2', 'video/mp4', 'video/webm'];
const recordedType = () => types.find((type) => MediaRecorder.isTypeSupported(type));

/** The name of the format in which this browser records: MP4, or WebM in Firefox. */
export const recordedFormat = () => (recordedType() === 'video/webm' ? 'WebM' : 'MP4');

/** Records ten seconds with the front camera and the microphone. */
export class PresentationCamera extends Notifier {
  stream: MediaStream | undefined;
  phase: 'opening' | 'failed' | 'ready' | 'recording' | 'finishing' = 'opening';
  /** Source text. */
  error: string | undefined;
  /** The remaining time in whole seconds. */
  remaining = maxDuration / 1000;
  private recorder: MediaRecorder | undefined;
  private timer: ReturnType<typeof setInterval> | undefined;
  private closed = false;

  constructor(private readonly onRecorded: (video: File) => void) {
    super();
  }

  async open(): Promise<void> {
    if (!MediaCaptureLock.acquireCamera(this)) return this.fail('failed', inAudioRoom);
    try {
      const stream = await openDevices({
        video: { facingMode: 'user', height: { ideal: 480 }, frameRate: { ideal: 24 } },
        audio: true,
      });
      if (this.closed) return stopStream(stream);
      for (const track of stream.getTracks()) track.onended = () => this.fail('failed', noCamera);
      this.stream = stream;
      this.change('ready');
    } catch (error) {
      this.fail('failed', noCamera, error);
    }
  }

  /** Starts recording. The countdown begins when the recorder does, which may be later than the press. */
  record(): void {
    if (this.phase !== 'ready' || !this.stream) return;
    this.error = undefined;
    this.remaining = maxDuration / 1000;
    this.change('recording');
    try {
      const parts: Blob[] = [];
      const recorder = new MediaRecorder(this.stream, {
        mimeType: recordedType(),
        videoBitsPerSecond: 1_500_000,
        audioBitsPerSecond: 64_000,
      });
      this.recorder = recorder;
      recorder.onstart = () => this.count(performance.now());
      recorder.ondataavailable = ({ data }) => parts.push(data);
      recorder.onerror = (event) => this.fail('ready', noRecording, event);
      recorder.onstop = () => this.handleRecording(new Blob(parts, { type: recorder.mimeType }));
      recorder.start();
    } catch (error) {
      this.fail('ready', noRecording, error);
    }
  }

  dispose(): void {
    this.closed = true;
    this.clearListeners();
    this.letGo();
    MediaCaptureLock.releaseCamera(this);
  }

  private count(start: number): void {
    if (this.phase !== 'recording') return;
    this.timer = setInterval(() => {
      const passed = performance.now() - start;
      this.remaining = Math.max(0, maxDuration / 1000 - Math.floor(passed / 1000));
      if (passed < maxDuration) return this.notify();
      clearInterval(this.timer);
      this.change('finishing');
      this.recorder?.stop();
    }, tick);
  }

  private handleRecording(video: Blob): void {
    if (this.closed || this.phase === 'failed') return;
    // The recorder stopped by itself, so the video is too short.
    if (this.phase !== 'finishing' || video.size === 0) {
      this.fail('ready', noRecording);
      return;
    }
    const type = video.type.split(';')[0]!;
    const name = `orvik-${new Date().toISOString().slice(0, 19).replaceAll(':', '-')}.${type.split('/')[1]}`;
    this.closed = true;
    this.onRecorded(new File([video], name, { type }));
  }

  private fail(phase: 'failed' | 'ready', text: string, error?: unknown): void {
    if (this.closed || this.phase === 'failed') return;
    logStep('introduction video: recording failed', error ?? phase);
    clearInterval(this.timer);
    if (phase === 'failed') this.letGo();
    this.error = text;
    this.change(phase);
  }

  private letGo(): void {
    clearInterval(this.timer);
    if (this.recorder?.state === 'recording') this.recorder.stop();
    stopStream(this.stream);
    this.stream = undefined;
  }

  private change(phase: PresentationCamera['phase']): void {
    this.phase = phase;
    this.notify();
  }
}
