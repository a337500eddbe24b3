import type { JsonMap } from '../../data/json.ts';
import type { RelayLink } from '../../media/relay/relay_link.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { LiveController } from '../room/live_controller.ts';
import { RoomMedia } from '../room/room_media.ts';
import { showEarlyPicture } from './early_picture.ts';
import { landscapeScreen, wideScreen } from './layout/room_shape.ts';

/** Gives up when no page has taken over the live by then. Usually that happens much sooner. */
const takeoverTimeout = 30_000;
/** Removes the early picture after this time, even if the page shows no picture itself. */
const maxPictureTime = 5_000;

/** Events of the browser's history and of the app's own navigation (see page_history.ts). */
const addressChanges = ['popstate', 'addresschange'];

/** What can start with only the address of a live. */
interface BegunLive {
  /** A connection that is being prepared. */
  readonly link: RelayLink;
  /** The response to the request for the live's details. */
  readonly response: Promise<JsonMap>;
}

/**
 * Opens a live from a link while the interface is still loading, so that its picture comes sooner. On phones the
 * picture fills the screen until the page of the live shows it.
 */
export class LiveHeadStart {
  private static running: LiveHeadStart | undefined;

  private controller: LiveController | undefined;
  private removePicture: (() => void) | undefined;
  private pictureTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly address = location.pathname;
  private readonly timer: ReturnType<typeof setTimeout>;
  private readonly unsubscribe: () => void;

  /** `onSettled` runs when the picture is visible, or when there is no reason left to wait for it. */
  constructor(
    private readonly session: SessionController,
    private readonly liveId: string,
    private readonly begun: BegunLive,
    private readonly onSettled: () => void,
  ) {
    LiveHeadStart.running = this;
    this.timer = setTimeout(() => this.giveUp(), takeoverTimeout);
    const stopFollowingSession = session.subscribe(() => this.followSession());
    for (const change of addressChanges) addEventListener(change, this.followAddress);
    this.unsubscribe = () => {
      stopFollowingSession();
      for (const change of addressChanges) removeEventListener(change, this.followAddress);
    };
    // Covers a page that has taken over the live, but is closed before it shows a picture.
    begun.link.closed.addEventListener('abort', () => this.removePicture?.());
    this.followSession();
  }

  /** Hands over the controller to the page of the live. Undefined if another live or another user was expected. */
  static take(liveId: string, userId: string): LiveController | undefined {
    const running = LiveHeadStart.running;
    const controller = running?.controller;
    if (running?.liveId === liveId && controller?.userId === userId && controller.isOpen) {
      running.stop();
      return controller;
    }
    running?.giveUp();
    return undefined;
  }

  /** Leaves the live when the user navigates away before its page is there. */
  private readonly followAddress = () => {
    // Waits until the app has finished its changes to the history.
    setTimeout(() => {
      if (LiveHeadStart.running === this && location.pathname !== this.address) this.giveUp();
    });
  };

  private followSession(): void {
    this.limitPicture();
    const { api, phase, restoringUser, needsProfile } = this.session;
    // Doesn't wait until the session is confirmed: joining the live checks the same authorisation.
    const user = phase === 'checking' ? restoringUser : this.session.user;
    if (phase === 'checking' && !user?.profileCompleted) return;
    // The user has to sign in or to complete their profile first.
    if (!user || needsProfile) {
      this.giveUp();
    } else if (!this.controller) {
      const controller = new LiveController(api, user.id, {
        createMedia: (controller) => new RoomMedia(controller, this.begun.link),
      });
      this.controller = controller;
      controller.subscribe(() => this.followRoom(controller));
      void controller.watch(this.liveId, { response: this.begun.response });
    }
  }

  private followRoom(controller: LiveController): void {
    if (controller.phase === 'failed' || controller.phase === 'ended') {
      this.removePicture?.();
      this.onSettled();
    } else if (LiveHeadStart.running === this && controller.media.hasVideo && !this.removePicture) {
      // On a wide screen the picture doesn't fill the page.
      if (wideScreen.matches) this.onSettled();
      else this.removePicture = showEarlyPicture(controller.media.videoView(!landscapeScreen.matches), this.onSettled);
      this.limitPicture();
    }
  }

  /** While the session is being checked, the page below can't be used, so the picture may cover it. */
  private limitPicture(): void {
    if (!this.removePicture || this.session.phase === 'checking') return;
    this.pictureTimer ??= setTimeout(this.removePicture, maxPictureTime);
  }

  private stop(): void {
    LiveHeadStart.running = undefined;
    clearTimeout(this.timer);
    this.unsubscribe();
    this.onSettled();
  }

  private giveUp(): void {
    this.stop();
    this.removePicture?.();
    if (this.controller) this.controller.dispose();
    else this.begun.link.close();
  }
}
