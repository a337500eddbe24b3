import { madeTrack } from './fake_livekit.ts';

type Kind = 'audio' | 'video';
type Listener = (...details: string[]) => void;

class FakeTrack {
  enabled = true;
  volume = 100;
  closed = false;
  private stateChanged: Listener | undefined;

  constructor(
    kind: Kind,
    readonly source?: string,
    private media = madeTrack(kind),
  ) {}

  getMediaStreamTrack = () => this.media;
  getVolumeLevel = () => 0.5;
  setVolume(volume: number) {
    this.volume = volume;
  }
  async setEnabled(enabled: boolean) {
    this.enabled = enabled;
  }
  setDevice = async () => {};
  setMuted = async () => {};
  async replaceTrack(media: MediaStreamTrack) {
    this.media = media;
  }
  close() {
    this.closed = true;
  }
  on(_event: string, listener: Listener) {
    this.stateChanged = listener;
  }
  play() {}
  startProcessAudioBuffer() {}
  stopProcessAudioBuffer() {
    this.stateChanged?.('stopped');
  }
  end = () => this.stateChanged?.('stopped');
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

/** Agora's SDK with one channel, as its documentation says that it behaves, without a server. */
export class FakeAgora {
  remoteUsers: FakeUser[] = [];
  readonly asked: string[] = [];
  readonly sent: FakeTrack[] = [];
  refusal: { code: string } | undefined;
  private role = '';
  private listeners: Array<[string, Listener]> = [];

  createClient({ role }: { role: string }) {
    this.role = role;
    return this;
  }
  createCameraVideoTrack = async ({ facingMode }: { facingMode: string }) => new FakeTrack('video', facingMode);
  createMicrophoneAudioTrack = async () => new FakeTrack('audio', 'microphone');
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

  /** Somebody comes and sends. */
  enter(uid: number, ...kinds: Kind[]) {
    this.remoteUsers = [...this.remoteUsers, new FakeUser(uid, kinds.includes('audio'), kinds.includes('video'))];
    this.emit('user-published');
  }
  /** Somebody switches camera or microphone off: the track that was received is gone. */
  mute(uid: number, kind: Kind) {
    const user = this.remoteUsers.find((candidate) => candidate.uid === uid)!;
    user[kind === 'audio' ? 'hasAudio' : 'hasVideo'] = false;
    user[`${kind}Track`] = undefined;
    this.emit('user-unpublished');
  }
}
