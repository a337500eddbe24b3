import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { RetryKey } from '../../data/retry_key.ts';
import { randomUuid } from '../../data/uuid.ts';
import { withTimeout } from '../../device/timeout.ts';
import { tr } from '../../i18n/locale.ts';
import { MobileScreenCapture } from '../../media/capture/screen_capture.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from '../room/live_controller.ts';
import { LiveRoom } from '../room/live_room.ts';
import { endRoom } from '../room/room_ending.ts';
import { findRunningLive } from './already_live.ts';
import type { LiveCoverImage } from './cover_size.ts';

/** How long the start of a live waits for the code of its page, in milliseconds. */
const pageTimeout = 20_000;
const pageNotLoaded = 'Tente novamente. Se o problema continuar, feche e abra o aplicativo.';
const sharingEnded = 'Compartilhamento de tela encerrado.';

interface ScreenLive {
  title: string;
  gameName: string;
  coverImage?: LiveCoverImage;
}

/** What differs between the kinds of lives when they start. */
interface LiveKind {
  /** For the log. */
  readonly name: string;
  /** A source text for `tr`. Shown when nothing else says why the start has failed. */
  readonly failure: string;
  /** Opens what the live sends, and prepares the connection for it. */
  openMedia(): Promise<void> | void;
  /** Requests the live from the back-end. */
  create(): Promise<JsonMap>;
}

/** Starts lives: the preview of the camera, and one method for each kind of live. */
export class GoingLive {
  /** Whether a live is being started. */
  starting = false;
  /**
   * The id of the user's own running live, because of which the back-end has refused to start another. Undefined if it
   * couldn't be found.
   */
  liveElsewhere: string | undefined;
  isEndingElsewhere = false;

  /**
   * The user or the browser has denied camera or microphone, so another attempt only helps after a change of that
   * permission.
   */
  isAccessRefused = false;

  /** Replaced in tests. Imported dynamically, because viewers who open a live from a link would wait for its imports. */
  loadPage = () => import('../lazy_live_room.tsx').then((file) => file.loadLiveRoom());
  private cameraOpening: Promise<void> | undefined;
  private readonly screenLiveKey = new RetryKey();

  constructor(private readonly controller: LiveController) {}

  /** Rejects only while an audio room uses the microphone. Other errors change the phase. */
  prepareCamera(): Promise<void> {
    this.cameraOpening ??= this.openCamera().finally(() => {
      this.cameraOpening = undefined;
    });
    return this.cameraOpening;
  }

  private async openCamera(): Promise<void> {
    const { controller } = this;
    const { media } = controller;
    if (!controller.isOpen || media.local.stream) return;
    const isCurrent = controller.currentJoin();
    media.local.lockCamera();
    this.isAccessRefused = false;
    controller.changePhase('preparing');
    try {
      await media.local.openCamera(isCurrent);
      if (!isCurrent() || !media.local.stream) return;
      controller.isHosting = true;
      void controller.features.effects.cameraOpened();
    } catch (error) {
      logStep('camera: not opened', error);
      await media.stopLocal();
      if (!isCurrent()) return;
      this.isAccessRefused = error instanceof DOMException && error.name === 'NotAllowedError';
      const reason = this.isAccessRefused
        ? tr('Permita o acesso à câmera e ao microfone para preparar sua live.')
        : tr('Câmera e microfone precisam estar disponíveis.');
      controller.changePhase('failed', reason);
    }
    controller.notify();
  }

  /** Starts a live with the camera that `prepareCamera` has opened. */
  async publish(title: string, category: string): Promise<boolean> {
    const { controller } = this;
    const { media } = controller;
    if (controller.features.effects.isChanging || !media.local.stream) return false;
    return this.start({
      name: 'live',
      failure: 'Não foi possível iniciar a transmissão. Tente novamente.',
      openMedia: () => media.warmUp(),
      create: () => controller.api.request('POST', '/lives', { body: { title: title.trim(), category } }),
    });
  }

  publishAudio(title: string): Promise<boolean> {
    const { controller } = this;
    const { media } = controller;
    return this.start({
      name: 'audio room',
      failure: 'Não foi possível iniciar a sala. Tente novamente.',
      openMedia: () => {
        controller.isHosting = true;
        media.local.cameraEnabled = false;
        return controller.features.seats.audio.prepareHost();
      },
      create: () => {
        const body = { title: title.trim(), idempotencyKey: randomUuid() };
        return controller.api.request('POST', '/lives/audio', { body });
      },
    });
  }

  /** Must be called directly from a tap, because browsers open the choice of a screen only then. */
  publishScreen(live: ScreenLive): Promise<boolean> {
    return this.start({
      name: 'screen live',
      failure: 'Não foi possível compartilhar sua tela. Tente novamente.',
      openMedia: () => this.shareScreen(),
      create: () => this.createScreenLive(live),
    });
  }

  /**
   * Starts a live of any kind. Resolves with true when it is running and its page can take over the controller. When a
   * step fails, or the user leaves or stops sharing the screen meanwhile, undoes the start and resolves with false.
   */
  private async start(kind: LiveKind): Promise<boolean> {
    const { controller } = this;
    const { media } = controller;
    if (this.starting || controller.room || !controller.isOpen) return false;
    this.starting = true;
    this.liveElsewhere = undefined;
    media.deviceMessage = undefined;
    controller.changePhase('preparing');
    controller.notify();
    const isCurrent = controller.currentJoin();
    /** Asked after each step. False once the user has left. */
    const goesOn = () => {
      if (media.local.screen?.closed) throw connectionFailure(sharingEnded);
      return isCurrent();
    };
    let isUp = false;
    try {
      await kind.openMedia();
      // Without the live's page, its host couldn't mute or end it.
      if (!(await withTimeout(this.loadPage(), pageTimeout))) throw connectionFailure(pageNotLoaded);
      if (goesOn()) controller.room = await this.create(kind);
      if (goesOn()) await controller.joinAndConnect();
      isUp = goesOn() && controller.phase !== 'failed';
    } catch (error) {
      logStep(`${kind.name}: not started`, error);
      if (isCurrent()) controller.changePhase('failed', controller.failureMessage(error, tr(kind.failure)));
    }
    if (!isUp) await this.undo(kind);
    this.starting = false;
    controller.notify();
    return isUp;
  }

  private async create(kind: LiveKind): Promise<LiveRoom> {
    const { api, userId } = this.controller;
    try {
      const { live } = await kind.create();
      return new LiveRoom(jsonMap(live));
    } catch (error) {
      const isOnAir = error instanceof ApiFailure && error.status === 409;
      if (isOnAir) this.liveElsewhere = await findRunningLive(api, userId);
      throw error;
    }
  }

  /** Ends the live if it was created. The camera stays open for the next attempt, a shared screen doesn't. */
  private async undo({ failure }: LiveKind): Promise<void> {
    const { controller } = this;
    const { media } = controller;
    // The back-end may have ended an audio room already, without a reason.
    if (controller.isOpen && controller.room?.audioOnly)
      controller.changePhase(controller.phase, controller.statusMessage ?? tr(failure));
    if (media.local.screen) {
      await media.stopLocal();
      await controller.leavePeer();
    }
    const { room } = controller;
    controller.room = undefined;
    if (room) endRoom(controller, room.id).catch(logFailure('live: not ended after a failed start'));
    await controller.dropPeer();
  }

  private async shareScreen(): Promise<void> {
    const { controller } = this;
    const { media } = controller;
    const capture = new MobileScreenCapture();
    controller.isHosting = true;
    media.local.frontCamera = false;
    media.local.screen = capture;
    capture.onStopped = () => void this.sharingStopped();
    await capture.prepare(media.microphoneEnabled);
    if (capture.closed) return;
    media.local.showScreen(capture);
    media.warmUp();
  }

  private async createScreenLive({ title, gameName, coverImage }: ScreenLive): Promise<JsonMap> {
    const body = { title: title.trim(), gameName: gameName.trim(), coverImage };
    const request = { body: { ...body, idempotencyKey: this.screenLiveKey.for(body) } };
    try {
      const response = await this.controller.api.request('POST', '/lives/mobile-screen', request);
      this.screenLiveKey.settle();
      return response;
    } catch (error) {
      if (isFinalRefusal(error)) this.screenLiveKey.settle();
      throw error;
    }
  }

  private async sharingStopped(): Promise<void> {
    const { controller } = this;
    // A running start notices the stopped capture itself and undoes what it did.
    if (this.starting) return;
    try {
      await controller.ending.request();
    } catch (error) {
      logStep('live: not ended after screen sharing stopped', error);
      await controller.leavePeer();
      if (!controller.isOpen) return;
      controller.changePhase('ended');
      controller.notify();
    }
  }

  /** Ends the running live because of which the last start was refused, even if another device sends it. */
  async endElsewhere(): Promise<void> {
    const { controller, liveElsewhere } = this;
    if (liveElsewhere === undefined || this.isEndingElsewhere) return;
    this.isEndingElsewhere = true;
    controller.notify();
    let failure: string | undefined;
    try {
      await endRoom(controller, liveElsewhere);
      this.liveElsewhere = undefined;
    } catch (error) {
      failure = controller.failureMessage(error, tr('Não foi possível concluir. Tente novamente.'));
    }
    controller.changePhase(controller.phase, failure);
    this.isEndingElsewhere = false;
    controller.notify();
  }
}
