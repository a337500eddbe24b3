/*
 * Translates between LiveKit's `Room` and the callbacks of its owner. `join` connects without
 * subscribing to anything, `receive` then subscribes to what the owner wants, and `received` gives
 * the tracks that have arrived. Media goes out in one of two ways: `send` publishes tracks that
 * the caller has made, while `setCamera` and `setMicrophone` let the client capture by itself.
 * `close` needs to know which way was used, because it decides who stops the tracks.
 */
import { Room, RoomEvent, setLogLevel, Track, VideoPresets } from 'livekit-client';
import type { LiveMediaConfig } from '../media_config.ts';
import type { CameraChoice, ReceivedTrack, TrackKind, VendorClient, VendorEvents } from '../vendor_client.ts';

// It would tell the console every step, with addresses and names.
setLogLevel('error');

/**
 * Used for switching the camera on and for exchanging it, so the picture keeps its size of 1280 by
 * 720.
 */
const { resolution } = VideoPresets.h720;

/**
 * All of these end in the same callback without details, so the owner has to read the state anew.
 * A new publication matters because nothing is subscribed automatically, and muting because
 * `received` leaves out muted pictures.
 */
const changes = [
  RoomEvent.TrackPublished,
  RoomEvent.TrackUnpublished,
  RoomEvent.ParticipantConnected,
  RoomEvent.ParticipantDisconnected,
  RoomEvent.TrackSubscribed,
  RoomEvent.TrackUnsubscribed,
  RoomEvent.TrackMuted,
  RoomEvent.TrackUnmuted,
  RoomEvent.LocalTrackPublished,
];

/** LiveKit's client. */
export class LiveKitRoom implements VendorClient<string> {
  private readonly room: Room;
  private readonly forget: Array<() => void> = [];
  private sendsOurs = false;
  private pictureSource = Track.Source.Camera;

  /** Tests bring their own room. */
  constructor(
    private readonly events: VendorEvents<string>,
    room: unknown = new Room(),
  ) {
    this.room = room as Room;
  }

  async join({ url, token, screenCapture }: LiveMediaConfig): Promise<void> {
    const { events, room } = this;
    // Has to be set before `send`, which publishes each video track under this source.
    if (screenCapture) this.pictureSource = Track.Source.ScreenShare;
    await room.connect(url, token, { autoSubscribe: false });
    // Until now the failure of `join` told everything.
    for (const event of changes) this.on(event, () => events.changed());
    // The client first tries to save the connection, then makes a new one: nobody is seen or heard in either.
    for (const event of [RoomEvent.SignalReconnecting, RoomEvent.Reconnecting]) {
      this.on(event, () => events.stateChanged('interrupted'));
    }
    // Tracks may have come or gone during the interruption, so the change is told before the
    // connection.
    this.on(RoomEvent.Reconnected, () => {
      events.changed();
      events.stateChanged('connected');
    });
    this.on(RoomEvent.Disconnected, () => events.stateChanged('lost'));
    this.on(RoomEvent.ActiveSpeakersChanged, () => {
      // Someone who is silent is missing from the map instead of having the level 0.
      events.spoken(new Map(room.activeSpeakers.map(({ identity, audioLevel }) => [identity, audioLevel])));
    });
  }

  /** The server itself keeps those who are connected authorised. */
  async renew(): Promise<void> {}

  private on(event: RoomEvent, listener: () => void): void {
    this.room.on(event, listener);
    this.forget.push(() => this.room.off(event, listener));
  }

  async receive(wants: (identity: string, kind: TrackKind) => boolean): Promise<void> {
    for (const { identity, trackPublications } of this.room.remoteParticipants.values()) {
      for (const publication of trackPublications.values()) {
        const isWanted = publication.kind !== Track.Kind.Unknown && wants(identity, publication.kind);
        // Works in both directions, and asks the server only where the wish differs from the
        // present state. Tracks of unknown kind are never wanted.
        if (publication.isDesired !== isWanted) publication.setSubscribed(isWanted);
      }
    }
  }

  /** Without a picture that its sender has switched off: its last moment would stand still. */
  get received(): Array<ReceivedTrack<string>> {
    // Muted voices stay in the list, unlike muted pictures. A publication that is no longer
    // desired is left out even if it still holds its track.
    return [...this.room.remoteParticipants.values()].flatMap(({ identity: id, trackPublications }) =>
      [...trackPublications.values()]
        .filter(({ kind, isMuted, isDesired }) => isDesired && !(isMuted && kind === Track.Kind.Video))
        .flatMap(({ track }) => (track ? [{ id, track: track.mediaStreamTrack }] : [])),
    );
  }

  get camera(): MediaStreamTrack | undefined {
    const publication = this.room.localParticipant.getTrackPublication(Track.Source.Camera);
    return publication?.isMuted ? undefined : publication?.track?.mediaStreamTrack;
  }

  /**
   * A muted microphone still counts, since its publication keeps the track.
   */
  get sendsVoice(): boolean {
    return this.room.localParticipant.getTrackPublication(Track.Source.Microphone)?.track !== undefined;
  }

  async send(stream: MediaStream): Promise<void> {
    // Set before the first wait, so that a `close` during publishing already leaves the caller's
    // tracks running.
    this.sendsOurs = true;
    for (const track of stream.getTracks()) {
      await this.room.localParticipant.publishTrack(track, { source: this.sourceOf(track) });
    }
  }

  async replace(track: MediaStreamTrack): Promise<void> {
    const sent = this.room.localParticipant.getTrackPublication(this.sourceOf(track))?.track;
    // `true` tells the client that the track belongs to the caller. Without a sent track of this
    // kind nothing happens.
    if (sent && 'replaceTrack' in sent) await sent.replaceTrack(track, true);
  }

  private sourceOf({ kind }: MediaStreamTrack): Track.Source {
    return kind === 'video' ? this.pictureSource : Track.Source.Microphone;
  }

  async setCamera(on: boolean, front: boolean): Promise<void> {
    await this.room.localParticipant.setCameraEnabled(on, {
      facingMode: front ? 'user' : 'environment',
      resolution,
    });
  }

  async exchangeCamera(choice: CameraChoice): Promise<void> {
    const track = this.room.localParticipant.getTrackPublication(Track.Source.Camera)?.videoTrack;
    if (track && 'restartTrack' in track) await track.restartTrack({ ...choice, resolution });
  }

  async setMicrophone(on: boolean): Promise<void> {
    await this.room.localParticipant.setMicrophoneEnabled(on);
  }

  async close(): Promise<void> {
    // LiveKit also emits `Disconnected` when we leave by ourselves. With the listeners removed
    // first, that is not reported as a lost connection.
    for (const forget of this.forget.splice(0)) forget();
    // The argument says whether the client stops the local tracks: yes for those it captured
    // itself, no once `send` has passed in the caller's.
    await this.room.disconnect(!this.sendsOurs);
  }
}
