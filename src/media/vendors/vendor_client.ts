import type { MusicStatus } from '../audio_room/music_output.ts';
import type { LiveMediaConfig } from '../media_config.ts';

export type TrackKind = 'audio' | 'video';

/** Something that somebody else sends and that was asked for. `Id`: what the vendor calls people. */
export interface ReceivedTrack<Id> {
  readonly id: Id;
  readonly track: MediaStreamTrack;
}

/** `replaced`: the same person has come in another window, and only one may be there. */
export type VendorState = 'connected' | 'interrupted' | 'lost' | 'replaced';

/** What a vendor's client tells the transport that uses it. */
export interface VendorEvents<Id> {
  /** Others send something else than before, or what was asked for has come. */
  changed(): void;
  stateChanged(state: VendorState): void;
  authorisationEnds(): void;
  /** The microphone that the client has opened went away, and no other one took its place. */
  microphoneLost(): void;
  /** Who speaks at the moment, and how loud: 0 for silence, 1 at most. */
  spoken(levels: ReadonlyMap<Id, number>): void;
}

/** What lives and audio rooms need of a vendor's client. */
export interface VendorClient<Id> {
  /** Enters the room of this media map. */
  join(config: LiveMediaConfig): Promise<void>;
  renew(token: string): Promise<void>;
  /** Asks for what is wanted now, and for nothing else. */
  receive(wants: (id: Id, kind: TrackKind) => boolean): Promise<void>;
  readonly received: ReadonlyArray<ReceivedTrack<Id>>;
  /** Sends sound and picture of ours, which stay ours. What is switched off by then is neither heard nor seen. */
  send(stream: MediaStream): Promise<void>;
  /** Another sound or picture of ours takes the place of the one that is sent. */
  replace(track: MediaStreamTrack): Promise<void>;
  /** For clients that send a copy of our picture: it ends, and `replace` brings the next. */
  letGoOfPicture?(): void;
  /** For clients that switch our sound on themselves. With others it is heard as it comes, or not. */
  setMicrophone?(on: boolean): Promise<void>;
  setCamera(on: boolean): Promise<void>;
  /** Leaves, and gives back what the client itself has opened. */
  close(): Promise<void>;
}

/** A piece of music that a client plays into what it sends. */
export interface SentMusic {
  setVolume(volume: number): void;
  stop(): unknown;
}

/** A client that has the microphone itself in audio rooms. Volumes go from 0 to 1. */
export interface VoiceClient<Id> extends VendorClient<Id> {
  /** Opens the microphone with the first call. A voice at 0 is sent on, as silence: it is back at once. */
  setVoiceVolume(volume: number): Promise<void>;
  /** Music beside the voice, which is heard here too. Fails when it can't be had; none when the room was left meanwhile. */
  playMusic(address: string, volume: number, tell: (status: MusicStatus) => void): Promise<SentMusic | undefined>;
}
