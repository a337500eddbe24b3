import { connectionFailure } from '../../data/api_failure.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../native_audio_sessions.ts';
import { liveCamera } from '../quality.ts';
import { MediaCaptureLock } from './capture_lock.ts';
import type { MobileScreenCapture } from './screen_capture.ts';

type TrackKind = 'audio' | 'video';

const microphoneConstraints: MediaTrackConstraints = {
  echoCancellation: true,
  noiseSuppression: true,
  autoGainControl: true,
};

export const side = (front: boolean) => (front ? 'user' : 'environment');

export function stopStream(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/** What is sent in place of a camera that can't send its own darkness, so that its last picture doesn't stay with others. */
export function darkness(): MediaStreamTrack {
  const canvas = document.createElement('canvas');
  const paper = canvas.getContext('2d')!;
  const [track] = canvas.captureStream().getVideoTracks();
  paper.fillRect(0, 0, canvas.width, canvas.height);
  return track!;
}

/** Changes the camera's picture before anybody sees it. */
export interface PictureFilter {
  /** What is shown and sent: the same track for as long as the filter is in place. */
  readonly track: MediaStreamTrack | undefined;
  /** Another camera has opened. */
  take(camera: MediaStreamTrack): void;
  /** The camera closes: no copy of it may keep the device open. */
  letGo(): void;
  /** The camera is switched off or on. */
  switch(on: boolean): void;
}

/** The device after the one that a picture comes from. Fails when there is no other. */
export async function nextCamera(picture: MediaStreamTrack | undefined): Promise<string> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  const cameras = devices.filter((device) => device.kind === 'videoinput').map((device) => device.deviceId);
  if (!picture || cameras.length < 2) throw connectionFailure('Não foi possível trocar a câmera.');
  return cameras[(cameras.indexOf(picture.getSettings().deviceId ?? '') + 1) % cameras.length]!;
}

/**
 * Camera, microphone and shared screen of the one who broadcasts, for the preview and for the live. The stream stays
 * the same object while its tracks are exchanged, so that the preview and the connection go on.
 */
export class LocalMedia extends Notifier {
  stream: MediaStream | undefined;
  screen: MobileScreenCapture | undefined;
  microphoneEnabled = true;
  cameraEnabled = true;
  frontCamera = true;

  /** A track was exchanged: whoever sends the old one has to send this one. */
  onTrackReplaced: ((track: MediaStreamTrack) => Promise<void>) | undefined;
  /** The camera that is sent closes, and another one opens: no copy of it may keep the device. */
  onCameraClosing: (() => void) | undefined;
  /** A device went away in mid-live and no other one took its place. */
  onDeviceLost: (() => void) | undefined;

  /** The device itself. The stream holds what is made of its picture. */
  camera: MediaStreamTrack | undefined;
  private filter: PictureFilter | undefined;
  private lease: NativeRtcAudioLease | undefined;
  private opening = 0;
  private switching = false;

  /** Opens camera and microphone. Refuses when another feature holds them; ends quietly when outdated. */
  async openCamera(current: () => boolean): Promise<void> {
    this.lockCamera();
    this.opening++;
    try {
      const lease = await NativeRtcAudioSessions.shared.acquire();
      if (!current()) return void lease.release();
      void this.lease?.release();
      this.lease = lease;
      const stream = await navigator.mediaDevices.getUserMedia({
        audio: microphoneConstraints,
        video: { ...liveCamera, facingMode: side(this.frontCamera) },
      });
      if (!current()) return stopStream(stream);
      this.stream = stream;
      if (stream.getVideoTracks().length === 0 || stream.getAudioTracks().length === 0) {
        throw connectionFailure('Câmera e microfone precisam estar disponíveis.');
      }
      this.camera = stream.getVideoTracks()[0];
      for (const track of stream.getTracks()) this.adopt(track);
      this.notify();
    } finally {
      this.opening--;
      this.releaseIdleCamera();
    }
  }

  /** `openCamera` does so too. Whoever wants to hear of a refusal before it begins calls this first. */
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
    this.notify();
  }

  async setMicrophone(on: boolean): Promise<void> {
    const { screen } = this;
    if (screen) {
      await screen.setMicrophone(on);
      if (screen !== this.screen) return;
    }
    this.microphoneEnabled = on;
    // What a shared screen sends may hold the sound of the game too, which goes on without the voice.
    if (!screen) await this.switchTrack('audio', on);
    this.notify();
  }

  async setCamera(on: boolean): Promise<void> {
    this.cameraEnabled = on;
    await this.switchTrack('video', on);
    this.notify();
  }

  private async switchTrack(kind: TrackKind, on: boolean): Promise<void> {
    const track = this.track(kind);
    if (!track) return;
    track.enabled = on;
    // The device was taken away meanwhile: perhaps it is back.
    if (on && track.readyState === 'ended') await this.reopen(kind);
    else if (kind === 'video') await this.showPicture(on);
  }

  private async showPicture(on: boolean): Promise<void> {
    this.filter?.switch(on);
    // It is being exchanged, or was taken away: nothing of it would wipe its last picture off the screens of others.
    if (!on && this.camera?.readyState === 'ended') await this.send(darkness());
  }

  /** The device that gives it. */
  private track(kind: TrackKind): MediaStreamTrack | undefined {
    return kind === 'video' ? this.camera : this.stream?.getAudioTracks()[0];
  }

  /** Puts a filter between the camera and all who see it, or takes it away. */
  async filterPicture(filter: PictureFilter | undefined): Promise<void> {
    const { camera } = this;
    if (!camera || filter === this.filter) return;
    this.filter = filter;
    if (!this.cameraEnabled) filter?.switch(false);
    await this.send(filter?.track ?? camera);
    this.notify();
  }

  /** The other camera of a phone, or the next one of a desktop. Fails when there is none; the old one goes on then. */
  async switchCamera(): Promise<void> {
    const old = this.track('video');
    if (!old || this.switching) return;
    this.switching = true;
    try {
      const next = await nextCamera(old);
      // Many phones open only one camera at a time.
      old.stop();
      if (this.filter) this.filter.letGo();
      else this.onCameraClosing?.();
      const front = !this.frontCamera;
      try {
        // Webcams don't say where they look: there the next device is taken.
        await this.exchange('video', { facingMode: { exact: side(front) } }).catch(() =>
          this.exchange('video', { deviceId: { exact: next } }),
        );
        this.frontCamera = front;
      } catch (error) {
        await this.reopen('video');
        throw error;
      }
    } finally {
      this.switching = false;
      this.notify();
    }
  }

  /** Another device in place of one that was taken away. */
  private async reopen(kind: TrackKind): Promise<void> {
    try {
      await this.exchange(kind, kind === 'video' ? { facingMode: side(this.frontCamera) } : {});
    } catch (error) {
      logStep(`${kind} device: not opened again`, error);
      if (!this.stream) return;
      if (kind === 'video') {
        this.cameraEnabled = false;
        // Nobody looks at a last picture that stands still.
        this.showPicture(false).catch(logFailure('camera: its last picture stands'));
      } else this.microphoneEnabled = false;
      this.notify();
      this.onDeviceLost?.();
    }
  }

  private async exchange(kind: TrackKind, device: MediaTrackConstraints): Promise<void> {
    const { stream } = this;
    const common = kind === 'video' ? liveCamera : microphoneConstraints;
    const opened = await navigator.mediaDevices.getUserMedia({ [kind]: { ...common, ...device } });
    if (!stream || stream !== this.stream) return stopStream(opened);
    const fresh = opened.getTracks()[0]!;
    this.track(kind)?.stop();
    if (kind === 'video') this.camera = fresh;
    this.adopt(fresh);
    const filter = kind === 'video' ? this.filter : undefined;
    filter?.take(fresh);
    const shown = filter?.track ?? fresh;
    if (!stream.getTracks().includes(shown)) await this.send(shown);
  }

  private async send(track: MediaStreamTrack): Promise<void> {
    const { stream } = this;
    for (const old of stream?.getTracks() ?? []) if (old.kind === track.kind) stream!.removeTrack(old);
    stream?.addTrack(track);
    await this.onTrackReplaced?.(track);
  }

  private adopt(track: MediaStreamTrack): void {
    const kind = track.kind as TrackKind;
    track.enabled = kind === 'video' ? this.cameraEnabled : this.microphoneEnabled;
    // People move: better a softer picture than a jerky one.
    if (kind === 'video') track.contentHint = 'motion';
    track.addEventListener('ended', () => {
      // Only what was taken away says this; a track that we stopped stays silent.
      if (this.track(kind) !== track || this.switching) return;
      logStep(`${kind} device: taken away`);
      void this.reopen(kind);
    });
  }

  /** Gives camera, microphone and screen back. Never fails. */
  async stop(): Promise<void> {
    const { screen, stream, camera, lease } = this;
    this.screen = undefined;
    this.stream = undefined;
    this.camera = undefined;
    this.filter = undefined;
    this.lease = undefined;
    if (screen) screen.onStopped = undefined;
    else stopStream(stream);
    camera?.stop();
    this.releaseIdleCamera();
    if (stream) this.notify();
    await Promise.all([screen?.close(), lease?.release()]);
  }
}
