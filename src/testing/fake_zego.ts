import { madeTrack } from './fake_livekit.ts';

// biome-ignore lint/suspicious/noExplicitAny: every event has its own details.
type Listener = (...details: any[]) => void;

class FakeLocalStream {
  constructor(readonly tracks: MediaStreamTrack[]) {}
  getTracks = () => this.tracks;
  getVideoTracks = () => this.tracks.filter(({ kind }) => kind === 'video');
  volume = 100;
  silent = false;
  music: HTMLMediaElement[] = [];
}

/** ZEGO's engine as its documentation says that it behaves, without a server. */
export class FakeZego {
  readonly asked: string[] = [];
  /** Who sends into each room. */
  readonly senders = new Map<string, string[]>();
  readonly sent = new Map<string, FakeLocalStream>();
  refusal: { code: number } | undefined;
  destroyed = false;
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
    return new MediaStream([madeTrack('audio'), madeTrack('video')]);
  }
  stopPlayingStream(streamID: string) {
    this.asked.push(`stop ${streamID}`);
  }

  async createZegoStream({
    camera,
    custom,
  }: {
    camera?: { video: unknown };
    custom?: { video: { source: MediaStream } };
  }) {
    if (custom) return new FakeLocalStream(custom.video.source.getTracks());
    return new FakeLocalStream([madeTrack('audio'), ...(camera?.video ? [madeTrack('video')] : [])]);
  }
  async replaceTrack({ tracks }: FakeLocalStream, track: MediaStreamTrack) {
    tracks.splice(
      tracks.findIndex(({ kind }) => kind === track.kind),
      1,
      track,
    );
  }
  destroyStream({ tracks }: FakeLocalStream) {
    for (const track of tracks) track.stop();
  }
  startPublishingStream(id: string, stream: FakeLocalStream) {
    this.asked.push(`publish ${id}${stream.silent || stream.volume === 0 ? ' silently' : ''}`);
    this.sent.set(id, stream);
    return true;
  }
  stopPublishingStream(id: string) {
    this.sent.delete(id);
  }
  async setCaptureVolume(stream: FakeLocalStream, volume: number) {
    stream.volume = volume;
  }
  mutePublishStreamAudio(stream: FakeLocalStream, silent: boolean) {
    stream.silent = silent;
  }
  mutePublishStreamVideo() {}
  async enableVideoCaptureDevice(_stream: FakeLocalStream, on: boolean) {
    this.asked.push(`camera ${on}`);
  }
  startMixingAudio(stream: FakeLocalStream, players: HTMLMediaElement[]) {
    stream.music.push(...players);
  }
  stopMixingAudio(stream: FakeLocalStream) {
    stream.music = [];
  }
}
