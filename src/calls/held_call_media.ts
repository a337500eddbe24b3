import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { MediaCaptureLock } from '../media/capture/capture_lock.ts';
import { WebRtcCallMedia } from './call_media.ts';
import type { ChatCall } from './chat_call.ts';

/** Lets go of camera and microphone, because a call (with or without a picture) needs them. */
export type MediaRelease = (video: boolean) => Promise<void>;

export type CreateCallMedia = (api: OrvikApi, callId: string, video: boolean) => WebRtcCallMedia;

/** A device that shows the running call outside of the app too, and lets people answer and hang up there. */
export interface CallDevice {
  /** The call that it shows. */
  readonly shownId: string | undefined;
  /** Whether the person has rejected or ended this call there. */
  hasEnded(id: string): boolean;
  /** `current`: the call still wants its media. Never fails. */
  show(call: ChatCall, current: () => boolean): Promise<void>;
  /** The shown call still runs. */
  touch(): void;
  hide(): void;
  dispose(): void;
}

const onSharedScreen = {
  start: 'Encerre o compartilhamento de tela antes de iniciar uma chamada.',
  accept: 'Encerre o compartilhamento de tela antes de atender.',
  resume: 'Encerre o compartilhamento de tela antes de retomar a chamada.',
};

/** What keeps a call from the microphone at the moment. To be asked before anybody is called, answered or silenced. */
export function captureObstacle(step: keyof typeof onSharedScreen): string | undefined {
  if (MediaCaptureLock.screenOwner) return onSharedScreen[step];
  return MediaCaptureLock.audioRoomOwner && 'Saia do microfone da sala de áudio antes de falar em uma chamada.';
}

/** Takes microphone and camera for a call from those who have them, and gives them back. */
export class HeldCallMedia {
  device: CallDevice | undefined;
  media: WebRtcCallMedia | undefined;
  /** This device carries the call; another one of the same person may do that too. */
  wanted = false;

  private connecting = false;
  private readonly releases = new Set<MediaRelease>();

  constructor(
    private readonly api: OrvikApi,
    private readonly changed: (media: WebRtcCallMedia) => void,
    private readonly create: CreateCallMedia = (api, id, video) => new WebRtcCallMedia(api, id, video),
  ) {}

  /** Whoever may hold microphone or camera registers how they let go. Gives the function that ends it. */
  register(release: MediaRelease): () => void {
    this.releases.add(release);
    return () => this.releases.delete(release);
  }

  /** Whoever has microphone or camera on this page lets go, one after another. */
  async giveWay(video: boolean, current = () => true): Promise<void> {
    for (const release of [...this.releases]) {
      await release(video);
      if (!current()) return;
    }
  }

  /** `current`: this call still wants its media. */
  async prepare({ id, video }: ChatCall, current: () => boolean): Promise<void> {
    if (!this.media) {
      const obstacle = captureObstacle('start');
      if (obstacle) throw connectionFailure(obstacle);
      await this.giveWay(video, current);
      if (!current()) return;
    }
    // A call that is answered meanwhile asks for them a second time.
    this.media ??= this.open(id, video);
    await this.media.prepare();
  }

  private open(id: string, video: boolean): WebRtcCallMedia {
    const media = this.create(this.api, id, video);
    if (!MediaCaptureLock.acquireCall(media)) {
      media.close();
      throw connectionFailure(captureObstacle('start')!);
    }
    media.addListener(() => this.changed(media));
    return media;
  }

  async connect(call: ChatCall, current: () => boolean): Promise<void> {
    if (this.connecting || !current()) return;
    this.connecting = true;
    try {
      await this.prepare(call, current);
      // The device may only be asked when the microphone is allowed. Nobody waits for it to hear the other one.
      if (current()) await Promise.all([this.device?.show(call, current), this.media?.connect()]);
    } finally {
      if (current()) this.connecting = false;
    }
  }

  release(): void {
    const { media } = this;
    this.device?.hide();
    this.wanted = false;
    this.connecting = false;
    this.media = undefined;
    if (!media) return;
    media.close();
    MediaCaptureLock.releaseCall(media);
  }
}
