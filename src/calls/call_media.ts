import type { OrvikApi } from '../data/api.ts';
import { ApiFailure, connectionFailure, failureText } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../data/json.ts';
import { randomUuid } from '../data/uuid.ts';
import { soundPlayer } from '../device/sound_player.ts';
import { TimeoutError, withTimeout } from '../device/timeout.ts';
import { tr } from '../i18n/locale.ts';
import { CameraAndMicrophone } from '../media/capture/camera_and_microphone.ts';
import { openDevices, stopStream } from '../media/capture/watch_device.ts';
import type { MediaConnection } from '../media/media_transport.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../media/native_audio_sessions.ts';
import { callCamera } from '../media/quality.ts';
import { RelayLink } from '../media/relay/relay_link.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { pause } from '../toolkit/pause.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../toolkit/step_log.ts';
import { callSwitches } from './call_switches.ts';

const captureTimeout = 30_000;
const connectTimeout = 35_000;
const maxViewerAttempts = 8;
const viewerRetryDelay = 2_000;
const pictureCheckInterval = 3_000;
/** Higher than that of lives and audio rooms, so that the call decides about the loudspeaker. */
const audioPriority = 10;

/** The browser functions that a call uses. Tests replace them. */
export interface CallDevices {
  capture(constraints: MediaStreamConstraints): Promise<MediaStream>;
  /** Plays the other user's voice. Resolves to whether the browser allows it. */
  play(stream: MediaStream): Promise<boolean>;
  silence(): void;
}

/** Audio and video of one call on this device. It can't be reused: create a new one for each attempt. */
export class WebRtcCallMedia extends Notifier {
  remoteStream: MediaStream | undefined;
  speakerOn = false;
  publisherConnected = false;
  viewerConnected = false;
  /** The back-end has answered an offer of this device. From then on, the user's other devices don't have the call. */
  hasJoined = false;
  /** Both directions have been connected at least once. */
  hasConnected = false;
  /** Set when the media can't be used any more. */
  error: string | undefined;
  /** The user has continued the call on another device, so this one can't reconnect. */
  isElsewhere = false;
  /** Set while the browser blocks playback. Pressing the loudspeaker button starts it. */
  playbackError: string | undefined;
  /** The other user's video has stopped, because a connection is interrupted or too slow for it. */
  lacksPicture = false;

  /** Sent with every offer. The back-end refuses it after the user has continued the call on another device. */
  private readonly id = randomUuid();
  private readonly local: CameraAndMicrophone;
  /** What the user has switched here. The switches of the device that had the call before no longer apply to it. */
  private readonly chosen = new Set<'microphone' | 'camera'>();
  private changingSpeaker = false;
  private publisher: RelayLink | undefined;
  private viewer: RelayLink | undefined;
  private lease: NativeRtcAudioLease | undefined;
  private readonly playbacks = new StaleGuard();
  private connectTimer: ReturnType<typeof setTimeout> | undefined;
  private pictureTimer: ReturnType<typeof setInterval> | undefined;
  private preparing: Promise<void> | undefined;
  private connecting: Promise<void> | undefined;
  private closed = false;

  constructor(
    private readonly api: OrvikApi,
    readonly callId: string,
    readonly video: boolean,
    private readonly devices: CallDevices = browserDevices(),
  ) {
    super();
    const { microphoneOn, cameraOn } = callSwitches.read(callId) ?? { microphoneOn: true, cameraOn: true };
    this.local = new CameraAndMicrophone(callCamera, devices.capture);
    this.local.microphoneEnabled = microphoneOn;
    this.local.cameraEnabled = cameraOn;
    this.local.subscribe(() => this.localChanged());
    this.local.onTrackReplaced = async (track) => {
      await this.publisher?.replaceTrack(track);
      void this.playRemote();
    };
    this.local.onDeviceLost = () => void this.playRemote();
  }

  get localStream(): MediaStream | undefined {
    return this.local.stream;
  }

  get microphoneOn(): boolean {
    return this.local.microphoneEnabled;
  }

  get cameraOn(): boolean {
    return this.local.cameraEnabled;
  }

  get frontCamera(): boolean {
    return this.local.frontCamera;
  }

  get connected(): boolean {
    return this.publisherConnected && this.viewerConnected;
  }

  /** Opens the microphone, and the camera for video calls. */
  prepare(): Promise<void> {
    this.preparing ??= this.prepareOnce();
    return this.preparing;
  }

  private async prepareOnce(): Promise<void> {
    try {
      this.lease = await NativeRtcAudioSessions.shared.acquire({ speaker: this.video, priority: audioPriority });
      if (this.closed) return this.giveLeaseBack();
      const stream = await awaitCallCapture(this.local.open(this.video));
      if (this.closed) return stopStream(stream);
      this.local.use(stream);
      if (stream.getAudioTracks().length === 0 || (this.video && stream.getVideoTracks().length === 0)) {
        throw connectionFailure('A câmera ou o microfone não está disponível.');
      }
      this.speakerOn = this.video && NativeRtcAudioSessions.shared.routesSound;
      this.notify();
    } catch (error) {
      this.giveLeaseBack();
      logStep('call: microphone or camera not opened', error);
      if (this.closed) return;
      const refused = this.video
        ? 'Permita o acesso à câmera e ao microfone para continuar.'
        : 'Permita o acesso ao microfone para continuar.';
      const isMissing = error instanceof DOMException && error.name === 'NotFoundError';
      const reason = isMissing ? 'A câmera ou o microfone não está disponível.' : refused;
      const failure = error instanceof ApiFailure ? error : connectionFailure(reason);
      this.error = failure.message;
      this.notify();
      throw failure;
    }
  }

  /** Sends the local stream and receives the other user's. */
  connect(): Promise<void> {
    this.connecting ??= this.connectOnce();
    return this.connecting;
  }

  private async connectOnce(): Promise<void> {
    // Start receiving while the microphone and camera are still being opened.
    const viewing = this.view();
    viewing.catch(() => {});
    await this.prepare();
    if (this.closed) return;
    this.connectTimer = setTimeout(() => {
      this.error = tr('Não foi possível conectar a chamada. Encerre e tente novamente.');
      this.notify();
    }, connectTimeout);
    try {
      await this.negotiate('publisher');
      await viewing;
    } catch (error) {
      if (this.closed) return;
      this.error = failureText(error, tr('A conexão da chamada foi interrompida.'));
      this.notify();
      throw error;
    }
  }

  /** Retries while the other user is still opening the microphone. */
  private async view(): Promise<void> {
    for (let attempt = 1; !this.closed; attempt++) {
      try {
        return await this.negotiate('viewer');
      } catch (error) {
        const isWaiting = error instanceof ApiFailure && error.code === 'MEDIA_WAITING';
        if (!isWaiting || attempt === maxViewerAttempts) throw error;
      }
      await pause(viewerRetryDelay);
    }
  }

  private async negotiate(role: 'publisher' | 'viewer'): Promise<void> {
    const isPublisher = role === 'publisher';
    const link = new RelayLink(isPublisher ? this.localStream : undefined, {
      received: isPublisher ? [] : this.video ? ['audio', 'video'] : ['audio'],
      take: (stream) => this.receive(stream),
    });
    this[role] = link;
    link.subscribe(() => this.linkChanged(role, link.state));
    try {
      await link.open([], async (sdp) => {
        const path = `/chat/calls/${encodeURIComponent(this.callId)}/media/offer`;
        const body = { role, connection: this.id, description: { type: 'offer', sdp } };
        const response = await this.api.request('POST', path, { body }).catch((error) => {
          this.isElsewhere = error instanceof ApiFailure && error.code === 'CALL_ELSEWHERE';
          throw error;
        });
        this.hasJoined = true;
        this.notify();
        const description = jsonMap(response.description);
        if (description.type !== 'answer' || typeof description.sdp !== 'string') {
          throw connectionFailure('Resposta do servidor de chamada inválida.');
        }
        if (isJsonMap(response.switches)) await this.takeSwitches(response.switches);
        return description.sdp;
      });
      if (this.video && !isPublisher && !this.closed) this.watchPicture(link);
    } catch (error) {
      if (this[role] === link) this[role] = undefined;
      link.close();
      throw error;
    }
  }

  /** The call comes from another device of the user. Nothing has been sent from here yet. */
  private async takeSwitches({ microphoneOn, cameraOn }: JsonMap): Promise<void> {
    if (this.closed) return;
    const { chosen, local } = this;
    if (!chosen.has('microphone')) await local.setMicrophone(microphoneOn === true);
    if (this.video && !chosen.has('camera')) await local.setCamera(cameraOn === true);
    // After a change of network, the response to the next offer has them again.
    chosen.add('microphone').add('camera');
  }

  private linkChanged(role: 'publisher' | 'viewer', state: MediaConnection): void {
    if (role === 'publisher') this.publisherConnected = state === 'connected';
    else this.viewerConnected = state === 'connected';
    if (this.connected) {
      this.hasConnected = true;
      this.error = undefined;
      clearTimeout(this.connectTimer);
    }
    if (state === 'failed') this.error = tr('A conexão da chamada foi interrompida. Encerre e tente novamente.');
    this.notify();
  }

  private watchPicture(link: RelayLink): void {
    const check = async () => {
      const lacksPicture = this.connected && (await link.peer?.lacksPicture()) === true;
      if (this.closed || lacksPicture === this.lacksPicture) return;
      this.lacksPicture = lacksPicture;
      this.notify();
    };
    this.pictureTimer = setInterval(
      () => void check().catch(logFailure('call: statistics not read')),
      pictureCheckInterval,
    );
  }

  private receive(stream: MediaStream): void {
    if (stream === this.remoteStream) return;
    this.remoteStream = stream;
    void this.playRemote();
    this.notify();
  }

  /** Also called after a device was lost, because an iPhone's phone call has paused the other user's voice, too. */
  private async playRemote(): Promise<void> {
    const stream = this.remoteStream;
    if (!stream) return;
    const isCurrent = this.playbacks.begin();
    const isHeard = await this.devices.play(stream).catch(() => false);
    if (this.closed || !isCurrent()) return;
    if (!NativeRtcAudioSessions.shared.routesSound) this.speakerOn = isHeard;
    this.playbackError = isHeard ? undefined : tr('Não foi possível reproduzir o áudio da chamada.');
    this.notify();
  }

  private localChanged(): void {
    // The next call may have stored its switches already.
    if (this.closed) return;
    callSwitches.write(this.callId, { microphoneOn: this.microphoneOn, cameraOn: this.cameraOn });
    this.notify();
  }

  async toggleMicrophone(): Promise<void> {
    if (!this.localStream) return;
    this.chosen.add('microphone');
    await this.local.setMicrophone(!this.microphoneOn);
  }

  async toggleCamera(): Promise<void> {
    if (!this.localStream || !this.video) return;
    this.chosen.add('camera');
    await this.local.setCamera(!this.cameraOn);
  }

  switchCamera(): Promise<void> {
    return this.local.switchCamera();
  }

  /** In native apps, switches between loudspeaker and earpiece. In browsers, retries playback that was blocked. */
  async toggleSpeaker(): Promise<void> {
    if (this.closed || this.changingSpeaker) return;
    if (!NativeRtcAudioSessions.shared.routesSound) return this.playRemote();
    this.changingSpeaker = true;
    try {
      await this.lease?.setSpeaker(!this.speakerOn);
      this.speakerOn = !this.speakerOn;
      this.notify();
    } finally {
      this.changingSpeaker = false;
    }
  }

  /** Closes the connections and releases the microphone and camera. */
  close(): void {
    if (this.closed) return;
    this.closed = true;
    clearTimeout(this.connectTimer);
    clearInterval(this.pictureTimer);
    this.clearListeners();
    this.local.stop();
    this.publisher?.close();
    this.viewer?.close();
    this.devices.silence();
    this.publisher = undefined;
    this.viewer = undefined;
    this.remoteStream = undefined;
    this.giveLeaseBack();
  }

  private giveLeaseBack(): void {
    void this.lease?.release();
    this.lease = undefined;
  }
}

/** Rejects if the user doesn't answer the permission prompt in time. A stream that is granted later is discarded. */
async function awaitCallCapture(capture: Promise<MediaStream>): Promise<MediaStream> {
  try {
    return await withTimeout(capture, captureTimeout);
  } catch (error) {
    if (!(error instanceof TimeoutError)) throw error;
    capture.then(stopStream, () => {});
    throw new ApiFailure(
      'O acesso à câmera ou ao microfone demorou demais. Confira as permissões e inicie uma nova chamada.',
      'capture_timeout',
      0,
    );
  }
}

/** Plays the voice through an element outside the page, so that it continues when the page changes. */
function browserDevices(): CallDevices {
  const element = soundPlayer();
  return {
    capture: openDevices,
    async play(stream) {
      if (element.srcObject !== stream) element.srcObject = stream;
      await element.play();
      return true;
    },
    silence() {
      element.srcObject = null;
    },
  };
}
