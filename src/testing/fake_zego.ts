import { madeTrack } from './fake_livekit.ts';

// biome-ignore lint/suspicious/noExplicitAny: every event has its own type of details.
type Listener = (...details: any[]) => void;

class FakeLocalStream {
  readonly stream: MediaStream;
  constructor(tracks: MediaStreamTrack[]) {
    this.stream = new MediaStream(tracks);
  }
  get tracks() {
    return this.stream.getTracks();
  }
  getTracks = () => this.tracks;
  get audioCaptureStream() {
    return new MediaStream(this.stream.getAudioTracks());
  }
  exchange(track: MediaStreamTrack) {
    for (const old of this.tracks) if (old.kind === track.kind) this.stream.removeTrack(old);
    this.stream.addTrack(track);
  }
  volume = 100;
  music: HTMLMediaElement[] = [];
}

const turn = () => new Promise((resolve) => setTimeout(resolve));

/** A fake of ZEGO's SDK without a server. It behaves as the real one was observed to. */
export class FakeZego {
  readonly asked: string[] = [];
  /** The streams of other users, by room. */
  readonly senders = new Map<string, string[]>();
  readonly sent = new Map<string, FakeLocalStream>();
  refusal: { code: number } | undefined;
  destroyed = false;
  /** Whether another microphone is available when one is unplugged. */
  hasMoreDevices = true;
  /** Pending while the browser asks for permission. */
  opening = Promise.resolve();
  private readonly played = new Map<string, MediaStream>();
  private listeners: Array<[string, Listener]> = [];

  setDebugVerbose() {}
  setSoundLevelDelegate() {}
  enableMultiRoom(on: boolean) {
    this.asked.push(`several rooms ${on}`);
  }
  on(event: string, listener: Listener) {
    this.listeners.push([event, listener]);
  }
  off(event: string, listener: Listener) {
    this.listeners = this.listeners.filter(([name, other]) => name !== event || other !== listener);
  }
  emit(event: string, ...details: unknown[]) {
    for (const [name, listener] of this.listeners) if (name === event) listener(...details);
  }

  async loginRoom(room: string, token: string, { userID }: { userID: string }) {
    this.asked.push(`login ${room} ${token} ${userID}`);
    await Promise.resolve();
    if (this.refusal) throw this.refusal;
    this.offer(room, 'ADD', ...(this.senders.get(room) ?? []));
    return true;
  }
  offer(room: string, change: 'ADD' | 'DELETE', ...ids: string[]) {
    const streams = ids.map((streamID) => ({ streamID }));
    if (streams.length > 0) this.emit('roomStreamUpdate', room, change, streams);
  }
  logoutRoom(room: string) {
    this.asked.push(`logout ${room}`);
  }
  renewToken(token: string, room: string) {
    this.asked.push(`renew ${token} ${room}`);
  }
  destroyEngine() {
    this.destroyed = true;
  }

  async startPlayingStream(streamID: string) {
    this.asked.push(`play ${streamID}`);
    await Promise.resolve();
    queueMicrotask(() => this.emit('playerStateUpdate', { streamID, state: 'PLAYING', errorCode: 0 }));
    const stream = new MediaStream([madeTrack('audio'), madeTrack('video')]);
    this.played.set(streamID, stream);
    return stream;
  }
  /** Simulates a reconnect. The streams of other users continue with new tracks. */
  async reconnect(room: string) {
    const brokenNetwork = 1000017;
    this.emit('roomStateChanged', room, 'RECONNECTING', brokenNetwork);
    for (const streamID of this.played.keys()) {
      this.emit('playerStateUpdate', { streamID, state: 'PLAY_REQUESTING', errorCode: 1104035 });
    }
    await turn();
    this.emit('roomStateChanged', room, 'RECONNECTED', 0);
    for (const [streamID, stream] of this.played) {
      this.emit('playerStateUpdate', { streamID, state: 'PLAYING', errorCode: 0 });
      for (const old of stream.getTracks()) {
        const track = madeTrack(old.kind as 'audio' | 'video');
        stream.removeTrack(old);
        stream.addTrack(track);
        this.emit(old.kind === 'video' ? 'playerVideoTrackUpdate' : 'playerAudioTrackUpdate', streamID, track);
      }
    }
  }
  stopPlayingStream(streamID: string) {
    this.asked.push(`stop ${streamID}`);
  }

  async createZegoStream({ custom }: { custom?: { video: { source: MediaStream } } }) {
    await turn();
    return new FakeLocalStream(custom ? custom.video.source.getTracks() : [madeTrack('audio')]);
  }
  /**
   * Unlike the SDK's other methods, this one needs the original `MediaStream`, and reports errors with a code instead
   * of rejecting.
   */
  async replaceTrack(stream: MediaStream, track: MediaStreamTrack) {
    const own = [...this.sent.values()].find((candidate) => candidate.stream === stream);
    own?.exchange(track);
    return { errorCode: own ? 0 : 1000001 };
  }
  async useAudioDevice(own: FakeLocalStream) {
    await this.opening;
    if (this.hasMoreDevices) own.exchange(madeTrack('audio'));
    return { errorCode: this.hasMoreDevices ? 0 : 1103065 };
  }
  /** Simulates that the microphone is unplugged. */
  unplug(own: FakeLocalStream) {
    own.stream.getAudioTracks()[0]!.stop();
    this.emit('deviceError', 1106009, 'headset');
  }
  destroyStream({ tracks }: FakeLocalStream) {
    for (const track of tracks) track.stop();
  }
  startPublishingStream(id: string, stream: FakeLocalStream) {
    this.asked.push(`publish ${id}${stream.volume === 0 ? ' silently' : ''}`);
    this.sent.set(id, stream);
    return true;
  }
  stopPublishingStream(id: string) {
    this.sent.delete(id);
  }
  async setCaptureVolume(stream: FakeLocalStream, volume: number) {
    stream.volume = volume;
  }
  mutePublishStreamVideo() {}
  /** How loud the room hears the music, if that differs from the player's volume. */
  musicVolume: number | undefined;
  setMixingAudioVolume(_stream: FakeLocalStream, volume: number) {
    this.musicVolume = volume;
  }
  startMixingAudio(stream: FakeLocalStream, players: HTMLMediaElement[]) {
    stream.music.push(...players);
  }
  stopMixingAudio(stream: FakeLocalStream) {
    stream.music = [];
  }
}
