import type { JsonMap } from '../../data/json.ts';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { LiveMediaConfig } from '../media_config.ts';
import { type AudioRoomOutput, type AudioRoomPlayback, LiveMediaTransport } from '../media_transport.ts';
import type { AudioRoomCapture } from './audio_room_capture.ts';

/** The volume of each speaker by user id, from 0 to 1. */
export type SpeakingLevels = ReadonlyMap<string, number>;

/** Connects an audio room over one provider. Up to four speakers send. Their sound is switched on and off together. */
export abstract class AudioRoomTransport extends LiveMediaTransport implements AudioRoomOutput {
  /** A notifier of its own, because the levels change several times a second. */
  readonly levels = new ValueNotifier<SpeakingLevels>(new Map());

  /** Undefined until the speaker uses the switch, which may happen while the room is still connecting. */
  protected microphone: boolean | undefined;

  /** `capture` is present for users who have a seat. */
  constructor(protected readonly capture?: AudioRoomCapture) {
    super();
  }

  abstract setOutput(enabled: boolean): Promise<boolean>;

  /** Undefined on transports that don't know it. There, the result of `setOutput` counts. */
  get playback(): AudioRoomPlayback | undefined {
    return undefined;
  }

  override get output(): AudioRoomOutput {
    return this;
  }

  async setMicrophone(on: boolean): Promise<void> {
    this.microphone = on;
    if (!this.closed && this.config.publisher) await this.capture?.setMicrophone(on);
  }

  async setCamera(): Promise<void> {}

  async setSound(on: boolean): Promise<void> {
    if (!(await this.setOutput(on))) throw new Error('audio playback unavailable');
  }

  async renew(config: LiveMediaConfig): Promise<void> {
    if (!this.closed) this.config = config;
  }

  /** Updates who speaks on which seat. This needs no new authorisation. */
  updateSpeakers(speakers: readonly JsonMap[]): void {
    const { values, audio } = this.config;
    this.config = new LiveMediaConfig({ ...values, audio: { ...audio, speakers } });
  }

  /**
   * Publishes the speakers' volumes. `levels` is keyed by the provider's id, which the list of speakers has under
   * `key`.
   */
  protected updateLevels(key: string, levels: ReadonlyMap<unknown, number>): void {
    if (this.closed) return;
    const speakers = this.config.audioSpeakers.filter((speaker) => levels.has(speaker[key]));
    this.levels.value = new Map(speakers.map((speaker) => [String(speaker.userId), levels.get(speaker[key])!]));
  }

  protected lost(): void {
    this.failed('A conexão com a sala foi interrompida. Tente novamente.');
  }
}
