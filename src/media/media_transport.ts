import { tr } from '../i18n/locale.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { logStep } from '../toolkit/step_log.ts';
import type { LocalMedia } from './capture/local_media.ts';
import type { MobileScreenCapture } from './capture/screen_capture.ts';
import type { LiveMediaConfig } from './media_config.ts';

/** Only sessions use `closed`, transports use the others. */
export type MediaConnection = 'connecting' | 'connected' | 'interrupted' | 'failed' | 'closed';

export interface MediaSwitches {
  camera: boolean;
  microphone: boolean;
  sound: boolean;
}

/** The sound of an audio room on this device. `blocked`: the browser refused to play it. */
export type AudioRoomPlayback = 'pending' | 'muted' | 'playing' | 'blocked';

/** Switches the sound of an audio room, for all seats together. */
export interface AudioRoomOutput {
  /** Undefined if the provider doesn't report it. */
  readonly playback?: AudioRoomPlayback;
  /** Returns whether the change took effect. */
  setOutput(enabled: boolean): Promise<boolean>;
}

/**
 * Connects one room's media over one provider. Notifies when its state, its picture or its message changes. Subclasses
 * override only what they use; an audio room has no picture, for example.
 */
export abstract class LiveMediaTransport extends Notifier {
  state: MediaConnection = 'connecting';
  /** Translated. Explains a failure. */
  message: string | undefined;
  /** The user has opened the room in another window. Reconnecting here would disconnect that one. */
  isReplaced = false;
  /** Called when the provider reports that the authorisation is about to expire. */
  requestRenewal: (() => void) | undefined;

  /** Set by `connect`. */
  protected config!: LiveMediaConfig;
  /** Once closed, the state stays the same and listeners aren't called. */
  protected closed = false;

  /** Joins the room. Publishes if the media map has the role `publisher`. */
  abstract connect(config: LiveMediaConfig, switches: MediaSwitches): Promise<void>;
  abstract setMicrophone(on: boolean): Promise<void>;
  abstract setCamera(on: boolean): Promise<void>;
  abstract setSound(on: boolean): Promise<void>;
  /** Uses a renewed authorisation for the same session. */
  abstract renew(config: LiveMediaConfig): Promise<void>;
  /** Leaves the room and releases everything. Can be called twice. */
  abstract close(): Promise<void>;

  /** For hosts, their own picture. For viewers, what the host sends, which may be only sound. */
  get video(): MediaStream | undefined {
    return undefined;
  }

  /** Only audio rooms have it. */
  get output(): AudioRoomOutput | undefined {
    return undefined;
  }

  /** Sets the screen to publish instead of the camera. Call it before `connect`. */
  configureScreenCapture(_capture: MobileScreenCapture): void {}

  /** Sets the camera and microphone to publish. Call it before `connect`. */
  configureCamera(_camera: LocalMedia): void {}

  /** Sends this track instead of the previous one of the same kind. */
  async replaceTrack(_track: MediaStreamTrack): Promise<void> {}

  /** Stops copies of the camera's track, because the camera closes. `replaceTrack` follows with the next one. */
  releaseCamera(): void {}

  protected changed(): void {
    if (!this.closed) this.notify();
  }

  /** Stores the connection state that the provider reports. */
  protected report(state: 'connected' | 'interrupted'): void {
    if (this.closed) return;
    this.state = state;
    if (state === 'connected') this.message = undefined;
    this.notify();
  }

  protected failed(text: string): void {
    if (this.closed) return;
    this.state = 'failed';
    this.message = tr(text);
    this.notify();
  }

  protected failAsReplaced(): void {
    this.isReplaced = true;
    this.failed('Você está nesta sala em outra sessão.');
  }

  /** Runs one step of the cleanup and logs its error, so that the next step runs in any case. */
  protected async clean(step: () => unknown): Promise<void> {
    try {
      await step();
    } catch (error) {
      logStep('media: cleanup step failed', error);
    }
  }
}
