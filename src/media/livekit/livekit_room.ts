import { Room, RoomEvent, setLogLevel, Track, type VideoCaptureOptions, VideoPresets } from 'livekit-client';

// It would tell the console every step, with addresses and names.
setLogLevel('error');

/** Something that somebody else sends and that was asked for. */
export interface ReceivedTrack {
  readonly identity: string;
  readonly track: MediaStreamTrack;
}

/** What its owner does when something happens. */
export interface LiveKitEvents {
  /** Whose tracks to receive; everything else is left with the server. */
  wants(identity: string, kind: 'audio' | 'video'): boolean;
  /** What is received or sent has changed. */
  tracksChanged(): void;
  stateChanged(state: 'connected' | 'interrupted' | 'lost'): void;
  /** Who speaks at the moment, and how loud. */
  spoken?(levels: ReadonlyMap<string, number>): void;
}

const announcements = [
  RoomEvent.TrackPublished,
  RoomEvent.TrackUnpublished,
  RoomEvent.ParticipantConnected,
  RoomEvent.ParticipantDisconnected,
  RoomEvent.TrackSubscribed,
  RoomEvent.TrackUnsubscribed,
  RoomEvent.TrackMuted,
  RoomEvent.TrackUnmuted,
  RoomEvent.LocalTrackPublished,
] as const;

/** LiveKit's client, as lives and audio rooms use it. */
export class LiveKitRoom {
  private readonly forget: Array<() => void> = [];
  private readonly room: Room;

  /** Tests bring their own room. */
  constructor(
    private readonly events: LiveKitEvents,
    room: unknown = new Room(),
  ) {
    this.room = room as Room;
  }

  async connect(url: string, token: string): Promise<void> {
    const { events, room } = this;
    await room.connect(url, token, { autoSubscribe: false });
    // Until now the failure of `connect` told everything.
    for (const event of announcements) this.on(event, () => this.update());
    // The client first tries to save the connection, then makes a new one: nobody is seen or heard in either.
    for (const event of [RoomEvent.SignalReconnecting, RoomEvent.Reconnecting]) {
      this.on(event, () => events.stateChanged('interrupted'));
    }
    this.on(RoomEvent.Reconnected, () => {
      this.update();
      events.stateChanged('connected');
    });
    this.on(RoomEvent.Disconnected, () => events.stateChanged('lost'));
    this.on(RoomEvent.ActiveSpeakersChanged, () => {
      events.spoken?.(new Map(room.activeSpeakers.map(({ identity, audioLevel }) => [identity, audioLevel])));
    });
    this.update();
  }

  private on(event: RoomEvent, listener: () => void): void {
    this.room.on(event, listener);
    this.forget.push(() => this.room.off(event, listener));
  }

  /** Asks for what is wanted now and for nothing else. */
  update(): void {
    for (const { identity, trackPublications } of this.room.remoteParticipants.values()) {
      for (const publication of trackPublications.values()) {
        const isWanted = publication.kind !== Track.Kind.Unknown && this.events.wants(identity, publication.kind);
        if (publication.isDesired !== isWanted) publication.setSubscribed(isWanted);
      }
    }
    this.events.tracksChanged();
  }

  /** Without a picture that its sender has switched off: its last moment would stand still. */
  get received(): ReceivedTrack[] {
    return [...this.room.remoteParticipants.values()].flatMap(({ identity, trackPublications }) =>
      [...trackPublications.values()]
        .filter(({ kind, isMuted, isDesired }) => isDesired && !(isMuted && kind === Track.Kind.Video))
        .flatMap(({ track }) => (track ? [{ identity, track: track.mediaStreamTrack }] : [])),
    );
  }

  /** The own camera, as long as it is on. */
  get camera(): MediaStreamTrack | undefined {
    const publication = this.room.localParticipant.getTrackPublication(Track.Source.Camera);
    return publication?.isMuted ? undefined : publication?.track?.mediaStreamTrack;
  }

  get sendsVoice(): boolean {
    return this.room.localParticipant.getTrackPublication(Track.Source.Microphone)?.track !== undefined;
  }

  /** Sends a track of ours, which stays ours. */
  async send(track: MediaStreamTrack): Promise<void> {
    const source = track.kind === 'video' ? Track.Source.ScreenShare : Track.Source.Microphone;
    await this.room.localParticipant.publishTrack(track, { source });
  }

  async setCamera(on: boolean, front: boolean): Promise<void> {
    await this.room.localParticipant.setCameraEnabled(on, cameraOn(front));
  }

  async turnCamera(front: boolean): Promise<void> {
    const track = this.room.localParticipant.getTrackPublication(Track.Source.Camera)?.videoTrack;
    if (track && 'restartTrack' in track) await track.restartTrack(cameraOn(front));
    this.events.tracksChanged();
  }

  async setMicrophone(on: boolean): Promise<void> {
    await this.room.localParticipant.setMicrophoneEnabled(on);
  }

  /** `keepTracks`: what was sent goes on elsewhere. */
  async close(keepTracks: boolean): Promise<void> {
    for (const forget of this.forget.splice(0)) forget();
    await this.room.disconnect(!keepTracks);
  }
}

function cameraOn(front: boolean): VideoCaptureOptions {
  return { facingMode: front ? 'user' : 'environment', resolution: VideoPresets.h720.resolution };
}
