import type { ReactNode } from 'react';
import type { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import type { LivePerson } from '../../people/live_person.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { Notifier } from '../../toolkit/notifier.ts';
import type { ChatDraft } from '../chat/chat_draft.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { RoomAnchors } from './room_anchors.ts';

/**
 * What the parts of a live's page get of it. It lives exactly as long as the page is in this room, and notifies when one
 * of its own fields changes. Each part reads what it shows with `useSelect`: the page isn't drawn again when the live
 * notifies.
 */
export interface RoomPage extends Notifier {
  /** The same one for the whole life of this object. */
  readonly controller: LiveController;
  readonly actions: RoomActions;
  readonly anchors: RoomAnchors;
  /** What is typed for the chat. It outlives a change between phone and wide layout. */
  readonly draft: ChatDraft;

  /** What the card that led here told of the live; shown until the live is there. */
  readonly expected?: LiveCatalogEntry;

  /** A tap on the picture shows and hides the controls. Hidden ones stay mounted; avatar frames stand still then. */
  readonly showControls: boolean;
  /** The controls of a duo were dragged above its pictures. */
  readonly dockOnTop: boolean;
  /** Leaving or ending is under way: the buttons for it are off. */
  readonly leaving: boolean;
  /** Something that was tapped is on its way. */
  readonly waiting: boolean;

  moveDock(up: boolean): void;
  /** Opens a sheet that closes with the room; nothing opens once the room is over. Done when the sheet is closed. */
  openSheet(render: (route: StackRoute) => ReactNode, options?: RoomSheetOptions): Promise<void>;
  /** The same for a dialog; gives what it was closed with. */
  openDialog<T>(render: (route: StackRoute) => ReactNode, options?: RoomDialogOptions): Promise<T | undefined>;
  /** Tells in a snack bar why an action failed, also to whoever has left the live since. */
  notice(error: unknown): void;
  /** Leaves the room; the host of a running live is asked first. */
  leave(): void;
  /** Goes over to another live. A host is asked first: the own one ends. */
  visit(liveId: string, known?: LiveCatalogEntry): Promise<void>;
  /** Opens another page of the app; the live goes on below it. */
  openPage(address: string): void;
  /** Shows that this is awaited, unless it is there at once. */
  showWait(work: Promise<unknown>): Promise<void>;
  /** To be asked after a wait: whether the person is still in this live, signed in, and has opened nothing else. */
  watchPlace(): () => boolean;
  /** Lets the chat field go, and with it the keyboard; tells whether it had the focus. */
  dismissChatFocus(): boolean;
}

export interface RoomDialogOptions {
  /** Its name for people who don't see it. Without one, its first heading serves. */
  label?: string;
  /** The content brings its own surface. */
  bare?: boolean;
}

export interface RoomSheetOptions {
  /** No space around the content: it brings its own. */
  compact?: boolean;
  /** The content scrolls by itself in a sheet that is 82 % as high as the screen. */
  scrollsInternally?: boolean;
  /** It can be opened when the live is over, too. */
  alsoAfterEnd?: boolean;
  /** It stays open when the live ends: somebody pays there. */
  outlastsLive?: boolean;
  /** Hosts hear in it who invites them to a battle. */
  tellsOfBattles?: boolean;
  /** The content begins with a picture, over which the sheet's handle lies. */
  pictureFirst?: boolean;
  /** Its name for people who don't see it. Without one, its first heading serves. */
  label?: string;
}

/** Where the buttons of a live lead. */
export interface RoomActions {
  openMore: () => void;
  /** Balance of a viewer, earnings of the host. */
  openWallet: () => void;
  /** With a `person`, moderators get to what they can do about them. */
  openProfile: (userId: string, person?: LivePerson) => void;
  openViewers: () => void;
  openSupporters: () => void;
  openRankings: () => void;
  /** Optionally with a gift chosen already. */
  openGifts: (giftId?: string) => void;
  /** Buys diamonds. Done when the sheet is closed; the room's balances are fresh then. Absent where nothing is sold. */
  openRecharge?: (options?: { overGifts?: boolean; onCredited?: () => void }) => Promise<void>;
  openEffects: () => void;
  openBattle: () => void;
  /** Reports and moderation: of the live, a line or a person. */
  openSafety: (about?: { message?: LiveMessage; person?: LivePerson }) => void;
  /** Goes on with a report that the end of the live has interrupted, if there is one. Done when its sheet is closed. */
  unsentReport: () => (() => Promise<void>) | undefined;
  share: () => void;
  explore: () => void;
}
