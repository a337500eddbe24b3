import { madeTrack } from './fake_livekit.ts';

type Kind = 'audio' | 'video';
type Listener = (...details: string[]) => void;

const turn = () => new Promise((resolve) => setTimeout(resolve));

class FakeTrack {
  volume = 100;
  /** The highest volume at which the track was sent. */
  heard = 0;
  isSent = false;
  closed = false;
  private readonly listeners = new Map<string, Listener>();

  constructor(
    kind: Kind,
    readonly source?: string,
    private media = madeTrack(kind),
  ) {
    this.trackMediaType = kind;
  }
  readonly trackMediaType: Kind;

  getMediaStreamTrack = () => this.media;
  getVolumeLevel = () => 0.5;
  setVolume(volume: number) {
    this.volume = volume;
    if (this.isSent) this.heard = Math.max(this.heard, volume);
  }
  /** Simulates that the device is unplugged. */
  unplug() {
    this.media.stop();
    this.media.dispatchEvent(new Event('ended'));
  }
  async setMuted(muted: boolean) {
    this.media.enabled = !muted;
  }
  async replaceTrack(media: MediaStreamTrack) {
    this.media = media;
  }
  close() {
    this.closed = true;
    if (this.source === 'microphone') this.media.stop();
  }
  on(event: string, listener: Listener) {
    this.listeners.set(event, listener);
  }
  play() {}
  startProcessAudioBuffer() {}
  stopProcessAudioBuffer() {
    this.end();
  }
  end = () => this.listeners.get('source-state-change')?.('stopped');
}

class FakeUser {
  audioTrack: FakeTrack | undefined;
  videoTrack: FakeTrack | undefined;
  constructor(
    readonly uid: number,
    public hasAudio: boolean,
    public hasVideo: boolean,
  ) {}
}

/** A fake of Agora's SDK with one channel. It behaves as the real one was observed to. */
export class FakeAgora {
  remoteUsers: FakeUser[] = [];
  readonly asked: string[] = [];
  readonly sent: FakeTrack[] = [];
  refusal: { code: string } | undefined;
  hasMicrophone = true;
  /** Pending while the browser asks for permission. */
  opening = Promise.resolve();
  private role = '';
  private listeners: Array<[string, Listener]> = [];

  createClient({ role }: { role: string }) {
    this.role = role;
    return this;
  }
  createMicrophoneAudioTrack = async () => {
    await this.opening;
    if (!this.hasMicrophone) throw { code: 'DEVICE_NOT_FOUND' };
    return new FakeTrack('audio', 'microphone');
  };
  createCustomVideoTrack = ({ mediaStreamTrack }: { mediaStreamTrack: MediaStreamTrack }) =>
    new FakeTrack('video', 'custom', mediaStreamTrack);
  createCustomAudioTrack = ({ mediaStreamTrack }: { mediaStreamTrack: MediaStreamTrack }) =>
    new FakeTrack('audio', 'custom', mediaStreamTrack);
  createBufferSourceAudioTrack = async ({ source }: { source: string }) => {
    if (source === '') throw { code: 'FETCH_AUDIO_FILE_FAILED' };
    return new FakeTrack('audio', source);
  };

  on(event: string, listener: Listener) {
    this.listeners.push([event, listener]);
  }
  emit(event: string, ...details: string[]) {
    for (const [name, listener] of this.listeners) if (name === event) listener(...details);
  }

  async join(...ticket: unknown[]) {
    this.asked.push(`join ${ticket.join(' ')} ${this.role}`);
    await Promise.resolve();
    if (this.refusal) throw this.refusal;
    this.emit('connection-state-change', 'CONNECTED', 'CONNECTING');
  }
  async leave() {
    this.asked.push('leave');
    this.refusal ??= { code: 'OPERATION_ABORTED' };
    this.emit('connection-state-change', 'DISCONNECTED', 'DISCONNECTING', 'LEAVE');
  }
  async renewToken(token: string) {
    this.asked.push(`renew ${token}`);
  }
  async publish(track: FakeTrack) {
    if (this.role !== 'host') throw { code: 'INVALID_OPERATION' };
    track.isSent = true;
    track.setVolume(track.volume);
    await turn();
    this.sent.push(track);
  }
  async unpublish(track: FakeTrack) {
    this.sent.splice(this.sent.indexOf(track), 1);
  }

  async subscribe(user: FakeUser, kind: Kind) {
    this.asked.push(`subscribe ${user.uid} ${kind}`);
    await Promise.resolve();
    if (!(kind === 'audio' ? user.hasAudio : user.hasVideo)) throw { code: 'TRACK_IS_NOT_PUBLISHED' };
    user[`${kind}Track`] = new FakeTrack(kind);
  }
  async unsubscribe(user: FakeUser, kind: Kind) {
    this.asked.push(`unsubscribe ${user.uid} ${kind}`);
    user[`${kind}Track`] = undefined;
  }

  /**
   * Simulates a lost connection. All received tracks end, and are replaced later without an event that names their
   * sender.
   */
  async reconnect() {
    this.emit('connection-state-change', 'RECONNECTING', 'CONNECTED');
    const tracks = this.remoteUsers.flatMap(({ audioTrack, videoTrack }) => [audioTrack, videoTrack]);
    for (const track of tracks) track?.getMediaStreamTrack().stop();
    this.emit('connection-state-change', 'CONNECTED', 'RECONNECTING');
    await turn();
    for (const track of tracks) void track?.replaceTrack(madeTrack(track.trackMediaType));
    this.emit('media-reconnect-end');
  }
  /** Another user joins and sends these kinds of media. */
  enter(uid: number, ...kinds: Kind[]) {
    this.remoteUsers = [...this.remoteUsers, new FakeUser(uid, kinds.includes('audio'), kinds.includes('video'))];
    this.emit('user-published');
  }
  /** Another user switches off camera or microphone, which removes the received track. */
  mute(uid: number, kind: Kind) {
    const user = this.remoteUsers.find((candidate) => candidate.uid === uid)!;
    user[kind === 'audio' ? 'hasAudio' : 'hasVideo'] = false;
    user[`${kind}Track`] = undefined;
    this.emit('user-unpublished');
  }
}
