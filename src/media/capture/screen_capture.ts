import { connectionFailure } from '../../data/api_failure.ts';
import { deviceChannel } from '../../device/device_channel.ts';
import { tr } from '../../i18n/locale.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { sharedScreen } from '../quality.ts';
import { AudioMix } from './audio_mix.ts';
import { MediaCaptureLock } from './capture_lock.ts';
import { stopStream } from './local_media.ts';

/** The voice over a game: no processing that would take the game's own sounds for noise. */
const microphoneConstraints: MediaTrackConstraints = {
  echoCancellation: false,
  noiseSuppression: false,
  autoGainControl: false,
  channelCount: 1,
};

/** The game's own sound comes along where the browser can share it and the person allows it. */
const displayOptions: DisplayMediaStreamOptions & { systemAudio: string } = {
  video: sharedScreen,
  audio: { echoCancellation: false, noiseSuppression: false, autoGainControl: false },
  systemAudio: 'include',
};

/** Phones share their screen only from a native app. */
export function canShareScreen(): boolean {
  return typeof navigator.mediaDevices?.getDisplayMedia === 'function';
}

/**
 * The screen of a game live together with the streamer's microphone, in one stream. A capture is used for one live:
 * once closed, by its owner or because the person stopped sharing, it stays closed.
 */
export class MobileScreenCapture {
  /** Sharing was stopped from outside: the browser's bar, the system, a notification. Called at most once. */
  onStopped: (() => void) | undefined;
  closed = false;

  private screen: MediaStream | undefined;
  private microphone: MediaStream | undefined;
  /** As it was switched last, which may be before there is a microphone. */
  private voiceOn = false;
  private gameSound: MediaStreamTrack[] = [];
  private mix: AudioMix | undefined;
  private preparing: Promise<void> | undefined;
  private closing: Promise<void> | undefined;
  private forgetHost: (() => void) | undefined;
  private readonly host = deviceChannel('orvik/screen_capture');

  /** Present from the end of `prepare` until the capture closes. */
  get stream(): MediaStream | undefined {
    return this.closed ? undefined : this.screen;
  }

  /**
   * Has to be called in a tap, before anything is awaited: browsers show the choice of screens only then. Ends without
   * failing when the capture is closed meanwhile.
   */
  prepare(microphone: boolean): Promise<void> {
    this.preparing ??= this.open(microphone);
    return this.preparing;
  }

  private async open(microphone: boolean): Promise<void> {
    if (this.closed) throw new Error('Capture closed');
    if (!canShareScreen()) {
      throw connectionFailure('A transmissão da tela está disponível no aplicativo.');
    }
    if (!MediaCaptureLock.acquireScreen(this)) {
      throw connectionFailure('Encerre a chamada ou a transmissão atual antes de continuar.');
    }
    try {
      this.voiceOn = microphone;
      await this.openDevices();
    } catch (error) {
      this.closed = true;
      await this.cleanUp();
      throw error;
    }
  }

  private async openDevices(): Promise<void> {
    this.forgetHost = this.host.listen(({ method }) => method === 'stopped' && this.stopped());
    const screen = await navigator.mediaDevices.getDisplayMedia(displayOptions).catch((error: DOMException) => {
      throw error.name === 'NotAllowedError' ? connectionFailure('A captura da tela não foi autorizada.') : error;
    });
    if (this.closed) return stopStream(screen);
    this.screen = screen;
    const [picture, ...more] = screen.getVideoTracks();
    if (!picture || more.length > 0) throw connectionFailure('Não foi possível iniciar a captura da tela.');
    // Games move: better a softer picture than a jerky one.
    picture.contentHint = 'motion';
    picture.addEventListener('ended', () => this.stopped());

    const voice = await navigator.mediaDevices
      .getUserMedia({ audio: microphoneConstraints, video: false })
      .catch((error) => void logStep('screen: no microphone', error));
    if (this.closed) return stopStream(voice);
    this.microphone = voice;
    if (!voice?.getAudioTracks().length) throw connectionFailure('O microfone não está disponível.');
    // Before anything is sent: nobody hears a microphone that was switched off.
    this.switchVoice();
    this.addSound(screen, voice);
    await this.host.invoke('start', {
      microphone: true,
      notificationTitle: tr('Sua tela está ao vivo'),
      notificationBody: tr('Toque para voltar e controlar sua live.'),
      notificationStopLabel: tr('Encerrar'),
    });
    if (this.closed) return;
    await this.host.invoke('attach', {
      trackId: picture.id,
      microphoneTrackId: voice.getAudioTracks()[0]?.id ?? null,
      microphone: this.voiceOn,
    });
  }

  /**
   * Viewers get one sound track, the voice with the game. Also without a game's sound: whoever sends a track may switch it
   * on, but not the voice before it.
   */
  private addSound(screen: MediaStream, voice: MediaStream): void {
    this.gameSound = screen.getAudioTracks();
    for (const track of this.gameSound) screen.removeTrack(track);
    this.mix = new AudioMix([...this.gameSound, ...voice.getAudioTracks()]);
    screen.addTrack(this.mix.track);
  }

  async setMicrophone(enabled: boolean): Promise<void> {
    if (this.closed) return;
    this.voiceOn = enabled;
    if (!enabled) this.switchVoice();
    await this.host.invoke('setMicrophone', { enabled });
    this.switchVoice();
  }

  private switchVoice(): void {
    for (const track of this.microphone?.getAudioTracks() ?? []) track.enabled = this.voiceOn;
  }

  /** Never fails. */
  close(): Promise<void> {
    this.closed = true;
    this.closing ??= (async () => {
      // What is still being opened sees that the capture is closed and gives itself back.
      await this.preparing?.catch(() => {});
      await this.cleanUp();
    })();
    return this.closing;
  }

  private stopped(): void {
    if (this.closed) return;
    const { onStopped } = this;
    this.onStopped = undefined;
    onStopped?.();
    void this.close();
  }

  private async cleanUp(): Promise<void> {
    const { screen, microphone } = this;
    if (!screen && !this.forgetHost) return;
    this.screen = undefined;
    this.microphone = undefined;
    stopStream(screen);
    stopStream(microphone);
    for (const track of this.gameSound) track.stop();
    this.mix?.close();
    this.forgetHost?.();
    this.forgetHost = undefined;
    MediaCaptureLock.releaseScreen(this);
    await this.host.invoke('stop').catch(logFailure('screen: host not stopped'));
  }
}
