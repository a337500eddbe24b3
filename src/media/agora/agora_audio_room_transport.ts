import type { IBufferSourceAudioTrack } from 'agora-rtc-sdk-ng';
import { withTimeLimit } from '../../device/time_limit.ts';
import type { AudioRoomCapture } from '../audio_room/audio_room_capture.ts';
import type { AudioMusicOutput, MusicStatus } from '../audio_room/music_output.ts';
import { VendorAudioRoomTransport } from '../audio_room/vendor_audio_room_transport.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import { AgoraChannel, percent } from './agora_channel.ts';

const longestStart = 10_000;

/** An audio room over Agora, which has the microphone itself and therefore plays the host's music, too. */
export class AgoraAudioRoomTransport extends VendorAudioRoomTransport<number> implements AudioMusicOutput {
  protected readonly client: AgoraChannel;
  private music: IBufferSourceAudioTrack | undefined;
  private musicVolume = 0.5;
  private status: MusicStatus = {};
  /** Of two pieces only the newer one plays. */
  private starts = 0;

  constructor(capture?: AudioRoomCapture, sdk?: unknown) {
    super('uid', capture);
    this.client = new AgoraChannel(this.events, sdk);
  }

  protected get ownId(): number {
    return this.config.uid;
  }

  protected async join(config: LiveMediaConfig): Promise<void> {
    await this.capture?.releaseForVendor();
    if (this.closed) return;
    await this.client.join(config);
    this.client.listenForLevels(config.uid);
  }

  protected sendVoice(on: boolean): Promise<void> {
    return this.client.setVoiceVolume(on ? 1 : 0);
  }

  override async setMicrophone(on: boolean): Promise<void> {
    await this.musicVolumes(on ? 1 : 0, this.musicVolume);
  }

  async startMusic(address: string, voiceVolume: number, musicVolume: number): Promise<void> {
    if (this.closed || !this.config.publisher) throw new Error('publisher unavailable');
    await this.stopMusic();
    const start = this.starts;
    const starting = this.client.playMusic(address, musicVolume).then(async (track) => {
      if (!track) return;
      if (start !== this.starts) return this.client.stopMusic(track);
      this.music = track;
      track.on('source-state-change', (state) => {
        if (state === 'stopped' && track === this.music) this.status = { completed: true };
      });
    });
    try {
      await withTimeLimit(starting, longestStart);
      await this.musicVolumes(voiceVolume, musicVolume);
    } catch (error) {
      await this.stopMusic();
      throw error;
    }
  }

  async stopMusic(): Promise<void> {
    this.starts++;
    const { music } = this;
    this.music = undefined;
    this.status = {};
    if (music) await this.client.stopMusic(music);
  }

  async musicStatus(): Promise<MusicStatus> {
    return this.status;
  }

  async musicVolumes(voiceVolume: number, musicVolume: number): Promise<void> {
    this.musicVolume = musicVolume;
    if (this.closed || !this.config.publisher) return;
    this.music?.setVolume(percent(musicVolume));
    await this.client.setVoiceVolume(voiceVolume);
  }

  override async renew(config: LiveMediaConfig): Promise<void> {
    if (!this.closed) await this.client.renew(config.token);
    await super.renew(config);
  }

  override async close(): Promise<void> {
    await this.clean(() => this.stopMusic());
    await super.close();
  }
}
