import { LivePreparation } from './live_preparation.ts';

export class AudioPreparation extends LivePreparation {
  protected publish(): Promise<boolean> {
    return this.live.publishing.publishAudio(this.title);
  }
}
