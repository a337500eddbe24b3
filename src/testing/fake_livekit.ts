type Listener = (reason?: number) => void;

/** A track of the kind that was asked for: silence, or a grey picture. */
export function madeTrack(kind: 'audio' | 'video'): MediaStreamTrack {
  if (kind === 'audio') return new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0]!;
  const canvas = document.createElement('canvas');
  canvas.getContext('2d')!.fillRect(0, 0, 1, 1);
  return canvas.captureStream(0).getVideoTracks()[0]!;
}

/** LiveKit's room as its documentation says that it behaves, without a server. */
export class FakeLiveKit {
  readonly remoteParticipants = new Map<
    string,
    { identity: string; trackPublications: Map<string, FakePublication> }
  >();
  activeSpeakers: Array<{ identity: string; audioLevel: number }> = [];
  /** What the room gets of this browser, by source. */
  readonly sent = new Map<string, FakePublication>();
  readonly asked: string[] = [];
  refusal: Error | undefined;
  private listeners: Array<[string, Listener]> = [];

  readonly localParticipant = {
    getTrackPublication: (source: string) => this.sent.get(source),
    createTracks: async ({ video }: { video?: object }) => [new FakeLocalTrack(video ? 'video' : 'audio')],
    publishTrack: async (track: MediaStreamTrack | FakeLocalTrack, { source }: { source: string } = { source: '' }) => {
      if (track instanceof FakeLocalTrack) {
        const { kind, mediaStreamTrack } = track;
        const device = kind === 'video' ? 'camera' : 'microphone';
        return this.publish(device, new FakePublication(this, kind, mediaStreamTrack));
      }
      this.asked.push(`publish ${source}`);
      this.publish(source, new FakePublication(this, track.kind as 'audio' | 'video', track));
    },
    setCameraEnabled: async (on: boolean, { facingMode }: { facingMode: string }) => {
      this.asked.push(`camera ${on} ${facingMode}`);
      this.mute('camera', !on);
    },
    setMicrophoneEnabled: async (on: boolean) => {
      this.asked.push(`microphone ${on}`);
      this.mute('microphone', !on);
    },
  };

  private mute(source: string, isMuted: boolean) {
    const publication = this.sent.get(source);
    if (publication) publication.isMuted = isMuted;
  }

  private publish(source: string, publication: FakePublication) {
    this.sent.set(source, publication);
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

  /** Somebody comes and sends. */
  enter(identity: string, ...kinds: Array<'audio' | 'video'>) {
    const trackPublications = new Map(kinds.map((kind) => [`${identity} ${kind}`, new FakePublication(this, kind)]));
    this.remoteParticipants.set(identity, { identity, trackPublications });
    this.emit('participantConnected');
  }

  publication(identity: string, kind: 'audio' | 'video'): FakePublication {
    return this.remoteParticipants.get(identity)!.trackPublications.get(`${identity} ${kind}`)!;
  }

  /** The connection is made anew: everybody goes and comes back with other tracks. */
  async reconnect() {
    const before = [...this.remoteParticipants.values()];
    for (const { identity } of before) {
      this.remoteParticipants.delete(identity);
      this.emit('participantDisconnected');
    }
    this.emit('reconnecting');
    await Promise.resolve();
    for (const { identity, trackPublications } of before) {
      this.enter(identity, ...[...trackPublications.values()].map(({ kind }) => kind));
    }
    this.emit('reconnected');
  }
}

class FakeLocalTrack {
  readonly mediaStreamTrack: MediaStreamTrack;
  constructor(readonly kind: 'audio' | 'video') {
    this.mediaStreamTrack = madeTrack(kind);
  }
  stop = () => this.mediaStreamTrack.stop();
}

class FakePublication {
  isMuted = false;
  isDesired = false;
  track: { mediaStreamTrack: MediaStreamTrack; replaceTrack?(track: MediaStreamTrack): Promise<void> } | undefined;

  constructor(
    private readonly room: FakeLiveKit,
    readonly kind: 'audio' | 'video',
    own?: MediaStreamTrack,
  ) {
    if (!own) return;
    const track = {
      mediaStreamTrack: own,
      replaceTrack: async (other: MediaStreamTrack) => {
        track.mediaStreamTrack = other;
      },
    };
    this.track = track;
  }

  get videoTrack() {
    return {
      restartTrack: async ({ facingMode }: { facingMode: string }) => this.room.asked.push(`turn ${facingMode}`),
    };
  }

  /** The track comes when the server sends it, not at once. */
  setSubscribed(on: boolean) {
    this.isDesired = on;
    queueMicrotask(() => {
      if (on === (this.track !== undefined)) return;
      this.track = on ? { mediaStreamTrack: madeTrack(this.kind) } : undefined;
      this.room.emit(on ? 'trackSubscribed' : 'trackUnsubscribed');
    });
  }

  /** Its sender switches it; the client switches the received track along. */
  mute(isMuted: boolean) {
    this.isMuted = isMuted;
    if (this.track) this.track.mediaStreamTrack.enabled = !isMuted;
    this.room.emit(isMuted ? 'trackMuted' : 'trackUnmuted');
  }
}
