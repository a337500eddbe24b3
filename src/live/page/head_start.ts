import type { JsonMap } from '../../data/json.ts';
import type { RelayLink } from '../../media/relay/relay_link.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { LiveController } from '../room/live_controller.ts';
import { RoomMedia } from '../room/room_media.ts';
import { showEarlyPicture } from './early_picture.ts';
import { landscapeScreen, wideScreen } from './layout/room_shape.ts';

/** The page of the live takes it over long before, if there is to be one. */
const patience = 30_000;
/** However long the page takes to show the picture itself, it isn't hidden behind the early one for ever. */
const longestPicture = 5_000;

/** The person's way through the browser's history, and the app's (see page_history.ts). */
const addressChanges = ['popstate', 'addresschange'];

/** What needs no more than the address of a live. */
interface BegunLive {
  /** A connection that is being prepared. */
  readonly link: RelayLink;
  /** What the back-end says about the live. */
  readonly answer: Promise<JsonMap>;
}

/**
 * Whoever follows a link to a live waits for its picture, and that needs nothing of the interface: the live is joined
 * while the interface is still being loaded. On phones its picture stands alone until the page of the live shows it.
 */
export class LiveHeadStart {
  private static running: LiveHeadStart | undefined;

  private controller: LiveController | undefined;
  private removePicture: (() => void) | undefined;
  private pictureTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly address = location.pathname;
  private readonly timer: ReturnType<typeof setTimeout>;
  private readonly stopFollowing: () => void;

  /** `onSettled`: the picture is there, or nothing speaks for waiting for it any more. */
  constructor(
    private readonly session: SessionController,
    private readonly liveId: string,
    private readonly begun: BegunLive,
    private readonly onSettled: () => void,
  ) {
    LiveHeadStart.running = this;
    this.timer = setTimeout(() => this.giveUp(), patience);
    const stopFollowingSession = session.addListener(() => this.followSession());
    for (const change of addressChanges) addEventListener(change, this.followAddress);
    this.stopFollowing = () => {
      stopFollowingSession();
      for (const change of addressChanges) removeEventListener(change, this.followAddress);
    };
    // Also when the page has taken the live over, but is left before it has shown anything.
    begun.link.closed.addEventListener('abort', () => this.removePicture?.());
    this.followSession();
  }

  /** Hands the controller over to the page of the live, if it is the live that was begun. */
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

  /** Whoever goes back before there is a page of the live leaves it all the same. */
  private readonly followAddress = () => {
    // The history of the app is written in several steps.
    setTimeout(() => {
      if (LiveHeadStart.running === this && location.pathname !== this.address) this.giveUp();
    });
  };

  private followSession(): void {
    this.limitPicture();
    const { api, phase, arriving, needsProfile } = this.session;
    // Whoever is known to be on the way in needn't wait for the door: the live asks for the same right.
    const user = phase === 'checking' ? arriving : this.session.user;
    if (phase === 'checking' && !user?.profileCompleted) return;
    // Somebody has to sign in or to introduce themselves first.
    if (!user || needsProfile) {
      this.giveUp();
    } else if (!this.controller) {
      const controller = new LiveController(api, user.id, {
        createMedia: (core) => new RoomMedia(core, this.begun.link),
      });
      this.controller = controller;
      controller.addListener(() => this.followRoom(controller));
      void controller.watch(this.liveId, { answer: this.begun.answer });
    }
  }

  private followRoom(controller: LiveController): void {
    if (controller.phase === 'failed' || controller.phase === 'ended') {
      this.removePicture?.();
      this.onSettled();
    } else if (LiveHeadStart.running === this && controller.media.hasVideo && !this.removePicture) {
      // On a wide screen the picture has its place among other things.
      if (wideScreen.matches) this.onSettled();
      else this.removePicture = showEarlyPicture(controller.media.videoView(!landscapeScreen.matches), this.onSettled);
      this.limitPicture();
    }
  }

  /** As long as the door is closed, there is nothing below it that anybody could use. */
  private limitPicture(): void {
    if (!this.removePicture || this.session.phase === 'checking') return;
    this.pictureTimer ??= setTimeout(this.removePicture, longestPicture);
  }

  private stop(): void {
    LiveHeadStart.running = undefined;
    clearTimeout(this.timer);
    this.stopFollowing();
    this.onSettled();
  }

  private giveUp(): void {
    this.stop();
    this.removePicture?.();
    if (this.controller) this.controller.dispose();
    else this.begun.link.close();
  }
}
