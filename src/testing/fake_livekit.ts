import type { LocalAudioTrack, LocalVideoTrack } from 'livekit-client';

type Listener = (reason?: number) => void;

/** Creates a track with silence or with a blank picture. */
export function madeTrack(kind: 'audio' | 'video'): MediaStreamTrack {
  if (kind === 'audio') return new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0]!;
  const canvas = document.createElement('canvas');
  canvas.getContext('2d')!.fillRect(0, 0, 1, 1);
  return canvas.captureStream(0).getVideoTracks()[0]!;
}

/** A fake of LiveKit's room without a server. The sent tracks are the real classes of LiveKit's client. */
export class FakeLiveKit {
  readonly remoteParticipants = new Map<
    string,
    { identity: string; trackPublications: Map<string, FakePublication> }
  >();
  activeSpeakers: Array<{ identity: string; audioLevel: number }> = [];
  /** The tracks that this client has published, by source. */
  readonly sent = new Map<string, LocalAudioTrack | LocalVideoTrack>();
  readonly asked: string[] = [];
  refusal: Error | undefined;
  /** Delays the publishing of new tracks until this promise resolves. */
  publishing: Promise<void> = Promise.resolve();
  /** The sources that the server refuses to publish again after a reconnect. */
  refused: readonly string[] = [];
  private listeners: Array<[string, Listener]> = [];

  readonly localParticipant = {
    publishTrack: async (track: LocalAudioTrack | LocalVideoTrack, { source }: { source: string }) => {
      this.asked.push(`publish ${source}${track.isMuted ? ', muted' : ''}`);
      // The real client mutes a track that loses its device.
      track.on('ended', () => track.mute());
      await this.publishing;
      this.publish(source, track);
    },
  };

  private publish(source: string, track: LocalAudioTrack | LocalVideoTrack) {
    track.sender = { replaceTrack: async () => {} } as unknown as RTCRtpSender;
    this.sent.set(source, track);
    this.emit('localTrackPublished');
  }

  on(event: string, listener: Listener) {
    this.listeners.push([event, listener]);
  }

  off(event: string, listener: Listener) {
    this.listeners = this.listeners.filter(([name, other]) => name !== event || other !== listener);
  }

  emit(event: string, reason?: number) {
    for (const [name, listener] of this.listeners) if (name === event) listener(reason);
  }

  get isForgotten(): boolean {
    return this.listeners.length === 0;
  }

  async connect(url: string, token: string, { autoSubscribe }: { autoSubscribe: boolean }) {
    this.asked.push(`connect ${url} ${token} ${autoSubscribe}`);
    await Promise.resolve();
    if (this.refusal) throw this.refusal;
  }

  async disconnect(stopTracks: boolean) {
    this.asked.push(`disconnect ${stopTracks}`);
    this.refusal ??= new Error('Client initiated disconnect');
    this.emit('disconnected');
  }

  /** Another user joins and sends these kinds of media. */
  enter(identity: string, ...kinds: Array<'audio' | 'video'>) {
    const trackPublications = new Map(kinds.map((kind) => [`${identity} ${kind}`, new FakePublication(this, kind)]));
    this.remoteParticipants.set(identity, { identity, trackPublications });
    this.emit('participantConnected');
  }

  leave(identity: string) {
    this.remoteParticipants.delete(identity);
    this.emit('participantDisconnected');
  }

  publication(identity: string, kind: 'audio' | 'video'): FakePublication {
    return this.remoteParticipants.get(identity)!.trackPublications.get(`${identity} ${kind}`)!;
  }

  /** Simulates a reconnect. All other users leave and rejoin with new tracks. */
  async reconnect() {
    const before = [...this.remoteParticipants.values()];
    for (const { identity } of before) this.leave(identity);
    this.emit('reconnecting');
    const ours = [...this.sent];
    this.sent.clear();
    for (const [, track] of ours) track.sender = undefined;
    await Promise.resolve();
    // No event is emitted for tracks that the server refuses after a reconnect.
    for (const [source, track] of ours) if (!this.refused.includes(source)) this.publish(source, track);
    for (const { identity, trackPublications } of before) {
      this.enter(identity, ...[...trackPublications.values()].map(({ kind }) => kind));
    }
    this.emit('reconnected');
  }
}

class FakePublication {
  isMuted = false;
  isDesired = false;
  track: { mediaStreamTrack: MediaStreamTrack } | undefined;

  constructor(
    private readonly room: FakeLiveKit,
    readonly kind: 'audio' | 'video',
  ) {}

  /** The track arrives asynchronously. */
  setSubscribed(on: boolean) {
    this.isDesired = on;
    queueMicrotask(() => {
      if (on === (this.track !== undefined)) return;
      this.track = on ? { mediaStreamTrack: madeTrack(this.kind) } : undefined;
      this.room.emit(on ? 'trackSubscribed' : 'trackUnsubscribed');
    });
  }

  /** The sender mutes or unmutes the track. LiveKit's client then sets `enabled` of the received track. */
  mute(isMuted: boolean) {
    this.isMuted = isMuted;
    if (this.track) this.track.mediaStreamTrack.enabled = !isMuted;
    this.room.emit(isMuted ? 'trackMuted' : 'trackUnmuted');
  }
}
