import type { OrvikApi } from '../../data/api.ts';
import { type JsonMap, jsonMap } from '../../data/json.ts';
import { isGone } from '../../data/refusal.ts';
import { retryUntilResponse } from '../../data/retry.ts';
import { withTimeout } from '../../device/timeout.ts';
import { tr } from '../../i18n/locale.ts';
import { onSignIn } from '../../session/on_sign_in.ts';
import { findOwnLive } from '../../session/own_live.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { pause } from '../../toolkit/pause.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { LiveController, StillCurrent } from './live_controller.ts';
import type { LivePhase } from './live_phase.ts';
import { LiveRoom } from './live_room.ts';
import { unendedRoom } from './unended_room.ts';

const pollInterval = 5_000;
/** Signing out waits no longer than this for the live to end. */
const signOutTimeout = 4_000;

type Host = Pick<LiveController, 'api' | 'userId'>;

/** Ends a live, at the host's request or because the back-end reports that it is over. */
export class RoomEnding {
  /** The host has ended the live, but the back-end hasn't confirmed it yet. Retries continue after the page is left. */
  pending = false;

  constructor(private readonly controller: LiveController) {}

  /**
   * Ends the user's own live and stops the broadcast at once. Resolves when the back-end has confirmed it, or after the
   * first failed attempt; retries then continue in the background.
   */
  request(): Promise<void> {
    const { controller } = this;
    const { room } = controller;
    if (!room || !controller.isHosting || !controller.isRunning || this.pending) return Promise.resolve();
    this.pending = true;
    controller.invalidateJoins();
    void this.stop('interrupted', tr('Encerrando a transmissão…'));
    return new Promise((resolve, reject) => {
      const tellDelay = () => {
        controller.changePhase('interrupted', tr('Sem conexão: a live ainda não foi encerrada. Continuamos tentando.'));
        controller.notify();
        resolve();
      };
      endRoom(controller, room.id, tellDelay)
        .then((response) => this.handleResponse(response))
        .then(resolve, (error) => {
          this.pending = false;
          controller.changePhase(
            'failed',
            controller.failureMessage(error, tr('Não foi possível concluir. Tente novamente.')),
          );
          controller.notify();
          reject(error);
        });
    });
  }

  private async handleResponse(response: JsonMap): Promise<void> {
    if (!this.controller.isOpen) return;
    try {
      this.controller.facts.apply(response);
    } catch (error) {
      // The live is over even if its final figures can't be read.
      logStep('live: unreadable summary', error);
    }
    // Missing if the back-end has forgotten the live. Its last state has the figures then.
    if (response.summary !== undefined) this.controller.facts.summary = jsonMap(response.summary);
    await this.finish();
  }

  /** Polls the user's own live until it ends, if another session broadcasts it or a reload has interrupted it. */
  async awaitElsewhere(roomId: string, isCurrent: StillCurrent): Promise<void> {
    const { controller } = this;
    for (let isOver = false; !isOver; ) {
      await pause(pollInterval);
      if (!isCurrent()) return;
      try {
        const { live } = await controller.api.request('GET', `/lives/${encodeURIComponent(roomId)}`);
        if (!isCurrent()) return;
        controller.room = new LiveRoom(jsonMap(live));
        isOver = controller.room.ended;
      } catch (error) {
        isOver = isGone(error);
      }
    }
    if (!isCurrent()) return;
    controller.invalidateJoins();
    await this.finish();
  }

  /** Called when the back-end reports that the live is over. */
  async accept(): Promise<void> {
    const { controller } = this;
    if (controller.phase === 'ended') return;
    controller.invalidateJoins();
    // Keep the error if an audio room failed to start, so that its host can read the reason.
    const isFailedStart = controller.phase === 'failed' && controller.isHosting && controller.room?.audioOnly === true;
    await this.finish(isFailedStart ? controller.statusMessage : undefined);
  }

  private async finish(message?: string): Promise<void> {
    this.pending = false;
    await this.stop('ended', message);
    this.controller.notify();
  }

  /** Stops everything that the live has running here. */
  private async stop(phase: LivePhase, message?: string): Promise<void> {
    const { controller } = this;
    // If the back-end has forgotten the live, it can't say later how long it was.
    if (controller.room && controller.room.endedAt === undefined) {
      controller.room = controller.room.merged({ endedAt: new Date(controller.serverNow).toISOString() });
    }
    controller.changePhase(phase, message);
    controller.sync.stop();
    controller.notify();
    await Promise.allSettled([controller.media.stopLocal(), controller.dropPeer()]);
  }
}

/**
 * Ends a live, retrying until the back-end responds. Rejects when the back-end refuses for good or when the user signs
 * out. After a sign-out, `endUnendedRooms` tries again at the next sign-in. `onDelay` is called after each failed
 * attempt.
 */
export async function endRoom({ api, userId }: Host, roomId: string, onDelay?: () => void): Promise<JsonMap> {
  const isSameSession = api.watchSession();
  unendedRoom.write(userId, roomId);
  let isSettled = true;
  try {
    return await requestEnd(api, roomId, onDelay);
  } catch (error) {
    isSettled = isSameSession();
    throw error;
  } finally {
    if (isSettled && unendedRoom.read(userId) === roomId) unendedRoom.write(userId, undefined);
  }
}

async function requestEnd(api: OrvikApi, roomId: string, onDelay?: () => void): Promise<JsonMap> {
  const path = `/lives/${encodeURIComponent(roomId)}/end`;
  const ask = () => api.request('POST', path, { body: {}, keepalive: true });
  try {
    return await retryUntilResponse(api, ask, (error) => {
      logStep('live: not ended', error);
      onDelay?.();
    });
  } catch (error) {
    // A live that the back-end doesn't know has already ended.
    if (isGone(error)) return {};
    throw error;
  }
}

/** After signing out the user couldn't end the live any more, and its viewers would wait for an absent host. */
export function endLiveBeforeSignOut(session: SessionController): void {
  session.signOutHooks.add(async () => {
    const { api, user } = session;
    const roomId = user && (await findOwnLive(user.id));
    if (roomId) await withTimeout(endRoom({ api, userId: user.id }, roomId), signOutTimeout);
  });
}

/** Retries at every start and sign-in to end a live whose end the back-end never confirmed. */
export function endUnendedRooms(session: SessionController): void {
  onSignIn(session, (api, userId) => {
    const roomId = unendedRoom.read(userId);
    if (roomId) endRoom({ api, userId }, roomId).catch(logFailure('live: still not ended'));
  });
}
