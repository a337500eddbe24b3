/*
 * Carries the picture and sound of one host. A viewer wants the tracks of `hostIdentity` and
 * nothing else; a publisher wants none and sends either its camera or a screen capture. `connect`
 * takes a lease on the native audio session, opens the room, publishes if the role asks for it and
 * then reports the connection. Changes of tracks, sound or camera end in `showTracks`, which works
 * out anew what is to be seen and heard.
 */
import { connectionFailure } from '../../data/api_failure.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../audio_sessions.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import type { MediaSwitches } from '../media_transport.ts';
import { VideoTransport } from '../video_transport.ts';
import { LiveKitRoom } from './livekit_room.ts';

/** A live over a LiveKit server. */
export class LiveKitMediaTransport extends VideoTransport {
  private readonly room: LiveKitRoom;
  private lease: NativeRtcAudioLease | undefined;
  private sound = false;
  private frontCamera = true;

  constructor(client?: unknown) {
    super();
    this.room = new LiveKitRoom(
      {
        wants: (identity) => !this.config.publisher && identity === this.config.hostIdentity,
        tracksChanged: () => this.showTracks(),
        stateChanged: (state) => {
          if (state === 'lost') this.lost();
          else this.report(state);
          if (state === 'connected') void this.guarded(() => NativeRtcAudioSessions.shared.reconcile());
        },
      },
      client,
    );
  }

  async connect(config: LiveMediaConfig, { camera, frontCamera, microphone, sound }: MediaSwitches): Promise<void> {
    this.begin(config);
    this.sound = sound;
    this.frontCamera = frontCamera;
    // Refused before the lease is taken, so there is nothing to give back.
    if (config.url === '') throw connectionFailure('Esta transmissão está indisponível no momento.');
    const lease = await NativeRtcAudioSessions.shared.acquire();
    // `close` cannot release a lease that is not yet in the field, so one that arrives late is
    // released here.
    if (this.closed) return void lease.release();
    this.lease = lease;
    await this.room.connect(config.url, config.token);
    if (this.closed) return;
    await NativeRtcAudioSessions.shared.reconcile();
    if (config.publisher && !this.closed) await this.publish(camera, microphone);
    this.report('connected');
  }

  private async publish(camera: boolean, microphone: boolean): Promise<void> {
    const { room, screen } = this;
    if (!screen) {
      await room.setCamera(camera, this.frontCamera);
      // Switching the camera on can take a while; a live closed meanwhile must not open the
      // microphone.
      if (!this.closed) await room.setMicrophone(microphone);
      return;
    }
    for (const kind of ['video', 'audio']) {
      const track = screen.stream?.getTracks().find((candidate) => candidate.kind === kind);
      // The picture is required, the sound is not: a screen capture without an audio track is
      // still sent.
      if (!track && kind === 'video') throw new Error('Capture not ready');
      if (track && !this.closed) await room.send(track);
    }
    await screen.setMicrophone(microphone);
  }

  private showTracks(): void {
    if (this.closed) return;
    const { room, screen } = this;
    if (this.config.publisher) {
      // Publishers get only their own picture, never their own sound, which they would hear as an
      // echo.
      const picture = screen ? screen.stream?.getVideoTracks()[0] : room.camera;
      this.show(picture ? [picture] : []);
      return;
    }
    const tracks = room.received.map(({ track }) => track);
    // The client switches a voice on by itself when its sender does.
    for (const track of tracks) if (track.kind === 'audio') track.enabled = this.sound;
    this.show(tracks);
  }

  /**
   * Received audio tracks stay subscribed and are only disabled, so the sound can return without a
   * new subscription.
   */
  async setSound(on: boolean): Promise<void> {
    this.sound = on;
    this.showTracks();
  }

  async setMicrophone(on: boolean): Promise<void> {
    if (this.closed || !this.config.publisher) return;
    await (this.screen ?? this.room).setMicrophone(on);
  }

  async setCamera(on: boolean): Promise<void> {
    if (this.closed || !this.config.publisher || this.screen) return;
    await this.room.setCamera(on, this.frontCamera);
    this.showTracks();
  }

  override async switchCamera(front: boolean): Promise<void> {
    if (this.closed || !this.config.publisher || this.screen) return;
    await this.room.turnCamera(front);
    // Remembered only after the turn has succeeded; after a failure, the next `setCamera` still
    // asks for the former side.
    this.frontCamera = front;
    this.showTracks();
  }

  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    this.clearListeners();
    await this.clean(() => this.room.close(this.screen !== undefined));
    // Comes after the room has been closed, since the room's audio runs within this lease.
    await this.lease?.release({ nativeSessionChanged: true });
  }
}
