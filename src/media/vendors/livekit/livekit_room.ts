import {
  DisconnectReason,
  type ReconnectPolicy,
  Room,
  RoomEvent,
  setLogLevel,
  Track,
  type TrackPublishOptions,
} from 'livekit-client';
import { logFailure } from '../../../toolkit/step_log.ts';
import type { LiveMediaConfig } from '../../media_config.ts';
import { musicLimits, uploadLimits } from '../../quality.ts';
import type { ReceivedTrack, TrackKind, VendorClient, VendorEvents } from '../vendor_client.ts';
import { SentTrack } from './sent_track.ts';

// It would tell the console every step, with addresses and names.
setLogLevel('error');

const pauses = [250, 500, 1_000, 2_000, 4_000];
/** The back-end waits 75 seconds for a host. Nobody is given up who could still come back. */
const longestLoss = 90_000;

/** Who was sent out hears why from the back-end. Whoever doesn't within this time was lost after all. */
const newsOfRemoval = 10_000;

export const reconnectPolicy: ReconnectPolicy = {
  nextRetryDelayInMs: ({ retryCount, elapsedMs }) =>
    elapsedMs > longestLoss ? null : (pauses[retryCount] ?? pauses.at(-1)!) * (0.5 + Math.random()),
};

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
  private readonly sent = new Map<TrackKind, SentTrack>();
  private pictureSource = Track.Source.Camera;
  private removal: ReturnType<typeof setTimeout> | undefined;

  /** Tests bring their own room. */
  constructor(
    private readonly events: VendorEvents<string>,
    room: unknown = new Room({
      reconnectPolicy,
      // The browser may ask first whether to leave the page, and its person stay.
      disconnectOnPageLeave: false,
      // They are ours.
      stopLocalTrackOnUnpublish: false,
    }),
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
      // The client sends everything again by itself, and keeps quiet when that is refused.
      const isSent = [...this.sent.values()].every(({ isPublished }) => isPublished);
      events.stateChanged(isSent ? 'connected' : 'lost');
    });
    this.on(RoomEvent.LocalTrackPublished, () => {
      for (const track of this.sent.values()) track.update().catch(logFailure('livekit: not brought up to date'));
    });
    this.on(RoomEvent.Disconnected, (reason) => {
      if (reason === DisconnectReason.DUPLICATE_IDENTITY) events.stateChanged('replaced');
      else if (reason !== DisconnectReason.PARTICIPANT_REMOVED) events.stateChanged('lost');
      else this.removal = setTimeout(() => events.stateChanged('lost'), newsOfRemoval);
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

  async send(stream: MediaStream): Promise<void> {
    for (const kind of ['audio', 'video'] as const) {
      // Not before its turn: it may have been exchanged or switched off meanwhile.
      const track = stream.getTracks().find((each) => each.kind === kind);
      if (!track) continue;
      const sent = new SentTrack(track);
      this.sent.set(kind, sent);
      await sent.publish(this.room.localParticipant, this.optionsFor(track));
    }
  }

  private optionsFor({ kind, contentHint }: MediaStreamTrack): TrackPublishOptions {
    if (kind === 'audio') {
      return { source: Track.Source.Microphone, ...(contentHint === 'music' && { audioPreset: musicLimits }) };
    }
    const { maxBitrate, maxFramerate } = uploadLimits;
    return {
      source: this.pictureSource,
      // The client takes a shared screen for a page of text; here it is a game.
      screenShareEncoding: { maxBitrate, maxFramerate },
      degradationPreference: 'maintain-framerate',
    };
  }

  async replace(track: MediaStreamTrack): Promise<void> {
    await this.sent.get(track.kind as TrackKind)?.replace(track);
  }

  async setCamera(on: boolean): Promise<void> {
    await this.sent.get('video')?.switch(on);
  }

  async setMicrophone(on: boolean): Promise<void> {
    await this.sent.get('audio')?.switch(on);
  }

  async close(): Promise<void> {
    clearTimeout(this.removal);
    for (const forget of this.forget.splice(0)) forget();
    await this.room.disconnect(false);
  }
}
