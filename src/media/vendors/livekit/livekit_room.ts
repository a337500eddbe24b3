import {
  type CreateLocalTracksOptions,
  DisconnectReason,
  type LocalTrack,
  Room,
  RoomEvent,
  setLogLevel,
  Track,
  VideoPresets,
} from 'livekit-client';
import { SerialSteps } from '../../../toolkit/serial_steps.ts';
import type { LiveMediaConfig } from '../../media_config.ts';
import type { CameraChoice, ReceivedTrack, TrackKind, VendorClient, VendorEvents } from '../vendor_client.ts';

// It would tell the console every step, with addresses and names.
setLogLevel('error');

const { resolution } = VideoPresets.h720;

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
  private closed = false;
  /** The camera and the microphone that were opened here. */
  private readonly opened = new Map<Track.Source, LocalTrack>();
  /** Two quick switches must not open a device twice. */
  private readonly devices = new SerialSteps();

  /** Tests bring their own room. */
  constructor(
    private readonly events: VendorEvents<string>,
    room: unknown = new Room(),
  ) {
    this.room = room as Room;
  }

  async join({ url, token, screenCapture }: LiveMediaConfig): Promise<void> {
    const { events, room } = this;
    if (screenCapture) this.pictureSource = Track.Source.ScreenShare;
    await room.connect(url, token, { autoSubscribe: false });
    // Until now the failure of `join` told everything.
    for (const event of changes) this.on(event, () => events.changed());
    // The client first tries to save the connection, then makes a new one: nobody is seen or heard in either.
    for (const event of [RoomEvent.SignalReconnecting, RoomEvent.Reconnecting]) {
      this.on(event, () => events.stateChanged('interrupted'));
    }
    this.on(RoomEvent.Reconnected, () => {
      events.changed();
      events.stateChanged('connected');
    });
    this.on(RoomEvent.Disconnected, (reason) => {
      events.stateChanged(reason === DisconnectReason.DUPLICATE_IDENTITY ? 'replaced' : 'lost');
    });
    this.on(RoomEvent.ActiveSpeakersChanged, () => {
      events.spoken(new Map(room.activeSpeakers.map(({ identity, audioLevel }) => [identity, audioLevel])));
    });
  }

  /** The server itself keeps those who are connected authorised. */
  async renew(): Promise<void> {}

  private on(event: RoomEvent, listener: (reason?: DisconnectReason) => void): void {
    this.room.on(event, listener);
    this.forget.push(() => this.room.off(event, listener));
  }

  async receive(wants: (identity: string, kind: TrackKind) => boolean): Promise<void> {
    for (const { identity, trackPublications } of this.room.remoteParticipants.values()) {
      for (const publication of trackPublications.values()) {
        const isWanted = publication.kind !== Track.Kind.Unknown && wants(identity, publication.kind);
        if (publication.isDesired !== isWanted) publication.setSubscribed(isWanted);
      }
    }
  }

  /** Without a picture that its sender has switched off: its last moment would stand still. */
  get received(): Array<ReceivedTrack<string>> {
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

  get sendsVoice(): boolean {
    return this.room.localParticipant.getTrackPublication(Track.Source.Microphone)?.track !== undefined;
  }

  async send(stream: MediaStream): Promise<void> {
    this.sendsOurs = true;
    for (const track of stream.getTracks()) {
      await this.room.localParticipant.publishTrack(track, { source: this.sourceOf(track) });
    }
  }

  async replace(track: MediaStreamTrack): Promise<void> {
    const sent = this.room.localParticipant.getTrackPublication(this.sourceOf(track))?.track;
    if (sent && 'replaceTrack' in sent) await sent.replaceTrack(track, true);
  }

  private sourceOf({ kind }: MediaStreamTrack): Track.Source {
    return kind === 'video' ? this.pictureSource : Track.Source.Microphone;
  }

  setCamera(on: boolean, front: boolean): Promise<void> {
    const video = { facingMode: front ? 'user' : 'environment', resolution } as const;
    return this.devices.run(async () => {
      if (on) await this.open(Track.Source.Camera, { video });
      if (!this.closed) await this.room.localParticipant.setCameraEnabled(on, video);
    });
  }

  /** The client would keep a device on for a while that opens or is on its way to the room when that is left. */
  private async open(source: Track.Source, options: CreateLocalTracksOptions): Promise<void> {
    if (this.closed || this.opened.has(source)) return;
    const { localParticipant } = this.room;
    const [track] = await localParticipant.createTracks(options);
    if (!track) return;
    if (this.closed) {
      track.stop();
      return;
    }
    this.opened.set(source, track);
    try {
      await localParticipant.publishTrack(track);
    } catch (error) {
      this.opened.delete(source);
      track.stop();
      throw error;
    }
  }

  async exchangeCamera(choice: CameraChoice): Promise<void> {
    const track = this.room.localParticipant.getTrackPublication(Track.Source.Camera)?.videoTrack;
    if (track && 'restartTrack' in track) await track.restartTrack({ ...choice, resolution });
  }

  setMicrophone(on: boolean): Promise<void> {
    return this.devices.run(async () => {
      if (on) await this.open(Track.Source.Microphone, { audio: true });
      if (!this.closed) await this.room.localParticipant.setMicrophoneEnabled(on);
    });
  }

  async close(): Promise<void> {
    this.closed = true;
    for (const track of this.opened.values()) track.stop();
    for (const forget of this.forget.splice(0)) forget();
    await this.room.disconnect(!this.sendsOurs);
  }
}
