import { DeviceMethodMissing } from '../device/device_channel.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { logFailure } from '../toolkit/step_log.ts';
import { PhoneSoundChannel } from './phone_sound_channel.ts';

/** The device's own audio session (mode, focus, loudspeaker), where a native app lets the app steer it. */
export interface AudioSessionDevice {
  configure(): Promise<void>;
  setSpeaker(on: boolean): Promise<void>;
  stop(): Promise<void>;
}

interface AudioOwner {
  speaker: boolean;
  priority: number;
}

/** One user's hold on the audio session. It is given back once and never used again. */
export class NativeRtcAudioLease {
  private released: Promise<void> | undefined;

  constructor(private readonly sessions: NativeRtcAudioSessions) {}

  /** Never fails. `nativeSessionChanged` says that this user disturbed the session for those who remain. */
  release({ nativeSessionChanged = false } = {}): Promise<void> {
    this.released ??= this.sessions
      .giveBack(this, nativeSessionChanged)
      .catch(logFailure('audio session: not given back'));
    return this.released;
  }

  async setSpeaker(on: boolean): Promise<void> {
    if (!this.released) await this.sessions.wishSpeaker(this, on);
  }
}

/**
 * The one owner of the device's audio session. Calls, lives and audio rooms each take a lease: the first one
 * configures the session, the preferred one decides about the loudspeaker, the last one given back stops it.
 * The steps run one after another, so that two users never mix theirs.
 *
 * Browsers steer the session themselves, and so they do where a native app leaves it to them: without a device every
 * lease is an inert token.
 */
export class NativeRtcAudioSessions {
  static readonly shared = new NativeRtcAudioSessions(window.orvikHost && new PhoneSoundChannel());

  private readonly owners = new Map<NativeRtcAudioLease, AudioOwner>();
  private readonly steps = new SerialQueue();

  constructor(private device?: AudioSessionDevice) {}

  /** Loudspeaker or earpiece can be chosen here. */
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
          logFailure('audio session: not undone'),
        );
        if (error instanceof DeviceMethodMissing) {
          this.device = undefined;
          return lease;
        }
        throw error;
      }
    });
  }

  /** Sets the session up again after something else may have changed it behind our back. */
  async reconcile(): Promise<void> {
    const { device } = this;
    if (!device) return;
    await this.steps.run(async () => {
      if (this.owners.size === 0) return;
      await device.configure();
      await this.route(device);
    });
  }

  /** For leases only. */
  async giveBack(lease: NativeRtcAudioLease, sessionChanged: boolean): Promise<void> {
    const { device } = this;
    if (!device) return;
    await this.steps.run(async () => {
      if (!this.owners.delete(lease)) return;
      if (this.owners.size === 0) return device.stop();
      if (sessionChanged) await device.configure();
      await this.route(device);
    });
  }

  /** For leases only. */
  async wishSpeaker(lease: NativeRtcAudioLease, on: boolean): Promise<void> {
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

  /** The highest priority decides, and among equals the newest. */
  private preferred(): AudioOwner | undefined {
    let best: AudioOwner | undefined;
    for (const owner of this.owners.values()) {
      if (!best || owner.priority >= best.priority) best = owner;
    }
    return best;
  }
}
