/**
 * Where the parts of a live room meet.
 *
 * `LiveController` (live_controller.ts) is the spine: who the room is, which phase it is in, joining, leaving, ending.
 * Around it stand parts with their own state, file and test. They see the spine only as `LiveRoomCore`, and the spine
 * sees the media only as `RoomMedia` and `RoomPublishing`. Screens read everything from the controller, which hands
 * their fields on.
 *
 * One rule for all: take `currentJoin()` before the first wait, ask it after every wait, and give back what the wait
 * brought (a stream, a peer connection, a peer id) when it says no.
 */

import type { OrvikApi } from '../../data/api.ts';
import type { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import type { LiveMediaSession } from '../media/media_session.ts';
import type { LiveMediaTransport, MediaSwitches } from '../media/media_transport.ts';
import type { LivePhase, LiveRoom } from './live_models.ts';

/** Whether the join that was current when the question was made still is, in a room neither closed nor disposed. */
export type StillCurrent = () => boolean;

/** What a join brought. */
export interface JoinedRoom {
  readonly roomId: string;
  readonly peerId: string;
  /** The whole join answer; the media read "media", "iceServers" and "live.mediaProvider" from it. */
  readonly answer: JsonMap;
  readonly current: StillCurrent;
}

/** The spine, as the parts see it. Fields without `readonly` may be written by the parts, followed by `notify()`. */
export interface LiveRoomCore {
  readonly api: OrvikApi;
  readonly userId: string;
  /** Neither closed nor disposed. */
  readonly isOpen: boolean;

  phase: LivePhase;
  /** Translated text under the phase: why it failed, what is being tried. */
  statusMessage: string | undefined;
  /** Written by a start with the live that it created, and cleared when that start fails. */
  room: LiveRoom | undefined;
  hosting: boolean;
  /** Present from the join answer until the peer is left. */
  readonly peerId: string | undefined;
  /** The server's clock, in milliseconds: the local one plus the last known difference. */
  readonly serverNow: number;
  /** Takes a "serverTime" that has just arrived as the server's present. */
  syncClock(serverTime: number): void;

  currentJoin(): StillCurrent;
  /** Outdates every wait under way and gives the question for what follows. */
  outdateJoins(): StillCurrent;
  notify(): void;
  /** An ApiFailure's own text, the text for a time-out (any error named "TimeoutError"), else the fallback. */
  failureMessage(error: unknown, fallback: string): string;

  /**
   * Joins the live held in `room`, opens its media (`RoomMedia.open`) and starts its synchronisation. The three ways of
   * starting a live end with it. Fails when a step fails; the caller puts the text and the phase.
   */
  joinAndConnect(): Promise<void>;
  /** The last step of `RoomMedia.open`. Done when the first answer is in; never fails. */
  startRoomSync(current: StillCurrent): Promise<void>;
  /** No more polls and heartbeats (the socket goes with the peer). */
  stopRoomSync(): void;

  /** Gives up everything that belongs to the joined peer (likes, socket, `RoomMedia.drop`), keeps the local preview. */
  dropPeer(): Promise<void>;
  /** `stopRoomSync`, `dropPeer`, and tells the back-end without waiting for its answer. */
  leavePeer(): Promise<void>;
  /**
   * Ends the user's own live. An audio or screen live stops its media at once and asks until the back-end has
   * answered, so nobody has to catch a lost connection there; a final refusal fails. (A live that was created and
   * must not go on, without a controller to tell: `endRoom` of room_ending.ts asks in the same way.)
   */
  end(): Promise<void>;

  readonly features: RoomFeatures;
}

/** What the room's video element shows. */
export interface LiveVideoView {
  readonly stream: MediaStream | undefined;
  /** Fill the area and crop, instead of fitting inside. */
  readonly cover: boolean;
  readonly mirror: boolean;
  /** The own picture: nobody wants to hear himself. */
  readonly muted: boolean;
}

/** The room's media: sound, picture and their switches. Made by `createRoomMedia(core)` in room_media.ts. */
export interface RoomMedia {
  readonly soundEnabled: boolean;
  /** Sound was asked for and doesn't play yet. */
  readonly soundStarting: boolean;
  readonly microphoneEnabled: boolean;
  readonly cameraEnabled: boolean;
  readonly frontCamera: boolean;
  readonly hasVideo: boolean;
  readonly localStream: MediaStream | undefined;
  readonly remoteStream: MediaStream | undefined;

  videoView(cover: boolean): LiveVideoView;
  /** Before a start it sets the wish with which the microphone will open. */
  toggleMicrophone(): void;
  toggleCamera(): void;
  toggleSound(): void;
  switchCamera(): Promise<void>;
  /** Nobody in the live may hear (or, with `video`, see) a private call, nor the caller the live. */
  muteForPrivateCall(video?: boolean): Promise<void>;

  /**
   * A viewer is about to join: the moment to prepare what needs no answer of the back-end, beside its requests.
   * `drop` follows when the join fails.
   */
  warmUp(): void;
  /** After a join: sets the media up and ends with `core.startRoomSync(joined.current)`. A failure fails the join. */
  open(joined: JoinedRoom): Promise<void>;
  /** The road of vendors and audio rooms: the session's state becomes the room's phase from here on. */
  runSession(session: LiveMediaSession, switches: MediaSwitches): Promise<void>;
  /** Called when the synchronisation has started: a room still connecting after 20 seconds has failed. */
  watchConnecting(): void;
  /**
   * Gives up the room's media (peer connection or session, remote stream, leases, watchdog) and keeps the local
   * preview. Takes every resource out of its field before the first wait; never fails.
   */
  drop(): Promise<void>;
  /** Gives up camera, microphone and screen capture. Never fails. */
  stopLocal(): Promise<void>;
}

/** The image of a game live as it travels. */
export interface LiveCoverImage {
  readonly mimeType: string;
  readonly dataBase64: string;
}

/** The broadcaster's side. Made by `createRoomPublishing(core, media)` in room_publishing.ts. */
export interface RoomPublishing {
  /** A start is running. */
  readonly starting: boolean;
  /** This controller shares (or tries to share) the screen. */
  readonly screenLive: boolean;
  /** The id of the person's own live that kept the last start from beginning another one, if it could be found. */
  readonly liveElsewhere: string | undefined;

  prepareCamera(): Promise<void>;
  /** Each start: true when the live is up, and the room page can take the controller over. */
  publish(title: string, category: string): Promise<boolean>;
  publishAudio(title: string): Promise<boolean>;
  publishScreen(live: { title: string; gameName: string; coverImage?: LiveCoverImage }): Promise<boolean>;
}

/** What later features add to a room. One that isn't there yet is absent, and its controls aren't shown. */
export interface RoomFeatures {
  seats?: RoomSeats;
  battles?: RoomBattles;
  presence?: RoomPresence;
  effects?: RoomEffects;
}

/** Seats and media of an audio room. */
export interface RoomSeats {
  /** The user's seat, if any. */
  readonly mySeat: number | undefined;
  /** The session sends audio: host or seated guest. */
  readonly publishing: boolean;
  /** Opens the host's microphone, before the room is created. `drop` gives it back. */
  prepareHost(): Promise<void>;
  /** The media half of a join, with the join answer's media map; ends with `core.startRoomSync`. */
  open(joined: JoinedRoom, media: JsonMap): Promise<void>;
  rejoin(): Promise<void>;
  /** Whether a refused refresh means a lost membership that a new join brings back. */
  canRecover(failure: ApiFailure): boolean;
  toggleMicrophone(): void;
  /** The peer is gone: timers stop, the music lets go of its output. */
  drop(): Promise<void>;
  /** The room is closed: the music ends for good. */
  close(): Promise<void>;
}

/** PK battles and duos. */
export interface RoomBattles {
  /** Another room is on the screen beside this one. */
  readonly inDuo: boolean;
  readonly duoPartner: LiveRoom | undefined;
  /** An object with "pk", "duo" and "serverTime", from whatever source. */
  apply(events: JsonMap): void;
  setSound(enabled: boolean): Promise<void>;
  /** The peer is gone or the media failed: the partner's media end too. */
  stop(): void;
}

/** Answers the back-end's question whether a host is still there. */
export interface RoomPresence {
  /** `safety` has changed. */
  sync(): void;
  stop(): void;
}

/** What the host's camera shows over the face. */
export interface RoomEffects {
  /** An effect is being put on or taken off: the camera has to stay as it is. */
  readonly changing: boolean;
  /** The camera has opened: puts the chosen effect on and gives the stream to show and to send. Never fails. */
  attach(camera: MediaStream, current: StillCurrent): Promise<MediaStream>;
  /** Takes at most two seconds; never fails. */
  release(stream: MediaStream): Promise<void>;
  /** A vendor's transport that captures the camera itself puts the effects on itself. */
  configure(transport: LiveMediaTransport): void;
}
