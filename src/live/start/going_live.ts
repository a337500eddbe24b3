import { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import { jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { MobileScreenCapture } from '../../media/capture/screen_capture.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { LiveController, StillCurrent } from '../room/live_controller.ts';
import { LiveRoom } from '../room/live_room.ts';
import { endRoom } from '../room/room_ending.ts';
import type { RoomMedia } from '../room/room_media.ts';
import { findRunningLive } from './already_live.ts';
import type { LiveCoverImage } from './cover_size.ts';

const sharingEnded = 'Compartilhamento de tela encerrado.';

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

  private cameraOpening: Promise<void> | undefined;
  /**
   * The idempotency key of the last start of a screen live. Retries after a lost response reuse it, so that only one
   * live is created.
   */
  private screenStart: { fingerprint: string; key: string } | undefined;

  constructor(
    private readonly core: LiveController,
    private readonly media: RoomMedia,
  ) {}

  /** Rejects only while an audio room uses the microphone. Other errors change the phase. */
  prepareCamera(): Promise<void> {
    this.cameraOpening ??= this.openCamera().finally(() => {
      this.cameraOpening = undefined;
    });
    return this.cameraOpening;
  }

  private async openCamera(): Promise<void> {
    const { core, media } = this;
    if (!core.isOpen || media.local.stream) return;
    const isCurrent = core.currentJoin();
    media.local.lockCamera();
    this.isAccessRefused = false;
    core.changePhase('preparing');
    try {
      await media.local.openCamera(isCurrent);
      if (!isCurrent() || !media.local.stream) return;
      core.isHosting = true;
      void core.features.effects.cameraOpened();
    } catch (error) {
      logStep('camera: not opened', error);
      await media.stopLocal();
      if (!isCurrent()) return;
      this.isAccessRefused = error instanceof DOMException && error.name === 'NotAllowedError';
      const reason = this.isAccessRefused
        ? tr('Permita o acesso à câmera e ao microfone para preparar sua live.')
        : tr('Câmera e microfone precisam estar disponíveis.');
      core.changePhase('failed', reason);
    }
    core.notify();
  }

  /**
   * Like `publishAudio` and `publishScreen`, resolves with true when the live is running and its page can take over the
   * controller.
   */
  async publish(title: string, category: string): Promise<boolean> {
    const { core, media } = this;
    if (this.starting || core.features.effects.isChanging || !core.isOpen || !media.local.stream) return false;
    const isCurrent = this.begin();
    // Prepares the media connection while the back-end creates the live.
    media.warmUp();
    try {
      const room = await this.create('/lives', { title: title.trim(), category }, isCurrent);
      if (!room) return false;
      await core.joinAndConnect();
      // The page was closed during the start, so the live that was created must end.
      if (!isCurrent()) this.endInBackground(room);
      else if (core.phase === 'failed') await this.undoCameraStart();
      return isCurrent() && core.phase !== 'failed';
    } catch (error) {
      logStep('live: not started', error);
      if (isCurrent()) await this.undoCameraStart(error);
      else this.abandonRoom();
      return false;
    } finally {
      this.finish();
    }
  }

  private async undoCameraStart(error?: unknown): Promise<void> {
    const { core } = this;
    const fallback = tr('Não foi possível iniciar a transmissão. Tente novamente.');
    const text = error === undefined ? (core.statusMessage ?? fallback) : core.failureMessage(error, fallback);
    core.changePhase('failed', text);
    this.abandonRoom();
    await core.dropPeer();
  }

  async publishAudio(title: string): Promise<boolean> {
    const { core } = this;
    if (this.starting || !core.isOpen) return false;
    const isCurrent = this.begin();
    core.isHosting = true;
    this.media.local.cameraEnabled = false;
    let up = false;
    try {
      await core.features.seats.audio.prepareHost();
      if (!isCurrent()) return false;
      const body = { title: title.trim(), idempotencyKey: randomUuid() };
      if (!(await this.create('/lives/audio', body, isCurrent))) return false;
      await core.joinAndConnect();
      const { phase } = core;
      up = isCurrent() && phase !== 'failed' && phase !== 'ended';
      return up;
    } catch (error) {
      logStep('audio room: not started', error);
      if (isCurrent()) {
        core.changePhase('failed', core.failureMessage(error, tr('Não foi possível iniciar a sala. Tente novamente.')));
      }
      return false;
    } finally {
      if (!up) {
        const reason = core.statusMessage ?? tr('Não foi possível iniciar a sala. Tente novamente.');
        if (core.isOpen) core.changePhase(core.phase, reason);
        this.abandonRoom();
        await core.dropPeer();
      }
      this.finish();
    }
  }

  /** Must be called directly from a tap, because browsers open the choice of a screen only then. */
  async publishScreen(live: { title: string; gameName: string; coverImage?: LiveCoverImage }): Promise<boolean> {
    const { core, media } = this;
    if (this.starting || !core.isOpen || core.room) return false;
    const capture = new MobileScreenCapture();
    const sharing = capture.prepare(media.microphoneEnabled);
    const isCurrent = this.begin();
    core.isHosting = true;
    media.local.frontCamera = false;
    media.local.screen = capture;
    capture.onStopped = () => void this.sharingStopped(capture);
    let up = false;
    try {
      await sharing;
      if (isCurrent() && !capture.stream) core.changePhase('failed', tr(sharingEnded));
      if (!isCurrent() || !capture.stream) return false;
      media.local.showScreen(capture);
      media.warmUp();
      const body = this.screenBody(live);
      const room = await this.create('/lives/mobile-screen', body, isCurrent);
      this.screenStart = undefined;
      if (!room) return false;
      if (capture.stream) await core.joinAndConnect();
      up = isCurrent() && capture.stream !== undefined && core.phase !== 'failed';
      if (isCurrent() && !up) core.changePhase('failed', core.statusMessage ?? tr(sharingEnded));
      return up;
    } catch (error) {
      logStep('screen live: not started', error);
      if (isFinalRefusal(error)) this.screenStart = undefined;
      if (isCurrent()) {
        const fallback = tr('Não foi possível compartilhar sua tela. Tente novamente.');
        core.changePhase('failed', core.failureMessage(error, fallback));
      }
      return false;
    } finally {
      if (!up) await this.undoScreenStart(capture, isCurrent);
      this.finish();
    }
  }

  private screenBody(live: { title: string; gameName: string; coverImage?: LiveCoverImage }): JsonMap {
    const body = { title: live.title.trim(), gameName: live.gameName.trim(), coverImage: live.coverImage };
    const fingerprint = JSON.stringify(body);
    if (this.screenStart?.fingerprint !== fingerprint) this.screenStart = { fingerprint, key: randomUuid() };
    return { ...body, idempotencyKey: this.screenStart.key };
  }

  private async undoScreenStart(capture: MobileScreenCapture, isCurrent: StillCurrent): Promise<void> {
    const { core, media } = this;
    if (media.local.screen === capture) await media.stopLocal();
    else await capture.close();
    if (isCurrent()) await core.leavePeer();
    this.abandonRoom();
  }

  private async sharingStopped(capture: MobileScreenCapture): Promise<void> {
    const { core, media } = this;
    if (capture !== media.local.screen || !core.isOpen) return;
    // A running start notices the stopped capture itself and undoes what it did.
    if (this.starting) return;
    if (!core.room || core.room.ended) {
      await media.stopLocal();
      core.changePhase('failed', tr(sharingEnded));
      core.notify();
      return;
    }
    try {
      await this.core.ending.request();
    } catch (error) {
      logStep('live: not ended after screen sharing stopped', error);
      await core.leavePeer();
      await media.stopLocal();
      if (!core.isOpen) return;
      core.changePhase('ended');
      core.notify();
    }
  }

  /** Creates the live. If the controller was closed or reused meanwhile, ends the live again and returns undefined. */
  private async create(path: string, body: JsonMap, isCurrent: StillCurrent): Promise<LiveRoom | undefined> {
    const { core } = this;
    const response = await core.api.request('POST', path, { body }).catch(async (error: unknown) => {
      const isOnAir = error instanceof ApiFailure && error.status === 409;
      if (isOnAir) this.liveElsewhere = await findRunningLive(core.api, core.userId);
      throw error;
    });
    const room = new LiveRoom(jsonMap(response.live));
    if (!isCurrent()) {
      this.endInBackground(room);
      return undefined;
    }
    core.room = room;
    return room;
  }

  /** Ends the running live because of which the last start was refused, even if another device sends it. */
  async endElsewhere(): Promise<void> {
    const { core, liveElsewhere } = this;
    if (liveElsewhere === undefined || this.isEndingElsewhere) return;
    this.isEndingElsewhere = true;
    core.notify();
    let failure: string | undefined;
    try {
      await endRoom(core, liveElsewhere);
      this.liveElsewhere = undefined;
    } catch (error) {
      failure = core.failureMessage(error, tr('Não foi possível concluir. Tente novamente.'));
    }
    core.changePhase(core.phase, failure);
    this.isEndingElsewhere = false;
    core.notify();
  }

  private abandonRoom(): void {
    const { room } = this.core;
    if (!room) return;
    this.core.room = undefined;
    this.endInBackground(room);
  }

  private endInBackground(room: LiveRoom): void {
    endRoom(this.core, room.id).catch(logFailure('live: not ended after a failed start'));
  }

  private begin(): StillCurrent {
    const { core } = this;
    this.starting = true;
    this.liveElsewhere = undefined;
    this.media.deviceMessage = undefined;
    core.changePhase('preparing');
    core.notify();
    return core.currentJoin();
  }

  private finish(): void {
    this.starting = false;
    this.core.notify();
  }
}
