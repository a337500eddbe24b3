import { connectionFailure } from '../../data/api_failure.ts';
import { deviceChannel } from '../../device/device_channel.ts';
import { runningCall } from '../../device/running_call.ts';
import { tr } from '../../i18n/locale.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { sharedScreen } from '../quality.ts';
import { AudioMix } from './audio_mix.ts';
import { MediaCaptureLock } from './capture_lock.ts';
import { openDevices, stopStream, watchDevice } from './watch_device.ts';

/** No processing, because it would treat the sound of the game as noise. */
const microphoneConstraints: MediaTrackConstraints = {
  echoCancellation: false,
  noiseSuppression: false,
  autoGainControl: false,
  channelCount: 1,
};

/** Includes the sound of the game, if the browser supports it and the user allows it. */
const displayOptions: DisplayMediaStreamOptions & { systemAudio: string } = {
  video: sharedScreen,
  audio: { echoCancellation: false, noiseSuppression: false, autoGainControl: false },
  systemAudio: 'include',
};

/**
 * Chromium would switch to the shared tab or window at once, and hide the question about the microphone, without which
 * the live doesn't start.
 */
function stayOnPage(): object {
  // TypeScript doesn't know it yet, nor do other browsers.
  const { CaptureController } = window as {
    CaptureController?: new () => { setFocusBehavior?(behavior: 'no-focus-change'): void };
  };
  if (!CaptureController) return {};
  const controller = new CaptureController();
  controller.setFocusBehavior?.('no-focus-change');
  return { controller };
}

/** Browsers on phones can't share the screen. Native apps can. */
export function canShareScreen(): boolean {
  return typeof navigator.mediaDevices?.getDisplayMedia === 'function';
}

/**
 * The shared screen and the microphone of a game live, in one stream. Used for one live: once closed, by the app or
 * because the user stopped sharing, it can't be opened again.
 */
export class MobileScreenCapture {
  /**
   * Called at most once, when sharing was stopped outside the app: in the browser's bar, by the system, in a
   * notification.
   */
  onStopped: (() => void) | undefined;
  /** Called when the microphone was lost and is off now. Switching it on opens one again. */
  onMicrophoneLost: (() => void) | undefined;
  closed = false;

  private screen: MediaStream | undefined;
  private microphone: MediaStream | undefined;
  /** The last choice of the user, who may switch before the microphone is open. */
  private voiceOn = false;
  private gameSound: MediaStreamTrack[] = [];
  private mix: AudioMix | undefined;
  private preparing: Promise<void> | undefined;
  private closing: Promise<void> | undefined;
  private forgetHost: (() => void) | undefined;
  private forgetCall: (() => void) | undefined;
  private readonly host = deviceChannel('orvik/screen_capture');

  /** Defined once the user has chosen a screen, until the capture is closed. */
  get stream(): MediaStream | undefined {
    return this.closed ? undefined : this.screen;
  }

  /**
   * Call it in a tap, before any `await`: browsers only then ask which screen to share. Resolves early when the capture
   * is closed meanwhile.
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
    const options = { ...displayOptions, ...stayOnPage() };
    const screen = await navigator.mediaDevices.getDisplayMedia(options).catch((error: DOMException) => {
      throw error.name === 'NotAllowedError' ? connectionFailure('A captura da tela não foi autorizada.') : error;
    });
    if (this.closed) return stopStream(screen);
    this.screen = screen;
    const [picture, ...more] = screen.getVideoTracks();
    if (!picture || more.length > 0) throw connectionFailure('Não foi possível iniciar a captura da tela.');
    // Tells the encoder to lower the resolution before the frame rate.
    picture.contentHint = 'motion';
    picture.addEventListener('ended', () => this.stopped());

    await this.openMicrophone().catch((error) => logStep('screen: no microphone', error));
    if (this.closed) return;
    const { voice } = this;
    if (!voice) throw connectionFailure('O microfone não está disponível.');
    this.addSound(screen, voice);
    await this.host.invoke('start', {
      microphone: true,
      notificationTitle: tr('Sua tela está ao vivo'),
      notificationBody: tr('Toque para voltar e controlar sua live.'),
      notificationStopLabel: tr('Encerrar'),
    });
    if (this.closed) return;
    await this.attach(picture, voice);
  }

  private async attach(picture: MediaStreamTrack, voice: MediaStreamTrack): Promise<void> {
    const microphone = this.voiceOn;
    await this.host.invoke('attach', { trackId: picture.id, microphoneTrackId: voice.id, microphone });
  }

  private get voice(): MediaStreamTrack | undefined {
    return this.microphone?.getAudioTracks()[0];
  }

  /** Opens the microphone, or another one if it was lost. Rejects when there is none. */
  private async openMicrophone(): Promise<void> {
    const lost = this.voice;
    const audio = microphoneConstraints;
    const opened = await openDevices({ audio, video: false }).catch((error) => {
      this.voiceOn = false;
      throw error;
    });
    if (this.closed || lost !== this.voice) return stopStream(opened);
    this.microphone = opened;
    // Mute the microphone before anything is sent, if it was switched off.
    this.switchVoice();
    const { voice, mix, screen } = this;
    if (!voice) return;
    watchDevice(voice, (isPaused) => void this.microphoneLost(voice, isPaused));
    if (!lost || !mix) return;
    mix.remove(lost);
    mix.add(voice);
    this.attach(screen!.getVideoTracks()[0]!, voice).catch(
      logFailure('screen: new microphone not reported to the native app'),
    );
  }

  private async microphoneLost(voice: MediaStreamTrack, isPaused: boolean): Promise<void> {
    if (this.closed || voice !== this.voice) return;
    logStep('screen: microphone lost');
    voice.stop();
    if (isPaused) return this.onMicrophoneLost?.();
    try {
      await this.openMicrophone();
    } catch (error) {
      logStep('screen: no other microphone', error);
      if (!this.closed) this.onMicrophoneLost?.();
    }
  }

  /**
   * Mixes voice and game into one track, also when the game has no sound. Vendors' clients may enable the track that
   * they send; in the mix, a muted voice stays silent.
   */
  private addSound(screen: MediaStream, voice: MediaStreamTrack): void {
    this.gameSound = screen.getAudioTracks();
    for (const track of this.gameSound) screen.removeTrack(track);
    this.mix = new AudioMix([...this.gameSound, voice]);
    // Speech needs a lower bitrate.
    if (this.gameSound.length > 0) this.mix.track.contentHint = 'music';
    screen.addTrack(this.mix.track);
  }

  /** Silences the shared sound until the call ends, because it may include the call, which another tab plays. */
  silenceForCall(): void {
    this.switchGameSound(false);
    this.forgetCall ??= runningCall.subscribe(() => {
      if (!runningCall.value) this.switchGameSound(true);
    });
  }

  private switchGameSound(on: boolean): void {
    for (const track of this.gameSound) track.enabled = on;
  }

  async setMicrophone(enabled: boolean): Promise<void> {
    if (this.closed) return;
    this.voiceOn = enabled;
    // This tab may not have noticed a call that failed at once.
    if (enabled && !runningCall.value) this.switchGameSound(true);
    if (!enabled) this.switchVoice();
    // The device was lost earlier. It may be connected again.
    else if (this.voice?.readyState === 'ended') await this.openMicrophone();
    await this.host.invoke('setMicrophone', { enabled });
    this.switchVoice();
  }

  private switchVoice(): void {
    for (const track of this.microphone?.getAudioTracks() ?? []) track.enabled = this.voiceOn;
  }

  /** Never rejects. */
  close(): Promise<void> {
    this.closed = true;
    this.closing ??= (async () => {
      // `open()` checks `closed` after each step and releases what it has just opened.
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
    this.forgetCall?.();
    for (const track of this.gameSound) track.stop();
    this.mix?.close();
    this.forgetHost?.();
    this.forgetHost = undefined;
    MediaCaptureLock.releaseScreen(this);
    await this.host.invoke('stop').catch(logFailure('screen: not stopped in the native app'));
  }
}
