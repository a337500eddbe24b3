import { deviceChannel } from '../device/device_channel.ts';
import type { AudioSessionDevice } from './native_audio_sessions.ts';

/** The audio settings for lives, audio rooms and calls, in Android's terms. */
const talking = {
  mode: 'inCommunication',
  focus: 'gain',
  stream: 'voiceCall',
  usage: 'voiceCommunication',
  contentType: 'speech',
};

/**
 * Controls the phone's audio session through a native app, over the channel "orvik/audio_session". "configure" sets it
 * up and may be called again while it runs, "setSpeakerphone" chooses loudspeaker or earpiece, "stop" releases it.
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
