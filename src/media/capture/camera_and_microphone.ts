import { connectionFailure } from '../../data/api_failure.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { SerialQueue } from '../../toolkit/serial_queue.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { closePausedDevices, openDevices, stopStream, watchDevice } from './watch_device.ts';

type TrackKind = 'audio' | 'video';

const microphoneConstraints: MediaTrackConstraints = {
  echoCancellation: true,
  noiseSuppression: true,
  autoGainControl: true,
};

const facingModeOf = (front: boolean) => (front ? 'user' : 'environment');

const blackFrameInterval = 200;

/**
 * A black picture. It replaces the last camera frame on the other users' screens when the camera itself can't send black
 * frames. Repeats its frame until it is stopped, for users who join later, and because the first one may be lost or
 * arrive in only one size.
 */
function createBlackTrack(): MediaStreamTrack {
  const canvas = document.createElement('canvas');
  // Browsers send smaller pictures in only one size, and viewers of the other one would keep the last camera frame.
  Object.assign(canvas, { width: 640, height: 360 });
  const paper = canvas.getContext('2d')!;
  const track = canvas.captureStream().getVideoTracks()[0]!;
  track.enabled = false;
  const paint = () => {
    if (track.readyState === 'ended') clearInterval(timer);
    else paper.fillRect(0, 0, canvas.width, canvas.height);
  };
  // Browsers slow this down to one frame per second in hidden pages, which is enough.
  const timer = setInterval(paint, blackFrameInterval);
  paint();
  return track;
}

/** Changes the camera's picture before it is shown and sent. */
export interface PictureFilter {
  /** What is shown and sent. The same track for as long as the filter is used. */
  readonly track: MediaStreamTrack | undefined;
  /** Called when another camera has opened. */
  setCamera(camera: MediaStreamTrack): void;
  /** Called when the camera closes. Copies of its track must be stopped, or the device stays open. */
  releaseCamera(): void;
  /** Called when the user switches the camera on or off. */
  switch(on: boolean): void;
}

/** Returns the id of the next camera after the one that `picture` comes from. Rejects when there is no other one. */
async function nextCamera(picture: MediaStreamTrack): Promise<string> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  const cameras = devices.filter((device) => device.kind === 'videoinput').map((device) => device.deviceId);
  // A camera that was unplugged isn't listed any more.
  const needed = picture.readyState === 'ended' ? 1 : 2;
  if (cameras.length < needed) throw connectionFailure('Não foi possível trocar a câmera.');
  return cameras[(cameras.indexOf(picture.getSettings().deviceId ?? '') + 1) % cameras.length]!;
}

/**
 * The user's camera and microphone in a live or a call. Opens them again after they were lost. `stream` stays the same
 * object while its tracks are replaced, so that preview and connection go on.
 */
export class CameraAndMicrophone extends Notifier {
  stream: MediaStream | undefined;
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

  /** The track of the camera itself. `stream` may hold the filtered one, or a black one while the camera is lost. */
  camera: MediaStreamTrack | undefined;
  /** Firefox forgets it when the track ends. */
  private cameraId: string | undefined;
  private filter: PictureFilter | undefined;
  /** Sent while the camera is off and can't send black frames itself. */
  private black: MediaStreamTrack | undefined;
  private switching = false;
  /** A call uses the camera, until the user switches this one on again. */
  private isFreed = false;
  /** Devices open one after another, because many phones can open only one camera at a time. */
  private readonly openings = { audio: new SerialQueue(), video: new SerialQueue() };

  constructor(
    private readonly cameraQuality: MediaTrackConstraints,
    private readonly capture = openDevices,
  ) {
    super();
  }

  /** Opens the microphone, and with `video` also the camera. Pass the stream to `use`, or stop it. */
  open(video: boolean): Promise<MediaStream> {
    const camera = { ...this.cameraQuality, facingMode: facingModeOf(this.frontCamera) };
    return this.capture({ audio: microphoneConstraints, video: video && camera });
  }

  use(stream: MediaStream): void {
    this.stream = stream;
    this.camera = stream.getVideoTracks()[0];
    this.isFreed = false;
    for (const track of stream.getTracks()) this.adopt(track);
    this.notify();
  }

  async setMicrophone(on: boolean): Promise<void> {
    this.microphoneEnabled = on;
    this.switchTrack('audio', on);
    if (on && this.isLost('audio')) await this.reopen('audio');
  }

  async setCamera(on: boolean): Promise<void> {
    this.cameraEnabled = on;
    if (on) this.isFreed = false;
    this.switchTrack('video', on);
    if (on && this.isLost('video')) {
      await this.reopen('video');
      return;
    }
    this.filter?.switch(on);
    await this.sendPicture();
  }

  private switchTrack(kind: TrackKind, on: boolean): void {
    const track = this.track(kind);
    if (track) track.enabled = on;
    this.notify();
  }

  /** Sends what the other users should see now. */
  private async sendPicture(): Promise<void> {
    const { stream, filter } = this;
    let picture = filter?.track ?? this.camera;
    // A camera that has ended sends no black frames, and neither does a filter that is off, so the last frame would stay
    // on the other users' screens.
    if (filter ? !this.cameraEnabled : this.isLost('video')) {
      this.black ??= createBlackTrack();
      picture = this.black;
    }
    if (picture && !stream?.getTracks().includes(picture)) await this.send(picture);
  }

  /** The track of the device itself. */
  private track(kind: TrackKind): MediaStreamTrack | undefined {
    return kind === 'video' ? this.camera : this.stream?.getAudioTracks()[0];
  }

  /** The device was unplugged, paused or closed. It may be available again. */
  private isLost(kind: TrackKind): boolean {
    return this.track(kind)?.readyState === 'ended';
  }

  /** Puts a filter on the camera's picture, or removes it. */
  async filterPicture(filter: PictureFilter | undefined): Promise<void> {
    const { camera } = this;
    if (!camera || filter === this.filter) return;
    this.filter = filter;
    if (!this.cameraEnabled) filter?.switch(false);
    await this.sendPicture();
    this.notify();
  }

  /**
   * Switches to the phone's other camera, or to the next one of a desktop. Rejects when there is none, and keeps the
   * current one. Ignored while a switch is running.
   */
  async switchCamera(): Promise<void> {
    if (!this.camera || this.switching) return;
    // If the user has paused this camera in Safari, the next one is off, too.
    closePausedDevices();
    this.isFreed = false;
    this.switching = true;
    try {
      await this.openings.video.run(() => this.openNextCamera());
    } finally {
      this.switching = false;
      this.notify();
    }
  }

  private async openNextCamera(): Promise<void> {
    const old = this.camera;
    if (!old) return;
    const next = await nextCamera(old);
    if (old !== this.camera || this.isFreed) return;
    this.closeDevice('video');
    const front = !this.frontCamera;
    try {
      await this.exchange('video', { facingMode: { exact: facingModeOf(front) } }).catch((error) => {
        if (this.isFreed || old !== this.camera) throw error;
        // Webcams have no facing mode, so the next device is opened instead.
        return this.exchange('video', { deviceId: { exact: next } });
      });
      this.frontCamera = front;
    } catch (error) {
      await this.openAgain('video');
      throw error;
    }
  }

  /** Closes the camera for a call. Switching it on opens it again. Resolves when a camera that is opening has closed. */
  async freeCamera(): Promise<void> {
    this.isFreed = true;
    this.closeDevice('video');
    await this.openings.video.run(() => {});
  }

  /** Call it before another device is opened: many phones can open only one at a time. */
  private closeDevice(kind: TrackKind): void {
    this.track(kind)?.stop();
    if (kind === 'video') {
      // The camera stays open until copies of its track are stopped, too. The connection has one only without a filter.
      if (this.filter) this.filter.releaseCamera();
      else this.onCameraClosing?.();
    }
  }

  private reopen(kind: TrackKind): Promise<void> {
    return this.openings[kind].run(() => this.openAgain(kind));
  }

  /** Opens a lost camera again, or another microphone. */
  private async openAgain(kind: TrackKind): Promise<void> {
    if (!this.isLost(kind) || (kind === 'video' && this.isFreed)) return;
    try {
      await this.exchange(kind, kind === 'video' ? this.sameCamera : {});
      this.notify();
    } catch (error) {
      logStep(`${kind} device: not opened again`, error);
      this.stayOff(kind);
    }
  }

  /** Another camera could show what the user doesn't want to be seen. */
  private get sameCamera(): MediaTrackConstraints {
    return this.cameraId ? { deviceId: { exact: this.cameraId } } : { facingMode: facingModeOf(this.frontCamera) };
  }

  /** Shows a lost device as off. Switching it on opens it again. */
  private stayOff(kind: TrackKind): void {
    if (!this.stream) return;
    this.closeDevice(kind);
    if (kind === 'video') {
      this.cameraEnabled = false;
      this.filter?.switch(false);
      this.sendPicture().catch(logFailure('camera: last frame not replaced'));
    } else this.microphoneEnabled = false;
    this.notify();
    this.onDeviceLost?.();
  }

  private async exchange(kind: TrackKind, device: MediaTrackConstraints): Promise<void> {
    const { stream } = this;
    const common = kind === 'video' ? this.cameraQuality : microphoneConstraints;
    const opened = await this.capture({ [kind]: { ...common, ...device } });
    if (!stream || stream !== this.stream) return stopStream(opened);
    const fresh = opened.getTracks()[0]!;
    this.track(kind)?.stop();
    if (kind === 'video') this.camera = fresh;
    this.adopt(fresh);
    if (kind === 'audio') return this.send(fresh);
    // A call needs the camera now.
    if (this.isFreed) return fresh.stop();
    this.filter?.setCamera(fresh);
    if (!this.cameraEnabled) this.filter?.switch(false);
    await this.sendPicture();
  }

  private async send(track: MediaStreamTrack): Promise<void> {
    const { stream, black } = this;
    if (black && track.kind === 'video' && track !== black) {
      black.stop();
      this.black = undefined;
    }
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
      if (this.track(kind) !== track) return;
      logStep(`${kind} device: lost`);
      if (isPaused) return this.stayOff(kind);
      this.closeDevice(kind);
      void this.reopen(kind);
    });
  }

  /** Closes camera and microphone. */
  stop(): void {
    const { stream, camera } = this;
    this.stream = undefined;
    this.camera = undefined;
    this.filter = undefined;
    this.black = undefined;
    stopStream(stream);
    camera?.stop();
  }
}
