import type { WebRtcCallMedia } from '../calls/call_media.ts';
import { Notifier } from '../toolkit/notifier.ts';

/** A fake of a call's camera, microphone and connection. */
export class FakeCallMedia extends Notifier {
  error: string | undefined;
  hasJoined = false;
  hasConnected = false;
  isElsewhere = false;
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

  join(): void {
    this.hasJoined = true;
    this.notify();
  }

  fail(error: string): void {
    this.error = error;
    this.notify();
  }

  /** For controllers that create the media of each call. Adds each created fake to `made`. */
  static factory(made: FakeCallMedia[]): () => WebRtcCallMedia {
    return () => {
      const media = new FakeCallMedia();
      made.push(media);
      return media as unknown as WebRtcCallMedia;
    };
  }
}
