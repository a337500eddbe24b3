import { LocalAudioTrack, type LocalParticipant, LocalVideoTrack, type TrackPublishOptions } from 'livekit-client';

/**
 * One sound or picture of ours on its way into a room. The client switches on whatever it is given, and off whatever loses
 * its device: here it follows its person's switch and nothing else.
 */
export class SentTrack {
  private readonly sent: LocalAudioTrack | LocalVideoTrack;
  private on: boolean;
  /** The room doesn't have it yet, and hears of switches only once it is entered. */
  private isNew = true;

  constructor(private track: MediaStreamTrack) {
    this.on = track.enabled;
    this.sent = track.kind === 'video' ? new LocalVideoTrack(track) : new LocalAudioTrack(track);
    // The client ends what it can't send in time. Whoever has opened a device closes it.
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

  /** Another camera or microphone takes the place of this one, perhaps before the room has it. */
  async replace(track: MediaStreamTrack): Promise<void> {
    this.track = track;
    await this.update();
  }

  /** For what was changed while it was on its way. */
  async update(): Promise<void> {
    const { sent, track } = this;
    if (!this.isPublished) return;
    if (sent.mediaStreamTrack !== track) {
      // The client would switch it on.
      if (this.isNew && !track.enabled) await this.switch(false);
      await sent.replaceTrack(track);
    }
    this.isNew = false;
    await this.switch(this.on);
  }
}
