import type { WebRtcCallMedia } from '../calls/call_media.ts';
import { Notifier } from '../toolkit/notifier.ts';

/** Stands for camera, microphone and connections of a call. */
export class FakeCallMedia extends Notifier {
  error: string | undefined;
  hasConnected = false;
  readonly steps: string[] = [];

  async prepare(): Promise<void> {
    this.steps.push('prepare');
  }

  async connect(): Promise<void> {
    this.steps.push('connect');
  }

  close(): void {
    this.steps.push('close');
  }

  fail(error: string): void {
    this.error = error;
    this.notify();
  }

  /** For a controller that makes the media of each call itself: all that it made stand in `made`. */
  static factory(made: FakeCallMedia[]): () => WebRtcCallMedia {
    return () => {
      const media = new FakeCallMedia();
      made.push(media);
      return media as unknown as WebRtcCallMedia;
    };
  }
}
