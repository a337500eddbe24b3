import type { JsonMap } from '../../data/json.ts';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { LiveMediaConfig } from '../media_config.ts';
import {
  type AudioRoomOutput,
  type AudioRoomPlayback,
  LiveMediaTransport,
  type MediaSwitches,
} from '../media_transport.ts';
import type { AudioRoomCapture } from './audio_room_capture.ts';

/** How loud somebody speaks, by their id: 0 for silence, 1 at most. */
export type SpeakingLevels = ReadonlyMap<string, number>;

/**
 * The way of an audio room's voices over one provider. Up to four people send; everybody hears them, or nobody: the seats
 * are switched together.
 */
export abstract class AudioRoomTransport extends LiveMediaTransport implements AudioRoomOutput {
  /** They change several times a second, and have listeners of their own. */
  readonly levels = new ValueNotifier<SpeakingLevels>(new Map());

  /** Since it was switched last, which may be while the room is still being entered. */
  protected microphone: boolean | undefined;

  /** With a capture for those who have a seat. */
  constructor(protected readonly capture?: AudioRoomCapture) {
    super();
  }

  abstract override connect(config: LiveMediaConfig, switches: MediaSwitches): Promise<void>;
  abstract setOutput(enabled: boolean): Promise<boolean>;

  /** Absent on the transports that have no gate of their own: there the answer of `setOutput` counts. */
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

  /** Who speaks on which seat changes without a new authorisation. */
  updateSpeakers(speakers: readonly JsonMap[]): void {
    const { values, audio } = this.config;
    this.config = new LiveMediaConfig({ ...values, audio: { ...audio, speakers } });
  }

  /** How loud people speak, by what the provider calls them: the value under `key` in the list of speakers. */
  protected tellLevels(key: string, levels: ReadonlyMap<unknown, number>): void {
    if (this.closed) return;
    const speakers = this.config.audioSpeakers.filter((speaker) => levels.has(speaker[key]));
    this.levels.value = new Map(speakers.map((speaker) => [String(speaker.userId), levels.get(speaker[key])!]));
  }

  protected lost(): void {
    this.failed('A conexão com a sala foi interrompida. Tente novamente.');
  }
}
