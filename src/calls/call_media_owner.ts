import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { MediaCaptureLock } from '../media/capture/capture_lock.ts';
import { WebRtcCallMedia } from './call_media.ts';
import type { ChatCall } from './chat_call.ts';

/** Releases the microphone for a call, and also the camera if `video` is true. */
export type MediaRelease = (video: boolean) => Promise<void>;

export type CreateCallMedia = (api: OrvikApi, callId: string, video: boolean) => WebRtcCallMedia;

/** A native app that shows the running call outside the app, where the user can answer and hang up. */
export interface CallDevice {
  /** The id of the call that it shows. */
  readonly shownId: string | undefined;
  /** Whether the user has rejected or ended this call there. */
  hasEnded(id: string): boolean;
  /** `isCurrent` becomes false when the call no longer needs its media. Never rejects. */
  show(call: ChatCall, isCurrent: () => boolean): Promise<void>;
  /** Reports that the shown call is still running. */
  touch(): void;
  hide(): void;
  dispose(): void;
}

const onSharedScreen = {
  start: 'Encerre o compartilhamento de tela antes de iniciar uma chamada.',
  accept: 'Encerre o compartilhamento de tela antes de atender.',
  resume: 'Encerre o compartilhamento de tela antes de retomar a chamada.',
};

/**
 * Returns what prevents a call from using the microphone now. Check it before calling or answering, and before muting a
 * live.
 */
export function captureObstacle(step: keyof typeof onSharedScreen): string | undefined {
  if (MediaCaptureLock.screenOwner) return onSharedScreen[step];
  const speaker = MediaCaptureLock.audioRoomOwner;
  if (!speaker) return undefined;
  return speaker.leaveSeat
    ? 'Saia do microfone da sala de áudio antes de falar em uma chamada.'
    : 'Encerre sua sala de áudio antes de falar em uma chamada.';
}

/** Takes the microphone and camera from other parts of the app for a call, and releases them afterwards. */
export class CallMediaOwner {
  device: CallDevice | undefined;
  media: WebRtcCallMedia | undefined;
  /** This page carries the call's audio and video. The user may have the call on another device instead. */
  ownsCall = false;

  private connecting = false;
  private readonly releases = new Set<MediaRelease>();

  constructor(
    private readonly api: OrvikApi,
    private readonly changed: (media: WebRtcCallMedia) => void,
    private readonly create: CreateCallMedia = (api, id, video) => new WebRtcCallMedia(api, id, video),
  ) {}

  /** Registers a function that releases the microphone and camera. Returns a function that removes it. */
  register(release: MediaRelease): () => void {
    this.releases.add(release);
    return () => this.releases.delete(release);
  }

  /** Runs all registered releases, one after another. */
  async releaseOtherMedia(video: boolean, isCurrent = () => true): Promise<void> {
    for (const release of [...this.releases]) {
      await release(video);
      if (!isCurrent()) return;
    }
  }

  /** `isCurrent` becomes false when this call no longer needs its media. */
  async prepare({ id, video }: ChatCall, isCurrent: () => boolean): Promise<void> {
    if (!this.media) {
      const obstacle = captureObstacle('start');
      if (obstacle) throw connectionFailure(obstacle);
      await this.releaseOtherMedia(video, isCurrent);
      if (!isCurrent()) return;
    }
    // Another `prepare()` may have opened the media meanwhile, if the call was answered during the wait above.
    this.media ??= this.open(id, video);
    await this.media.prepare();
  }

  private open(id: string, video: boolean): WebRtcCallMedia {
    const media = this.create(this.api, id, video);
    if (!MediaCaptureLock.acquireCall(media)) {
      media.close();
      throw connectionFailure(captureObstacle('start')!);
    }
    media.subscribe(() => this.changed(media));
    return media;
  }

  async connect(call: ChatCall, isCurrent: () => boolean): Promise<void> {
    if (this.connecting || !isCurrent()) return;
    this.connecting = true;
    try {
      await this.prepare(call, isCurrent);
      // Show the call on the device only after the microphone is allowed, and connect without waiting for that.
      if (isCurrent()) await Promise.all([this.device?.show(call, isCurrent), this.media?.connect()]);
    } finally {
      if (isCurrent()) this.connecting = false;
    }
  }

  release(): void {
    const { media } = this;
    this.device?.hide();
    this.ownsCall = false;
    this.connecting = false;
    this.media = undefined;
    if (!media) return;
    media.close();
    MediaCaptureLock.releaseCall(media);
  }
}
