import type { RTCDtlsTransport } from 'werift';
import { Intake, type IntakeFormat } from './intake.ts';
import type { Layer } from './layer.ts';
import type { MediaPacket } from './media_packet.ts';
import type { RelayRequest } from './relay.ts';
import type { Source, Stream, Viewer } from './stream.ts';

/** The size in bytes of the packets that a muted microphone sends every 20 ms. */
const silentPacketSize = 3;
/** How long the forwarded window must be silent before another one replaces it. */
const maxSilence = 1_000;

/** Forwards a browser's audio and video to the viewers of a stream. */
export class Publisher implements Source {
  readonly layers: readonly Layer[];
  readonly minBitrate?: number;
  private readonly isVoiceOn?: () => boolean;
  private readonly intake: Intake;

  constructor(
    private readonly stream: Stream,
    transport: RTCDtlsTransport,
    format: IntakeFormat,
    { isVoiceOn, minBitrate }: RelayRequest,
  ) {
    this.layers = format.layers;
    this.minBitrate = minBitrate;
    this.isVoiceOn = isVoiceOn;
    this.intake = new Intake(transport, format, (packet, layer) => this.forward(packet, layer));
    stream.play(this);
  }

  viewerCame(viewer: Viewer): void {
    this.requestKeyFrame(viewer);
  }

  viewerLeft(): void {}

  requestKeyFrame({ video }: Viewer): void {
    if (video?.layer) this.intake.requestKeyFrame(video.layer);
  }

  limitBitrate(bitrate: number): void {
    if (this.minBitrate) this.intake.limitBitrate(Math.max(bitrate, this.minBitrate));
  }

  close(): void {
    this.stream.end(this);
    this.intake.close();
  }

  private forward(packet: MediaPacket, layer?: Layer): void {
    // Replaced publishers keep sending until their connection is closed.
    if (!this.isHeard(packet)) return;
    for (const { audio, video } of this.stream.viewers) {
      if (!layer) audio?.forward(this, packet);
      else {
        video?.forward(layer, packet);
        if (video?.awaitsKeyFrame(layer)) this.intake.requestKeyFrame(layer);
      }
    }
  }

  private isHeard({ payload }: MediaPacket): boolean {
    const { stream, isVoiceOn } = this;
    if (!isVoiceOn) return stream.source === this;
    if (!isVoiceOn()) return false;
    const isSound = payload.length > silentPacketSize;
    if (stream.source !== this) {
      if (!isSound || !stream.source || performance.now() - stream.soundAt < maxSilence) return false;
      stream.play(this);
    }
    if (isSound) stream.soundAt = performance.now();
    return true;
  }
}
