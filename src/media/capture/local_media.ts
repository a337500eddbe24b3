import { connectionFailure } from '../../data/api_failure.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../native_audio_sessions.ts';
import { liveCamera } from '../quality.ts';
import { CameraAndMicrophone } from './camera_and_microphone.ts';
import { MediaCaptureLock } from './capture_lock.ts';
import type { MobileScreenCapture } from './screen_capture.ts';
import { stopStream } from './watch_device.ts';

/** The host's camera, microphone and shared screen, for the preview and the live. */
export class LocalMedia extends CameraAndMicrophone {
  screen: MobileScreenCapture | undefined;

  private lease: NativeRtcAudioLease | undefined;
  private opening = 0;

  constructor() {
    super(liveCamera);
  }

  /**
   * Opens camera and microphone. Rejects when an audio room uses the microphone, or when a device can't be opened.
   * Resolves early when `isCurrent()` has become false.
   */
  async openCamera(isCurrent: () => boolean): Promise<void> {
    this.lockCamera();
    this.opening++;
    try {
      const lease = await NativeRtcAudioSessions.shared.acquire();
      if (!isCurrent()) return void lease.release();
      void this.lease?.release();
      this.lease = lease;
      const stream = await this.open(true);
      if (!isCurrent()) return stopStream(stream);
      this.use(stream);
      if (stream.getVideoTracks().length === 0 || stream.getAudioTracks().length === 0) {
        throw connectionFailure('Câmera e microfone precisam estar disponíveis.');
      }
    } finally {
      this.opening--;
      this.releaseIdleCamera();
    }
  }

  /** Rejects like `openCamera`, which also calls this. Call it first to find out before the permission prompt. */
  lockCamera(): void {
    if (!MediaCaptureLock.acquireCamera(this)) {
      throw connectionFailure('Saia do microfone da sala de áudio antes de abrir a câmera.');
    }
  }

  private releaseIdleCamera(): void {
    if (!this.stream && this.opening === 0) MediaCaptureLock.releaseCamera(this);
  }

  showScreen(capture: MobileScreenCapture): void {
    this.stream = capture.stream;
    capture.onMicrophoneLost = () => {
      this.microphoneEnabled = false;
      this.notify();
      this.onDeviceLost?.();
    };
    this.notify();
  }

  override async setMicrophone(on: boolean): Promise<void> {
    const { screen } = this;
    // A shared screen's track isn't disabled, because it also carries the sound of the game.
    if (!screen) return super.setMicrophone(on);
    await screen.setMicrophone(on);
    if (screen !== this.screen) return;
    this.microphoneEnabled = on;
    this.notify();
  }

  /** Closes camera, microphone and screen. Never rejects. */
  override async stop(): Promise<void> {
    const { screen, stream, lease } = this;
    this.screen = undefined;
    this.lease = undefined;
    if (screen) screen.onStopped = undefined;
    super.stop();
    this.releaseIdleCamera();
    if (stream) this.notify();
    await Promise.all([screen?.close(), lease?.release()]);
  }
}
