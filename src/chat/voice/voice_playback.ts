import type { OrvikApi } from '../../data/api.ts';
import { connectionFailure, failureText } from '../../data/api_failure.ts';
import { jsonText } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';

const audioPath = '/api/v1/chat/audio/';

/** Plays voice notes, one at a time. */
export class ChatAudioPlayback extends Notifier {
  /** The `audioId` of the voice note that is loading or playing, or has just ended. */
  activeId: string | undefined;
  loading = false;
  playing = false;
  error: string | undefined;
  /** The playback position in seconds. */
  position = 0;

  private readonly plays = new StaleGuard();
  private player: HTMLAudioElement | undefined;
  private disposed = false;
  private readonly unsubscribe: () => void;

  constructor(private readonly api: OrvikApi) {
    super();
    // Playback stops when the device pauses a native app. In a browser it continues in hidden tabs, as users expect.
    this.unsubscribe = appLifecycle.subscribe(() => {
      if (appLifecycle.state === 'paused' || appLifecycle.state === 'detached') this.stop();
    });
  }

  /** Plays a voice note, or stops it if it is already playing. Never rejects: the error is in `error`. */
  async play(audioId: string): Promise<void> {
    if (this.disposed) return;
    if (this.activeId === audioId && this.playing) {
      this.stop();
      return;
    }
    const isCurrent = this.plays.begin();
    this.activeId = audioId;
    this.loading = true;
    this.playing = false;
    this.error = undefined;
    this.position = 0;
    this.player?.pause();
    this.notify();
    try {
      const response = await this.api.request('POST', `/chat/audio/${encodeURIComponent(audioId)}/ticket`, {
        body: {},
      });
      if (!isCurrent()) return;
      const player = this.preparePlayer();
      player.src = this.audioAddress(jsonText(response.url) ?? '');
      await player.play();
      if (isCurrent()) this.playing = true;
    } catch (error) {
      if (isCurrent()) this.error = failureText(error, tr('Não foi possível reproduzir este áudio.'));
    }
    if (!isCurrent()) return;
    this.loading = false;
    this.notify();
  }

  stop(): void {
    if (this.activeId === undefined) return;
    this.plays.end();
    this.playing = false;
    this.loading = false;
    this.activeId = undefined;
    this.player?.pause();
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    this.plays.end();
    this.unsubscribe();
    this.clearListeners();
    this.player?.pause();
    this.player?.removeAttribute('src');
    this.player = undefined;
  }

  /** The address contains a ticket that gives access to the voice note, so it must only be sent to our own back-end. */
  private audioAddress(url: string): string {
    const base = new URL(this.api.base || location.origin, location.href);
    const address = URL.parse(this.api.mediaUrl(url), base);
    if (address?.origin !== base.origin || !address.pathname.startsWith(audioPath)) {
      throw connectionFailure('Endereço de áudio inválido.');
    }
    return address.href;
  }

  private preparePlayer(): HTMLAudioElement {
    if (this.player) return this.player;
    const player = new Audio();
    player.ontimeupdate = () => {
      if (!this.playing) return;
      this.position = player.currentTime;
      this.notify();
    };
    // At the end, or when the user presses the device's media keys.
    player.onpause = () => {
      if (!this.playing || player.src === '') return;
      this.playing = false;
      this.notify();
    };
    player.onerror = () => {
      if (!this.playing) return;
      this.playing = false;
      this.error = tr('Não foi possível reproduzir este áudio.');
      this.notify();
    };
    this.player = player;
    return player;
  }
}
