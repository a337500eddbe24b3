import { deviceChannel } from '../device/device_channel.ts';
import type { AudioSessionDevice } from './native_audio_sessions.ts';

/** What lives, audio rooms and calls need of a phone, in Android's words. */
const talking = {
  mode: 'inCommunication',
  focus: 'gain',
  stream: 'voiceCall',
  usage: 'voiceCommunication',
  contentType: 'speech',
};

/**
 * The audio session that a native app steers, over the channel "orvik/audio_session": "configure" sets it up, which may
 * happen again while it runs, "setSpeakerphone" chooses loudspeaker or earpiece, and "stop" gives everything back.
 */
export class PhoneSoundChannel implements AudioSessionDevice {
  private readonly channel = deviceChannel('orvik/audio_session');

  async configure(): Promise<void> {
    await this.channel.invoke('configure', talking);
  }

  async setSpeaker(on: boolean): Promise<void> {
    await this.channel.invoke('setSpeakerphone', { enabled: on });
  }

  async stop(): Promise<void> {
    await this.channel.invoke('stop');
  }
}
