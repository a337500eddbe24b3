import { tr } from '../i18n/locale.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { logStep } from '../toolkit/step_log.ts';
import type { LocalMedia } from './capture/local_media.ts';
import type { MobileScreenCapture } from './capture/screen_capture.ts';
import type { LiveMediaConfig } from './media_config.ts';

/** Transports use the first four; a session says `closed` once it is. */
export type MediaConnection = 'connecting' | 'connected' | 'interrupted' | 'failed' | 'closed';

export interface MediaSwitches {
  camera: boolean;
  microphone: boolean;
  sound: boolean;
}

/** What becomes of the sound that an audio room was asked for. `blocked`: the browser refused to play it. */
export type AudioRoomPlayback = 'pending' | 'muted' | 'playing' | 'blocked';

/** The sound of an audio room, whose seats are switched together. */
export interface AudioRoomOutput {
  /** Absent where the provider doesn't tell. */
  readonly playback?: AudioRoomPlayback;
  /** Whether the wish is in force now. */
  setOutput(enabled: boolean): Promise<boolean>;
}

/**
 * The way of one room's media over one provider. It notifies when its state, its picture or its message changes.
 * What a transport has no use for (an audio room has no picture), it leaves as it is here.
 */
export abstract class LiveMediaTransport extends Notifier {
  state: MediaConnection = 'connecting';
  /** Translated, explains a failure. */
  message: string | undefined;
  /** Its person is here in another window, which coming back would send out. */
  replaced = false;
  /** Called when the provider says that the authorisation is about to end. */
  requestRenewal: (() => void) | undefined;

  /** Present from `connect` on. */
  protected config!: LiveMediaConfig;
  /** For good; nothing changes and nobody is notified afterwards. */
  protected closed = false;

  /** Joins, and publishes when the map says publisher. */
  abstract connect(config: LiveMediaConfig, switches: MediaSwitches): Promise<void>;
  abstract setMicrophone(on: boolean): Promise<void>;
  abstract setCamera(on: boolean): Promise<void>;
  abstract setSound(on: boolean): Promise<void>;
  /** A renewed authorisation of the same session. */
  abstract renew(config: LiveMediaConfig): Promise<void>;
  /** Leaves and gives everything back; a second call changes nothing. */
  abstract close(): Promise<void>;

  /** The own picture for a publisher; what comes from the host for a viewer, be it sound alone. */
  get video(): MediaStream | undefined {
    return undefined;
  }

  /** Present on the transports of audio rooms. */
  get output(): AudioRoomOutput | undefined {
    return undefined;
  }

  /** Before `connect`: the screen to publish instead of the camera. */
  configureScreenCapture(_capture: MobileScreenCapture): void {}

  /** Before `connect`: the camera and microphone to publish. */
  configureCamera(_camera: LocalMedia): void {}

  /** One of the tracks of that camera and microphone has given way to another. */
  async replaceTrack(_track: MediaStreamTrack): Promise<void> {}

  /** That camera closes, and another one will give the next track. */
  letGoOfCamera(): void {}

  protected changed(): void {
    if (!this.closed) this.notify();
  }

  /** What the provider says of the connection, unless it failed. */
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

  protected giveWay(): void {
    this.replaced = true;
    this.failed('Você está nesta sala em outra sessão.');
  }

  /** A step of giving back: whatever goes wrong, the next one has its turn. */
  protected async clean(step: () => unknown): Promise<void> {
    try {
      await step();
    } catch (error) {
      logStep('media: not given back', error);
    }
  }
}
