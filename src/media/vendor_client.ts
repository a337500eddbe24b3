export type TrackKind = 'audio' | 'video';

/** Something that somebody else sends and that was asked for. `Id`: what the vendor calls people. */
export interface ReceivedTrack<Id> {
  readonly id: Id;
  readonly track: MediaStreamTrack;
}

/** What a vendor's client tells the transport that uses it. */
export interface VendorEvents<Id> {
  /** Others send something else than before, or what was asked for has come. */
  changed(): void;
  stateChanged(state: 'connected' | 'interrupted' | 'lost'): void;
  authorisationEnds(): void;
  /** Who speaks at the moment, and how loud: 0 for silence, 1 at most. */
  spoken(levels: ReadonlyMap<Id, number>): void;
}

/** What lives and audio rooms need of a vendor's client. */
export interface VendorClient<Id> {
  /** Asks for what is wanted now, and for nothing else. */
  receive(wants: (id: Id, kind: TrackKind) => boolean): Promise<void>;
  readonly received: ReadonlyArray<ReceivedTrack<Id>>;
  /** Sends a track of ours, which stays ours. */
  send(track: MediaStreamTrack): Promise<void>;
  setMicrophone(on: boolean): Promise<void>;
  setCamera(on: boolean, front: boolean): Promise<void>;
  turnCamera(front: boolean): Promise<void>;
  /** The own camera, as long as it is on. */
  readonly camera: MediaStreamTrack | undefined;
  /** Leaves, and gives back what the client itself has opened. */
  close(): Promise<void>;
}
