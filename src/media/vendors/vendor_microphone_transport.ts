import { withTimeout } from '../../device/timeout.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { AudioMusicOutput, MusicStatus } from '../audio_room/music_output.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import { VendorAudioRoomTransport } from './vendor_audio_room_transport.ts';
import type { SentMusic, VoiceClient } from './vendor_client.ts';

const startTimeout = 10_000;

/** An audio room over a vendor whose SDK opens the microphone, and therefore also plays the host's music. */
export abstract class VendorMicrophoneTransport<Id> extends VendorAudioRoomTransport<Id> implements AudioMusicOutput {
  protected abstract override readonly client: VoiceClient<Id>;
  private music: SentMusic | undefined;
  private musicVolume = 0.5;
  private status: MusicStatus = {};
  private readonly songs = new StaleGuard();
  private isSending = false;

  protected override async join(config: LiveMediaConfig): Promise<void> {
    await this.capture?.releaseForVendor();
    if (!this.closed) await super.join(config);
  }

  protected sendVoice(on: boolean): Promise<void> {
    this.isSending = true;
    return this.client.setVoiceVolume(on ? 1 : 0);
  }

  override async setMicrophone(on: boolean): Promise<void> {
    this.microphone = on;
    if (this.isSending) await this.musicVolumes(on ? 1 : 0, this.musicVolume);
  }

  async startMusic(address: string, voiceVolume: number, musicVolume: number): Promise<void> {
    if (this.closed || !this.config.publisher) throw new Error('publisher unavailable');
    await this.stopMusic();
    const isCurrent = this.songs.watch();
    await this.musicVolumes(voiceVolume, musicVolume);
    const onStatus = (status: MusicStatus) => {
      if (isCurrent()) this.status = status;
    };
    const starting = this.client.playMusic(address, musicVolume, onStatus).then(async (music) => {
      if (!isCurrent()) return music?.stop();
      this.music = music;
      // The volume may have changed while the song was loading.
      music?.setVolume(this.musicVolume);
    });
    try {
      await withTimeout(starting, startTimeout);
    } catch (error) {
      await this.stopMusic();
      throw error;
    }
  }

  async stopMusic(): Promise<void> {
    this.songs.end();
    const { music } = this;
    this.music = undefined;
    this.status = {};
    await music?.stop();
  }

  async musicStatus(): Promise<MusicStatus> {
    return this.status;
  }

  async musicVolumes(voiceVolume: number, musicVolume: number): Promise<void> {
    this.musicVolume = musicVolume;
    if (this.closed || !this.config.publisher) return;
    this.music?.setVolume(musicVolume);
    await this.client.setVoiceVolume(voiceVolume);
  }

  override async close(): Promise<void> {
    // Closes both in parallel: without a network, stopping the music takes long, and the microphone must close at once.
    await Promise.all([this.clean(() => this.stopMusic()), super.close()]);
  }
}
