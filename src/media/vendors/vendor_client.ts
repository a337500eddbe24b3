import type { MusicStatus } from '../audio_room/music_output.ts';
import type { LiveMediaConfig } from '../media_config.ts';

export type TrackKind = 'audio' | 'video';

/** A track of another user that we have subscribed to. `Id`: the type of the vendor's user ids. */
export interface ReceivedTrack<Id> {
  readonly id: Id;
  readonly track: MediaStreamTrack;
}

/** `replaced`: the user has joined in another window, and only one is allowed. */
export type VendorState = 'connected' | 'interrupted' | 'lost' | 'replaced';

/** Events from a vendor's client to the transport that uses it. */
export interface VendorEvents<Id> {
  /** What others send has changed, or a subscribed track has arrived. */
  changed(): void;
  stateChanged(state: VendorState): void;
  authorisationEnds(): void;
  /** The client's own microphone was lost, and no other one could be opened. */
  microphoneLost(): void;
  /** The current volumes, from 0 to 1. */
  spoken(levels: ReadonlyMap<Id, number>): void;
}

/** What lives and audio rooms need from a vendor's client. */
export interface VendorClient<Id> {
  /** Joins the room of this media map. */
  join(config: LiveMediaConfig): Promise<void>;
  renew(token: string): Promise<void>;
  /** Subscribes to the wanted tracks, and unsubscribes from all others. */
  receive(wants: (id: Id, kind: TrackKind) => boolean): Promise<void>;
  readonly received: ReadonlyArray<ReceivedTrack<Id>>;
  /**
   * Publishes our tracks, which the caller keeps and stops. Tracks that are switched off before they are published must
   * not be heard or seen.
   */
  send(stream: MediaStream): Promise<void>;
  /** Publishes this track instead of the previous one of the same kind. */
  replace(track: MediaStreamTrack): Promise<void>;
  /** For clients that send a clone of the camera's track: stops it, because the camera closes. `replace` follows. */
  releaseVideo?(): void;
  /** For clients that enable our microphone themselves. Others send it as it is. */
  setMicrophone?(on: boolean): Promise<void>;
  setCamera(on: boolean): Promise<void>;
  /** Leaves the room and closes the devices that the client itself has opened. */
  close(): Promise<void>;
}

/** Music that a client mixes into what it sends. */
export interface SentMusic {
  setVolume(volume: number): void;
  stop(): unknown;
}

/** A client that opens the microphone itself in audio rooms. Volumes go from 0 to 1. */
export interface VoiceClient<Id> extends VendorClient<Id> {
  /** The first call opens the microphone. At 0, silence is sent, so that the voice can return at once. */
  setVoiceVolume(volume: number): Promise<void>;
  /**
   * Plays music into the room and on this device. Rejects when it can't be played. Returns undefined when the room was
   * left meanwhile.
   */
  playMusic(address: string, volume: number, onStatus: (status: MusicStatus) => void): Promise<SentMusic | undefined>;
}
