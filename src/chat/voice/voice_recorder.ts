import { connectionFailure, failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { SerialQueue } from '../../toolkit/serial_queue.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { BrowserMicrophone, type Microphone } from './microphone.ts';
import { bytesPerSecond, maxRecordingSize, minRecordingSize } from './recording_length.ts';
import { chatWaveBytes, waveHeaderSize } from './wave_file.ts';

/** Records one voice note at a time. */
export class ChatRecorder extends Notifier {
  recording = false;
  /** Starting, stopping or cancelling is in progress. */
  busy = false;
  error: string | undefined;
  /** The finished recording as a WAV file. */
  waveBytes: Uint8Array<ArrayBuffer> | undefined;

  private samples = new Uint8Array(0);
  private length = 0;
  private disposed = false;
  private readonly runs = new StaleGuard();
  private readonly steps = new SerialQueue();
  private readonly unsubscribe: () => void;

  constructor(private readonly microphone: Microphone = new BrowserMicrophone()) {
    super();
    this.unsubscribe = appLifecycle.subscribe(() => this.followApp());
  }

  /** Whole seconds recorded. */
  get seconds(): number {
    return Math.floor(this.length / bytesPerSecond);
  }

  /** This and the other methods never reject: the error is in `error`. */
  async start(): Promise<void> {
    if (this.busy || this.recording || this.disposed || appLifecycle.state !== 'resumed') return;
    const isCurrent = this.runs.begin();
    this.busy = true;
    this.error = undefined;
    this.waveBytes = undefined;
    this.length = 0;
    this.notify();
    await this.step(isCurrent, 'Não foi possível iniciar o microfone. Confira a permissão.', async () => {
      if (!isCurrent()) return;
      try {
        await this.microphone.start({
          samples: (bytes) => isCurrent() && this.take(bytes),
          lost: () => isCurrent() && this.interrupted('A gravação foi interrompida. Grave novamente.'),
        });
        this.recording = isCurrent();
      } finally {
        // Release the microphone if starting has failed or was cancelled meanwhile.
        if (!this.recording) await this.microphone.stop().catch(() => {});
      }
    });
  }

  private take(bytes: Uint8Array): void {
    if (!this.recording) return;
    const room = maxRecordingSize - this.length;
    const taken = bytes.subarray(0, room);
    if (this.length + taken.length > this.samples.length) {
      const larger = new Uint8Array(Math.min(maxRecordingSize, 2 * this.samples.length + 10 * bytesPerSecond));
      larger.set(this.samples.subarray(0, this.length));
      this.samples = larger;
    }
    this.samples.set(taken, this.length);
    this.length += taken.length;
    this.notify();
    if (this.length === maxRecordingSize) void this.stop();
  }

  async stop(): Promise<void> {
    // If it is stopping already, a call that needs the microphone must wait until it is closed.
    if (this.busy && this.recording) return this.steps.run(() => {});
    if (this.busy || !this.recording || this.disposed) return;
    const isCurrent = this.runs.watch();
    this.busy = true;
    this.notify();
    await this.step(isCurrent, 'Não foi possível concluir a gravação.', async () => {
      if (!isCurrent()) return;
      await this.microphone.stop();
      if (!isCurrent()) return;
      this.recording = false;
      // Each sample has two bytes.
      const length = this.length - (this.length % 2);
      if (length < minRecordingSize) throw connectionFailure('Grave pelo menos meio segundo de áudio.');
      this.waveBytes = chatWaveBytes(this.samples.subarray(0, length));
    });
    if (!isCurrent()) return;
    this.recording = false;
    this.notify();
  }

  /** Takes over a stored recording, so that it can be sent. */
  restore(waveBytes: Uint8Array<ArrayBuffer>): void {
    if (this.busy || this.recording || this.waveBytes || this.disposed) return;
    this.waveBytes = waveBytes;
    this.length = waveBytes.length - waveHeaderSize;
    this.notify();
  }

  /** Discards the recording, even while it is starting or stopping. */
  async cancel({ keepError = false } = {}): Promise<void> {
    const isCurrent = this.runs.begin();
    this.recording = false;
    this.busy = true;
    this.waveBytes = undefined;
    await this.steps.run(() => this.microphone.stop()).catch(() => {});
    if (!isCurrent()) return;
    this.busy = false;
    this.length = 0;
    if (!keepError) this.error = undefined;
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    this.unsubscribe();
    this.clearListeners();
    void this.cancel();
  }

  private async step(isCurrent: () => boolean, failure: string, run: () => Promise<void>): Promise<void> {
    try {
      await this.steps.run(run);
    } catch (error) {
      if (isCurrent()) this.error = failureText(error, tr(failure));
    }
    if (!isCurrent()) return;
    this.busy = false;
    this.notify();
  }

  private followApp(): void {
    if (appLifecycle.state !== 'resumed' && (this.recording || this.busy)) {
      this.interrupted('A gravação foi descartada ao sair do aplicativo.');
    }
  }

  private interrupted(reason: string): void {
    this.error = tr(reason);
    void this.cancel({ keepError: true });
  }
}
