/**
 * Where the parts of the room page meet.
 *
 * `LiveRoomScreen` makes one `RoomPage` for as long as a person is in a live and lays the parts out around the picture:
 *
 *   room/solo_header.tsx          SoloHeader            SoloHeaderProps          top of the phone layout
 *   room/more_panel.tsx           openMorePanel(room)                            sheet, opened with `room.openSheet`
 *   room/wallet_sheet.tsx         openWallet(room)                               the same
 *   room/ended_summary.tsx        EndedSummary          EndedSummaryProps        in place of everything, once ended
 *   chat/live_chat_history.tsx    LiveChatHistory       LiveChatHistoryProps     the lines, with their rows
 *   chat/live_chat_composer.tsx   LiveChatComposer      LiveChatComposerProps
 *   chat/live_avatar.tsx          LiveAvatar            LiveAvatarProps
 *   likes/like_stage_overlay.tsx  LiveLikeStageOverlay  LikeStageOverlayProps    over the whole page
 *   likes/like_action.tsx         LiveLikeAction        LikeActionProps
 *   likes/like_host_notice.tsx    LiveLikeHostNotice    LikeHostNoticeProps      a row of the chat
 *
 * The page doesn't draw its parts again when the controller notifies: every part reads what it shows with `useSelect`.
 * Small pieces that several parts need (round glass button, label with value) are in room_pieces.tsx.
 */

import type { ReactNode } from 'react';
import type { OrvikApi } from '../../data/api.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { Notifier } from '../../toolkit/notifier.ts';
import type { ChatDraft } from '../chat/chat_draft.ts';
import type { LiveLikeSystemMessage } from '../likes/like_system_message.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LiveMessage, LivePerson } from '../room/live_models.ts';
import type { RoomAnchors } from './room_anchors.ts';

/** What lives exactly as long as the page is in this room. It notifies when one of its own fields changes. */
export interface RoomPage extends Notifier {
  /** The same one for the whole life of this object. */
  readonly controller: LiveController;
  readonly actions: RoomActions;
  readonly anchors: RoomAnchors;
  /** What is typed for the chat. It outlives a change between phone and wide layout. */
  readonly draft: ChatDraft;

  /** A tap on the picture shows and hides the controls. Hidden ones stay mounted; avatar frames stand still then. */
  readonly showControls: boolean;
  /** Leaving or ending is under way: the buttons for it are off. */
  readonly leaving: boolean;

  /** Opens a sheet that closes with the room; nothing opens once the room is over. Done when the sheet is closed. */
  openSheet(render: (route: StackRoute) => ReactNode, options?: RoomSheetOptions): Promise<void>;
  /** The same for a dialog; gives what it was closed with. */
  openDialog<T>(render: (route: StackRoute) => ReactNode, options?: { label?: string }): Promise<T | undefined>;
  /** Tells in a snack bar why an action failed. */
  notice(error: unknown): void;
  /** Leaves the room; the host of a running live is asked first. */
  leave(): void;
  /** Lets the chat field go, and with it the keyboard; tells whether it had the focus. */
  dismissChatFocus(): boolean;
}

export interface RoomSheetOptions {
  /** No space around the content: it brings its own. */
  compact?: boolean;
  /** The content scrolls by itself in a sheet that is 82 % as high as the screen. */
  scrollsInternally?: boolean;
  /** Its name for people who don't see it. Without one, its first heading serves. */
  label?: string;
}

/**
 * Where the room leads. What a later feature brings is absent until then, and a control without an action isn't shown
 * (a picture or a count that would be a button stands there as plain picture or count).
 */
export interface RoomActions {
  openMore?: () => void;
  /** Balance of a viewer, earnings of the host. */
  openWallet?: () => void;
  openProfile?: (userId: string) => void;
  openViewers?: () => void;
  openSupporters?: () => void;
  openRankings?: () => void;
  /** Optionally with a gift chosen already. */
  openGifts?: (giftId?: string) => void;
  openEffects?: () => void;
  openBattle?: () => void;
  /** Reports and moderation: of the live, a line or a person. */
  openSafety?: (about?: { message?: LiveMessage; person?: LivePerson }) => void;
  share?: () => void;
  explore?: () => void;
}

/** Fills the page, which is dark here. Its close button is `room.leave`. */
export interface EndedSummaryProps {
  room: RoomPage;
}

/**
 * All lines of the room, newest at the bottom, in the box that it is given: pills over the picture (`compact`) or full
 * rows in the panel of the wide layout. Without lines, `compact` is empty and the panel invites to begin.
 */
export interface LiveChatHistoryProps {
  room: RoomPage;
  compact?: boolean;
  /** Hears the height of the newest row, in pixels, whenever it changes. */
  onNewestHeight?: (height: number) => void;
}

/**
 * The chat field with what stands beside it. The page places it at the lower edge, above keyboard and gesture bar, and
 * marks the 'composer' anchor around it. Its text is `room.draft`; its field carries `data-live-chat`, by which
 * `dismissChatFocus` knows it.
 */
export interface LiveChatComposerProps {
  room: RoomPage;
  /** 'overlay' over the picture, with the tiles for gifts, sharing and more; 'side' in the panel of the wide layout. */
  form: 'overlay' | 'side';
}

export interface LiveAvatarProps {
  api: OrvikApi;
  person: LivePerson;
  /** Side in pixels. */
  size: number;
  onPress?: () => void;
  /** Whether the frame may move. */
  animate?: boolean;
}

/**
 * Lies over the whole page without taking touches, and places the rising hearts and the like button within the free part
 * of the picture. `room.anchors` knows where everything is and tells when that changes.
 */
export interface LikeStageOverlayProps {
  room: RoomPage;
  /** The like button; absent where the room offers none. */
  action?: ReactNode;
}

export interface LikeActionProps {
  /** SVIP level of the user, 0 to 10. */
  level: number;
  /** Absent while liking isn't possible: the button is dimmed then. */
  onPress?: () => void;
}

export interface LikeHostNoticeProps {
  message: LiveLikeSystemMessage;
  compact?: boolean;
}
