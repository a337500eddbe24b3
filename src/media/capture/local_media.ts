import { connectionFailure } from '../../data/api_failure.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../native_audio_sessions.ts';
import { liveCamera } from '../quality.ts';
import { MediaCaptureLock } from './capture_lock.ts';
import type { MobileScreenCapture } from './screen_capture.ts';
import { losePaused, openDevices, watchDevice } from './watch_device.ts';

type TrackKind = 'audio' | 'video';

const microphoneConstraints: MediaTrackConstraints = {
  echoCancellation: true,
  noiseSuppression: true,
  autoGainControl: true,
};

export const facingModeOf = (front: boolean) => (front ? 'user' : 'environment');

export function stopStream(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/**
 * A black picture. It replaces the last camera frame on the viewers' screens when the camera itself can't send black
 * frames.
 */
export function createBlackTrack(): MediaStreamTrack {
  const canvas = document.createElement('canvas');
  const paper = canvas.getContext('2d')!;
  const [track] = canvas.captureStream().getVideoTracks();
  paper.fillRect(0, 0, canvas.width, canvas.height);
  return track!;
}

/** Changes the camera's picture before it is shown and sent. */
export interface PictureFilter {
  /** What is shown and sent. The same track for as long as the filter is used. */
  readonly track: MediaStreamTrack | undefined;
  /** Called when another camera has opened. */
  setCamera(camera: MediaStreamTrack): void;
  /** Called when the camera closes. Copies of its track must be stopped, or the device stays open. */
  releaseCamera(): void;
  /** Called when the host switches the camera on or off. */
  switch(on: boolean): void;
}

/** Returns the id of the next camera after the one that `picture` comes from. Rejects when there is no other one. */
export async function nextCamera(picture: MediaStreamTrack | undefined): Promise<string> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  const cameras = devices.filter((device) => device.kind === 'videoinput').map((device) => device.deviceId);
  // A camera that was unplugged isn't listed any more.
  const needed = picture?.readyState === 'ended' ? 1 : 2;
  if (!picture || cameras.length < needed) throw connectionFailure('Não foi possível trocar a câmera.');
  return cameras[(cameras.indexOf(picture.getSettings().deviceId ?? '') + 1) % cameras.length]!;
}

/** Asks for the same camera again. Another one could show what the user doesn't want to be seen. */
export function sameCamera(id: string | undefined, front: boolean): MediaTrackConstraints {
  return id ? { deviceId: { exact: id } } : { facingMode: facingModeOf(front) };
}

/**
 * The host's camera, microphone and shared screen, for the preview and the live. `stream` stays the same object while
 * its tracks are replaced, so that preview and connection go on.
 */
export class LocalMedia extends Notifier {
  stream: MediaStream | undefined;
  screen: MobileScreenCapture | undefined;
  microphoneEnabled = true;
  cameraEnabled = true;
  frontCamera = true;

  /** Called with the new track after a device was replaced. The connection must send it instead of the old one. */
  onTrackReplaced: ((track: MediaStreamTrack) => Promise<void>) | undefined;
  /**
   * Called before the camera closes and another one opens. Copies of its track must be stopped, or the device stays
   * open.
   */
  onCameraClosing: (() => void) | undefined;
  /** Called when a device was lost and is off now. */
  onDeviceLost: (() => void) | undefined;

  /** The track of the camera itself. `stream` may hold the filtered one. */
  camera: MediaStreamTrack | undefined;
  /** Firefox forgets it when the track ends. */
  private cameraId: string | undefined;
  private filter: PictureFilter | undefined;
  private lease: NativeRtcAudioLease | undefined;
  private opening = 0;
  private switching = false;
  /** Stale when the camera is closed while another one is opening. */
  private readonly cameraOpenings = new StaleGuard();
  private cameraOpening: Promise<MediaStream> | undefined;

  /**
   * Opens camera and microphone. Rejects when an audio room uses the microphone, or when a device can't be opened.
   * Resolves early when `current()` has become false.
   */
  async openCamera(current: () => boolean): Promise<void> {
    this.lockCamera();
    this.opening++;
    try {
      const lease = await NativeRtcAudioSessions.shared.acquire();
      if (!current()) return void lease.release();
      void this.lease?.release();
      this.lease = lease;
      const stream = await openDevices({
        audio: microphoneConstraints,
        video: { ...liveCamera, facingMode: facingModeOf(this.frontCamera) },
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

  async setMicrophone(on: boolean): Promise<void> {
    const { screen } = this;
    if (screen) {
      await screen.setMicrophone(on);
      if (screen !== this.screen) return;
    }
    this.microphoneEnabled = on;
    // A shared screen's track isn't disabled, because it also carries the sound of the game.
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
    // The device was lost earlier. It may be connected again.
    if (on && track.readyState === 'ended') await this.reopen(kind);
    else if (kind === 'video') await this.showPicture(on);
  }

  private async showPicture(on: boolean): Promise<void> {
    this.filter?.switch(on);
    // A camera that has ended sends no black frames, so its last frame would stay on the viewers' screens.
    if (!on && this.camera?.readyState === 'ended') await this.send(createBlackTrack());
  }

  /** The track of the device itself. */
  private track(kind: TrackKind): MediaStreamTrack | undefined {
    return kind === 'video' ? this.camera : this.stream?.getAudioTracks()[0];
  }

  /** Puts a filter on the camera's picture, or removes it. */
  async filterPicture(filter: PictureFilter | undefined): Promise<void> {
    const { camera } = this;
    if (!camera || filter === this.filter) return;
    this.filter = filter;
    if (!this.cameraEnabled) filter?.switch(false);
    await this.send(filter?.track ?? camera);
    this.notify();
  }

  /**
   * Switches to the phone's other camera, or to the next one of a desktop. Rejects when there is none, and keeps the
   * current one.
   */
  async switchCamera(): Promise<void> {
    const old = this.track('video');
    if (!old || this.switching) return;
    // If the user has paused this camera in Safari, the next one is off, too.
    losePaused();
    this.switching = true;
    try {
      const next = await nextCamera(old);
      this.closeDevice('video');
      const front = !this.frontCamera;
      try {
        // Webcams have no facing mode, so the next device is opened instead.
        await this.exchange('video', { facingMode: { exact: facingModeOf(front) } }).catch(() =>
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

  /** Closes the camera for a call. Switching it on opens it again. Resolves when a camera that is opening has closed. */
  async freeCamera(): Promise<void> {
    this.closeDevice('video');
    await this.cameraOpening?.catch(() => {});
  }

  /** Call it before another device is opened: many phones can open only one at a time. */
  private closeDevice(kind: TrackKind): void {
    this.track(kind)?.stop();
    if (kind === 'audio') return;
    this.cameraOpenings.end();
    if (this.filter) this.filter.releaseCamera();
    else this.onCameraClosing?.();
  }

  /** Opens a lost camera again, or another microphone. */
  private async reopen(kind: TrackKind): Promise<void> {
    try {
      await this.exchange(kind, kind === 'video' ? sameCamera(this.cameraId, this.frontCamera) : {});
    } catch (error) {
      logStep(`${kind} device: not opened again`, error);
      this.stayOff(kind);
    }
  }

  /** Shows a lost device as off. Switching it on opens it again. */
  private stayOff(kind: TrackKind): void {
    if (!this.stream) return;
    if (kind === 'video') {
      this.cameraEnabled = false;
      // Replaces the last frame, which would stay on the viewers' screens.
      this.showPicture(false).catch(logFailure('camera: last frame not replaced'));
    } else this.microphoneEnabled = false;
    this.notify();
    this.onDeviceLost?.();
  }

  private async exchange(kind: TrackKind, device: MediaTrackConstraints): Promise<void> {
    const { stream } = this;
    const common = kind === 'video' ? liveCamera : microphoneConstraints;
    const current = this.cameraOpenings.watch();
    const opening = openDevices({ [kind]: { ...common, ...device } });
    if (kind === 'video') this.cameraOpening = opening;
    const opened = await opening;
    if (!stream || stream !== this.stream) return stopStream(opened);
    const fresh = opened.getTracks()[0]!;
    this.track(kind)?.stop();
    if (kind === 'video') this.camera = fresh;
    this.adopt(fresh);
    // A call needs the camera now.
    if (kind === 'video' && !current()) return fresh.stop();
    const filter = kind === 'video' ? this.filter : undefined;
    filter?.setCamera(fresh);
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
    if (kind === 'video') {
      this.cameraId = track.getSettings().deviceId;
      // Tells the encoder to lower the resolution before the frame rate.
      track.contentHint = 'motion';
    }
    watchDevice(track, (isPaused) => {
      if (this.track(kind) !== track || (kind === 'video' && this.switching)) return;
      logStep(`${kind} device: lost`);
      this.closeDevice(kind);
      if (isPaused) this.stayOff(kind);
      else void this.reopen(kind);
    });
  }

  /** Closes camera, microphone and screen. Never rejects. */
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
