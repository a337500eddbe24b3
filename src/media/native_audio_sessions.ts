import { DeviceMethodMissing } from '../device/device_channel.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { logFailure } from '../toolkit/step_log.ts';
import { PhoneSoundChannel } from './phone_sound_channel.ts';

/** The phone's audio session (mode, focus, loudspeaker), which a native app lets us control. */
export interface AudioSessionDevice {
  configure(): Promise<void>;
  setSpeaker(on: boolean): Promise<void>;
  stop(): Promise<void>;
}

interface AudioOwner {
  speaker: boolean;
  priority: number;
}

/** One feature's use of the audio session. It is released once and not used again. */
export class NativeRtcAudioLease {
  private released: Promise<void> | undefined;

  constructor(private readonly sessions: NativeRtcAudioSessions) {}

  /**
   * Never rejects. `nativeSessionChanged`: this feature may have changed the session, so it is configured again for the
   * others.
   */
  release({ nativeSessionChanged = false } = {}): Promise<void> {
    this.released ??= this.sessions
      .releaseLease(this, nativeSessionChanged)
      .catch(logFailure('audio session: not released'));
    return this.released;
  }

  async setSpeaker(on: boolean): Promise<void> {
    if (!this.released) await this.sessions.setSpeaker(this, on);
  }
}

/**
 * Shares the phone's audio session between calls, lives and audio rooms. Each takes a lease: the first one configures
 * the session, the one with the highest priority chooses loudspeaker or earpiece, and releasing the last one stops the
 * session. A queue keeps the steps of different features apart.
 *
 * Browsers manage the session themselves. Without a `device`, leases do nothing.
 */
export class NativeRtcAudioSessions {
  static readonly shared = new NativeRtcAudioSessions(window.orvikHost && new PhoneSoundChannel());

  private readonly owners = new Map<NativeRtcAudioLease, AudioOwner>();
  private readonly steps = new SerialQueue();

  constructor(private device?: AudioSessionDevice) {}

  /** Whether the user can choose between loudspeaker and earpiece. */
  get routesSound(): boolean {
    return this.device !== undefined;
  }

  async acquire({ priority = 0, speaker = true } = {}): Promise<NativeRtcAudioLease> {
    const lease = new NativeRtcAudioLease(this);
    const { device } = this;
    if (!device) return lease;
    return this.steps.run(async () => {
      const first = this.owners.size === 0;
      this.owners.set(lease, { speaker, priority });
      try {
        if (first) await device.configure();
        await this.route(device);
        return lease;
      } catch (error) {
        this.owners.delete(lease);
        await (this.owners.size > 0 ? this.route(device) : device.stop()).catch(
          logFailure('audio session: not reset after an error'),
        );
        if (error instanceof DeviceMethodMissing) {
          this.device = undefined;
          return lease;
        }
        throw error;
      }
    });
  }

  /** Configures the session again after something else, such as a vendor's SDK, may have changed it. */
  async reconcile(): Promise<void> {
    const { device } = this;
    if (!device) return;
    await this.steps.run(async () => {
      if (this.owners.size === 0) return;
      await device.configure();
      await this.route(device);
    });
  }

  /** Only for `NativeRtcAudioLease`. */
  async releaseLease(lease: NativeRtcAudioLease, sessionChanged: boolean): Promise<void> {
    const { device } = this;
    if (!device) return;
    await this.steps.run(async () => {
      if (!this.owners.delete(lease)) return;
      if (this.owners.size === 0) return device.stop();
      if (sessionChanged) await device.configure();
      await this.route(device);
    });
  }

  /** Only for `NativeRtcAudioLease`. */
  async setSpeaker(lease: NativeRtcAudioLease, on: boolean): Promise<void> {
    const { device } = this;
    if (!device) return;
    await this.steps.run(async () => {
      const owner = this.owners.get(lease);
      if (!owner) return;
      owner.speaker = on;
      await this.route(device);
    });
  }

  private route(device: AudioSessionDevice): Promise<void> {
    return device.setSpeaker(this.preferred()?.speaker === true);
  }

  /** The highest priority wins. Among equals, it is the latest lease. */
  private preferred(): AudioOwner | undefined {
    let best: AudioOwner | undefined;
    for (const owner of this.owners.values()) {
      if (!best || owner.priority >= best.priority) best = owner;
    }
    return best;
  }
}
