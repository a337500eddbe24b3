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

// By default, the client writes every step to the console, with addresses and names.
setLogLevel('error');

const retryDelays = [250, 500, 1_000, 2_000, 4_000];
/** Longer than the 75 seconds that the back-end waits for a disconnected host. */
const maxReconnectTime = 90_000;

/**
 * When the server removes a user, the back-end normally sends the reason. If it doesn't within this time, the
 * connection counts as lost.
 */
const removalReasonTimeout = 10_000;

export const reconnectPolicy: ReconnectPolicy = {
  nextRetryDelayInMs: ({ retryCount, elapsedMs }) =>
    elapsedMs > maxReconnectTime ? null : (retryDelays[retryCount] ?? retryDelays.at(-1)!) * (0.5 + Math.random()),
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

/** One room of LiveKit's client. */
export class LiveKitRoom implements VendorClient<string> {
  private readonly room: Room;
  private readonly unsubscribers: Array<() => void> = [];
  private readonly sent = new Map<TrackKind, SentTrack>();
  private pictureSource = Track.Source.Camera;
  private removal: ReturnType<typeof setTimeout> | undefined;

  /** Tests pass a fake room. */
  constructor(
    private readonly events: VendorEvents<string>,
    room: unknown = new Room({
      reconnectPolicy,
      // The user may cancel leaving the page when the browser asks.
      disconnectOnPageLeave: false,
      // `LocalMedia` owns the tracks and stops them.
      stopLocalTrackOnUnpublish: false,
    }),
  ) {
    this.room = room as Room;
  }

  async join({ url, token, screenCapture }: LiveMediaConfig): Promise<void> {
    const { events, room } = this;
    if (screenCapture) this.pictureSource = Track.Source.ScreenShare;
    await room.connect(url, token, { autoSubscribe: false });
    // Listens only from now on, because `join` itself rejects when connecting fails.
    for (const event of changes) this.on(event, () => events.changed());
    // The client first tries to resume the connection, then makes a new one. No media flows in either phase.
    for (const event of [RoomEvent.SignalReconnecting, RoomEvent.Reconnecting]) {
      this.on(event, () => events.stateChanged('interrupted'));
    }
    this.on(RoomEvent.Reconnected, () => {
      events.changed();
      // The client publishes everything again itself, but doesn't report when the server refuses it.
      const isSent = [...this.sent.values()].every(({ isPublished }) => isPublished);
      events.stateChanged(isSent ? 'connected' : 'lost');
    });
    this.on(RoomEvent.LocalTrackPublished, () => {
      for (const track of this.sent.values()) track.update().catch(logFailure('livekit: sent track not updated'));
    });
    this.on(RoomEvent.Disconnected, (reason) => {
      if (reason === DisconnectReason.DUPLICATE_IDENTITY) events.stateChanged('replaced');
      else if (reason !== DisconnectReason.PARTICIPANT_REMOVED) events.stateChanged('lost');
      else this.removal = setTimeout(() => events.stateChanged('lost'), removalReasonTimeout);
    });
    this.on(RoomEvent.ActiveSpeakersChanged, () => {
      events.spoken(new Map(room.activeSpeakers.map(({ identity, audioLevel }) => [identity, audioLevel])));
    });
  }

  /** The server itself renews the authorisation of connected users. */
  async renew(): Promise<void> {}

  private on(event: RoomEvent, listener: (reason?: DisconnectReason) => void): void {
    this.room.on(event, listener);
    this.unsubscribers.push(() => this.room.off(event, listener));
  }

  async receive(wants: (identity: string, kind: TrackKind) => boolean): Promise<void> {
    for (const { identity, trackPublications } of this.room.remoteParticipants.values()) {
      for (const publication of trackPublications.values()) {
        const isWanted = publication.kind !== Track.Kind.Unknown && wants(identity, publication.kind);
        if (publication.isDesired !== isWanted) publication.setSubscribed(isWanted);
      }
    }
  }

  /** Leaves out the picture of a camera that is off, because its last frame would stay on the screen. */
  get received(): Array<ReceivedTrack<string>> {
    return [...this.room.remoteParticipants.values()].flatMap(({ identity: id, trackPublications }) =>
      [...trackPublications.values()]
        .filter(({ kind, isMuted, isDesired }) => isDesired && !(isMuted && kind === Track.Kind.Video))
        .flatMap(({ track }) => (track ? [{ id, track: track.mediaStreamTrack }] : [])),
    );
  }

  async send(stream: MediaStream): Promise<void> {
    for (const kind of ['audio', 'video'] as const) {
      // Looked up only now, because it may have been replaced while the previous track was published.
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
      // By default, the client encodes shared screens for text, not for games.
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
    for (const unsubscribe of this.unsubscribers.splice(0)) unsubscribe();
    await this.room.disconnect(false);
  }
}
