import type { ReactNode } from 'react';
import type { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import type { LivePerson } from '../../people/live_person.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { Notifier } from '../../toolkit/notifier.ts';
import type { ChatDraft } from '../chat/chat_draft.ts';
import type { FestivalsAndChests } from '../gifts/festivals_and_chests.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { RoomAnchors } from './room_anchors.ts';

/**
 * What the components of a live's page use. It lives as long as the page, and notifies only when one of its own fields
 * changes. Components select what they show with `useSelect`, so that the page doesn't render whenever the live
 * notifies.
 */
export interface RoomPage extends Notifier {
  /** Never replaced. */
  readonly controller: LiveController;
  readonly actions: RoomActions;
  /** The elements by which the hearts and the like button are placed. */
  readonly anchors: RoomAnchors;
  /** The text typed for the chat. Stored here so that it survives a change between phone and wide layout. */
  readonly draft: ChatDraft;
  readonly giftEvents: FestivalsAndChests;

  /** The entry of the list from which the user came. Its data is shown until the live has loaded. */
  readonly expected?: LiveCatalogEntry;

  /**
   * A tap on the picture toggles the controls. Hidden controls stay mounted, and portrait frames aren't animated then.
   */
  readonly showControls: boolean;
  /** Whether the host has moved the controls of a duo above the pictures. */
  readonly isDockOnTop: boolean;
  /** Whether the host of an audio room has opened the chat field. */
  readonly isCommenting: boolean;
  /** True while leaving or ending. The buttons for it are disabled then. */
  readonly leaving: boolean;
  /** Whether a response to a tap is taking long enough to show progress. */
  readonly waiting: boolean;

  moveDock(up: boolean): void;
  toggleCommenting(): void;
  /** Opens a sheet that closes with the room. Does nothing once the room is over. Resolves when the sheet is closed. */
  openSheet(render: (route: StackRoute) => ReactNode, options?: RoomSheetOptions): Promise<void>;
  /** The same for a dialog. Resolves with its result. */
  openDialog<T>(render: (route: StackRoute) => ReactNode, options?: RoomDialogOptions): Promise<T | undefined>;
  /** Shows in a snack bar why an action failed, even after the user has left the live. */
  notice(error: unknown): void;
  /** Leaves the live. If that ends the live, the host is asked first. */
  leave(): void;
  /** Opens another live instead of this one. If that ends the user's own live, the user is asked first. */
  visit(liveId: string, known?: LiveCatalogEntry): Promise<void>;
  /** Opens another page of the app over the live, which goes on. */
  openPage(address: string): void;
  /** Shows progress while `work` runs, unless it is quick. */
  showWait(work: Promise<unknown>): Promise<void>;
  /**
   * Returns a function to call after an await: whether the user is still in this live and signed in, and has opened
   * nothing else.
   */
  watchPlace(): () => boolean;
  /** Removes the focus from the chat field, which closes the keyboard. Returns whether the field had the focus. */
  dismissChatFocus(): boolean;
}

export interface RoomDialogOptions {
  /** The accessible name. The default is the first heading. */
  label?: string;
  /** The content has its own background. */
  bare?: boolean;
}

export interface RoomSheetOptions {
  /** The content has its own padding. */
  compact?: boolean;
  /** The content scrolls inside a sheet of 82 % of the screen's height. */
  scrollsInternally?: boolean;
  /** Can be opened after the live has ended, too. */
  alsoAfterEnd?: boolean;
  /** Stays open when the live ends, for payments. */
  outlastsLive?: boolean;
  /** The sheet shows battle invitations itself, so no snack bar is needed. */
  showsInvitations?: boolean;
  /** The content begins with a picture, and the sheet's handle lies over it. */
  pictureFirst?: boolean;
  /** The accessible name. The default is the first heading. */
  label?: string;
}

/** What the buttons of a live do. */
export interface RoomActions {
  openMore: () => void;
  /** Shows the balance of a viewer, or the earnings of the host. */
  openWallet: () => void;
  /** `person` lets moderators act on that user. */
  openProfile: (userId: string, person?: LivePerson) => void;
  openViewers: () => void;
  openSupporters: () => void;
  openRankings: () => void;
  /** `giftId` selects a gift. */
  openGifts: (giftId?: string) => void;
  /** Buys diamonds. Resolves when the sheet is closed. Undefined where nothing is sold. */
  openRecharge?: (options?: { overGifts?: boolean; onCredited?: () => void }) => Promise<void>;
  openEffects: () => void;
  openBattle: () => void;
  /** Reports and moderation of the live, a chat line or a person. */
  openSafety: (about?: { message?: LiveMessage; person?: LivePerson }) => void;
  /**
   * Returns a function that reopens a report which the end of the live has interrupted, or undefined if there is none.
   * It resolves when the sheet is closed.
   */
  unsentReport: () => (() => Promise<void>) | undefined;
  share: () => void;
  explore: () => void;
}
