import type { OrvikApi } from '../data/api.ts';
import { Latest } from '../toolkit/latest.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { appLifecycle } from '../toolkit/visibility.ts';
import type { AvatarFrame } from './avatar_frame.ts';
import { FrameAvatars, frameExpiryTimerDelay } from './frame_avatars.ts';

const refreshTime = 30_000;
const gatherTime = 2_000;

/** The frame that one person wears right now. It notifies when that changes, also when the frame runs out. */
export class WornFrame extends Notifier {
  private worn: AvatarFrame | undefined;
  private readonly loads = new Latest();
  private expiryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly api: OrvikApi,
    private readonly userId: string,
  ) {
    super();
    this.worn = FrameAvatars.known(api, userId)?.frame;
  }

  get frame(): AvatarFrame | undefined {
    return this.worn?.enabled && !this.worn.expired ? this.worn : undefined;
  }

  /** Keeps it true until the returned function is called. Out of sight it isn't asked about again. */
  watch(isInSight: () => boolean): () => void {
    watched.set(this, isInSight);
    if (watched.size === 1) startRefreshing();
    // In a busy chat somebody comes into view many times a second: those who are known are asked about together.
    if (FrameAvatars.known(this.api, this.userId)) gather();
    else void this.load();
    return () => {
      watched.delete(this);
      if (watched.size === 0) stopRefreshing();
      this.loads.end();
      clearTimeout(this.expiryTimer);
    };
  }

  async load(): Promise<void> {
    if (appLifecycle.state !== 'resumed') return;
    const current = this.loads.begin();
    const frame = await FrameAvatars.load(this.api, this.userId);
    if (!current()) return;
    this.worn = frame;
    clearTimeout(this.expiryTimer);
    if (frame?.expiresAt !== undefined && !frame.expired) this.awaitExpiry(frame.expiresAt);
    this.notify();
  }

  private awaitExpiry(expiresAt: number): void {
    this.expiryTimer = setTimeout(
      () => {
        if (expiresAt > Date.now()) return this.awaitExpiry(expiresAt);
        FrameAvatars.forget(this.api, this.userId);
        this.worn = undefined;
        this.notify();
      },
      frameExpiryTimerDelay(expiresAt, Date.now()),
    );
  }
}

/** Every frame on show, with whether it can be seen. They are refreshed together, so that they share their requests. */
const watched = new Map<WornFrame, () => boolean>();
let stopRefreshing = () => {};
let gatherTimer: ReturnType<typeof setTimeout> | undefined;

function loadAll(): void {
  for (const frame of watched.keys()) void frame.load();
}

function loadSeen(): void {
  for (const [frame, isInSight] of watched) if (isInSight()) void frame.load();
}

function gather(): void {
  gatherTimer ??= setTimeout(() => {
    gatherTimer = undefined;
    loadSeen();
  }, gatherTime);
}

function startRefreshing(): void {
  const timer = setInterval(loadSeen, refreshTime);
  const endings = [FrameAvatars.revision.addListener(loadAll), appLifecycle.addListener(loadAll)];
  stopRefreshing = () => {
    clearInterval(timer);
    clearTimeout(gatherTimer);
    gatherTimer = undefined;
    for (const end of endings) end();
  };
}
