/*
 * Joins the media of the other live through the back-end, then opens a vendor session or a relay
 * link, whichever the join response calls for. Both report to `changed`, which updates the message
 * and notifies the listeners, while a timer turns a long wait into a message. Heartbeats run from
 * the end of the opening until the receiver closes. Closing can happen during any request, so
 * resumed work checks `closed` first, and what was obtained too late is given back on the spot.
 */
import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure, connectionFailure, failureText } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { LiveMediaConfig } from '../../media/media_config.ts';
import { LiveMediaSession } from '../../media/media_session.ts';
import type { MediaConnection } from '../../media/media_transport.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../../media/native_audio_sessions.ts';
import { RelayLink } from '../../media/relay/relay_link.ts';
import { createLiveMediaTransport } from '../../media/vendors/create_media_transport.ts';
import type { LiveVideoView } from '../../media/video_view.tsx';
import { Notifier } from '../../toolkit/notifier.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { setLivePlayback } from '../room/room_sound.ts';

const heartbeatInterval = 10_000;
/**
 * A first connection gets 20 seconds before the user reads about reconnecting, one that stood
 * before and broke off gets 10.
 */
const connectTimeout = 20_000;
const interruptionTimeout = 10_000;
/** With these responses the back-end has ended the connection. */
const endingStatuses = [401, 403, 404, 409, 410];

/**
 * Receives sound and picture of the other live in a battle or duo. It can be started only once; a retry needs a new
 * receiver. Errors are shown in `message`.
 */
export class PkReceiver extends Notifier {
  /** Translated. Shown in place of the picture; `OpponentMedia` retries while it is set. */
  message: string | undefined;

  /** Replaced in tests. */
  createTransport = createLiveMediaTransport;

  /**
   * At most one of `session` and `link` is set: the session for a vendor, the link for the relay.
   */
  private session: LiveMediaSession | undefined;
  private link: RelayLink | undefined;
  private lease: NativeRtcAudioLease | undefined;
  private peerId: string | undefined;
  /**
   * The latest choice, kept here because a stream can arrive after the sound was switched.
   */
  private sound = true;
  private closed = false;
  private isSendingHeartbeat = false;
  private connected = false;
  private heartbeat: ReturnType<typeof setInterval> | undefined;
  private watchdog: ReturnType<typeof setTimeout> | undefined;
  private started: Promise<void> | undefined;
  private closing: Promise<void> | undefined;

  /** `basePath` is the media path of this battle or duo. */
  constructor(
    private readonly api: OrvikApi,
    private readonly basePath: string,
    private readonly now: () => number,
  ) {
    super();
  }

  /** Undefined until there is a stream. */
  get view(): LiveVideoView | undefined {
    const stream = this.session ? this.session.video : this.link?.stream;
    return (
      stream && {
        stream,
        cover: true,
        mirror: false,
        muted: false,
        // Hides the last video frame while disconnected, because the host may have left.
        soundOnly: !this.connected || this.link?.lacksPicture || stream.getVideoTracks().length === 0,
      }
    );
  }

  /** Never rejects. */
  start(sound: boolean): Promise<void> {
    // A second call returns the first promise and its `sound` is ignored. Failures after closing
    // are dropped, as the teardown itself can cause them.
    this.started ??= this.receive(sound).catch((error) => {
      if (this.closed) return;
      logStep('battle: no media', error);
      return this.failAndClose(failureText(error, tr('Não foi possível receber o vídeo do oponente.')));
    });
    return this.started;
  }

  private async receive(sound: boolean): Promise<void> {
    this.sound = sound;
    const response = await this.request('join', {});
    if (typeof response.peerId !== 'string') throw new TypeError('peerId must be text');
    this.peerId = response.peerId;
    // If `close` ran during the join, it had no peer id to sign off with, so that is made up for
    // here.
    if (this.closed) return this.leave();
    const media = jsonMap(response.media);
    // An empty `media` object means that there is no vendor, and the relay is used with the ICE
    // servers of the response.
    const config = Object.keys(media).length > 0 ? new LiveMediaConfig(media) : undefined;
    if (config && config.provider !== 'orvik') await this.openVendor(config);
    else await this.openRelay(jsonList(response.iceServers) as RTCIceServer[]);
    if (this.closed) return;
    this.watch();
    this.notify();
  }

  private async openVendor(config: LiveMediaConfig): Promise<void> {
    if (config.publisher) throw connectionFailure('O vídeo do PK precisa ser somente recepção.');
    const transport = await this.createTransport(config.provider);
    if (this.closed) return;
    const session = new LiveMediaSession(config, transport, this.now, async () => {
      const { media } = await this.request('token', { peerId: this.peerId });
      return new LiveMediaConfig(jsonMap(media));
    });
    // Stored before the start, so that a `close` in the meantime finds the session and closes it.
    this.session = session;
    session.subscribe(() => this.changed(session.state, session.message));
    await session.start({ camera: false, microphone: false, sound: this.sound });
    if (!this.closed) this.changed(session.state, session.message);
  }

  private async openRelay(iceServers: RTCIceServer[]): Promise<void> {
    const lease = await NativeRtcAudioSessions.shared.acquire();
    // `closeOnce` has already run in this case and couldn't see the lease, so it must be released
    // here.
    if (this.closed) return void lease.release();
    this.lease = lease;
    const link = new RelayLink();
    this.link = link;
    link.subscribe(() => {
      // Repeated at each notification, so that a stream that appears late gets the present sound
      // setting.
      if (link.stream) setLivePlayback(link.stream, this.sound);
      const isLost = link.state === 'failed';
      this.changed(link.state, isLost ? tr('A conexão com o oponente foi interrompida.') : undefined);
    });
    await link.open(iceServers, async (sdp) => {
      const response = await this.request('offer', { peerId: this.peerId, description: { type: 'offer', sdp } });
      const description = jsonMap(response.description);
      // An unusable answer rejects `open`, and the handler in `start` then shows the message and
      // closes the receiver.
      if (description.type !== 'answer' || typeof description.sdp !== 'string') {
        throw connectionFailure('Resposta de vídeo inválida.');
      }
      return description.sdp;
    });
  }

  private changed(state: MediaConnection, message: string | undefined): void {
    if (this.closed) return;
    // Only the step from connected to interrupted starts the timer. If a second interruption is
    // reported 6 seconds later, `wasConnected` is false and the message still comes 10 seconds
    // after the first.
    const wasConnected = this.connected;
    this.connected = state === 'connected';
    if (this.connected) clearTimeout(this.watchdog);
    else if (wasConnected && state === 'interrupted') this.showReconnectingAfter(interruptionTimeout);
    // While connecting, an earlier message stays until the connection stands or another message comes.
    if (this.connected || message !== undefined) this.message = message;
    this.notify();
  }

  private watch(): void {
    // The connection may already stand when the opening returns, and then no timer is needed.
    if (!this.connected) this.showReconnectingAfter(connectTimeout);
    this.heartbeat = setInterval(() => void this.sendHeartbeat(), heartbeatInterval);
  }

  private showReconnectingAfter(patience: number): void {
    clearTimeout(this.watchdog);
    // This only sets the message and leaves the connection open, so it can still recover.
    // `OpponentMedia` waits 4 more seconds before it replaces the receiver, so a first connection
    // that hangs is given about 24 seconds.
    this.watchdog = setTimeout(() => {
      if (this.closed || this.connected) return;
      this.message = tr('Reconectando o vídeo do oponente…');
      this.notify();
    }, patience);
  }

  private async sendHeartbeat(): Promise<void> {
    // A slow request makes later ticks skip: if one takes 25 seconds, those at 10 and 20 seconds
    // send nothing.
    if (this.closed || this.isSendingHeartbeat || this.peerId === undefined) return;
    this.isSendingHeartbeat = true;
    try {
      await this.request('heartbeat', { peerId: this.peerId });
    } catch (error) {
      // Other failures, such as a lost network, are ignored here, and the next tick tries again.
      if (!this.closed && error instanceof ApiFailure && endingStatuses.includes(error.status)) {
        await this.failAndClose(tr('A conexão desta batalha foi encerrada.'));
      }
    } finally {
      this.isSendingHeartbeat = false;
    }
  }

  async setSound(on: boolean): Promise<void> {
    // Stored before the check for a stream or session, because one that comes later starts with
    // this value.
    this.sound = on;
    if (this.closed) return;
    if (this.link?.stream) setLivePlayback(this.link.stream, on);
    try {
      await this.session?.setSound(on);
    } catch (error) {
      logStep('battle: sound not switched', error);
      if (this.closed) return;
      this.message = tr('Não foi possível alterar o áudio do oponente.');
      this.notify();
    }
  }

  /** Leaves the media connection and releases everything. Later calls return the same promise. */
  close(): Promise<void> {
    this.closing ??= this.closeOnce();
    return this.closing;
  }

  private async closeOnce(): Promise<void> {
    // Set before anything is closed, so that `changed` ignores the state changes that closing
    // causes.
    this.closed = true;
    clearInterval(this.heartbeat);
    clearTimeout(this.watchdog);
    const { session, link, lease } = this;
    this.session = undefined;
    this.link = undefined;
    this.lease = undefined;
    link?.close();
    this.leave();
    // A failure to close the session doesn't keep the lease from being released, nor does it
    // reject `close`.
    await Promise.allSettled([session?.close(), lease?.release()]);
  }

  dispose(): void {
    this.clearListeners();
    void this.close();
  }

  private leave(): void {
    // The id is cleared before the request, so a second call sends nothing. The response isn't
    // awaited, and closing therefore doesn't hang on the back-end.
    const { peerId } = this;
    this.peerId = undefined;
    if (peerId === undefined) return;
    this.request('leave', { peerId }, true).catch(logFailure('battle: request to leave the media failed'));
  }

  private async failAndClose(message: string): Promise<void> {
    this.message = message;
    this.connected = false;
    // Listeners are notified after the release, so a retry that they schedule begins with the old
    // media already given back. `closeOnce` leaves `message` as it is.
    await this.close();
    this.notify();
  }

  private request(step: string, body: JsonMap, keepalive = false): Promise<JsonMap> {
    return this.api.request('POST', `${this.basePath}/${step}`, { body, keepalive });
  }
}
