import { LocalAudioTrack, type LocalParticipant, LocalVideoTrack, type TrackPublishOptions } from 'livekit-client';

/**
 * One of our tracks that is sent to a room. LiveKit's client enables every track that it publishes, and mutes those
 * that lose their device. This class makes it follow only the host's switch.
 */
export class SentTrack {
  private readonly sent: LocalAudioTrack | LocalVideoTrack;
  private on: boolean;

  constructor(private track: MediaStreamTrack) {
    this.on = track.enabled;
    this.sent = track.kind === 'video' ? new LocalVideoTrack(track) : new LocalAudioTrack(track);
    // The client stops tracks that it fails to publish in time. `LocalMedia` owns them and stops them itself.
    this.sent.stop = () => {};
  }

  get isPublished(): boolean {
    return this.sent.sender !== undefined;
  }

  async publish(participant: LocalParticipant, options: TrackPublishOptions): Promise<void> {
    if (!this.on) await this.sent.mute();
    await participant.publishTrack(this.sent, options);
  }

  async switch(on: boolean): Promise<void> {
    this.on = on;
    await (on ? this.sent.unmute() : this.sent.mute());
  }

  /** Sends another camera or microphone instead, also if this one isn't published yet. */
  async replace(track: MediaStreamTrack): Promise<void> {
    this.track = track;
    await this.update();
  }

  /** Applies what was changed while the track was being published. */
  async update(): Promise<void> {
    const { sent, track } = this;
    if (!this.isPublished) return;
    if (sent.mediaStreamTrack !== track) {
      // The client enables a track that it replaces. If the host switched off before the room was joined, `switch`
      // hasn't been called yet.
      if (!track.enabled) await this.switch(false);
      await sent.replaceTrack(track);
    }
    await this.switch(this.on);
  }
}
