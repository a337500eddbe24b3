import { ApiFailure, failureOf } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { tr } from '../i18n/locale.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { FrameAvatars, frameExpiryTimerDelay, sameLooks } from '../people/known_frames.ts';
import type { SessionController } from '../session/session_controller.ts';
import { tellerOf } from '../session/telling_outcomes.ts';
import { additions, PurchaseKeys, type ShopAction } from '../shop/unanswered_purchases.ts';
import { Latest } from '../toolkit/latest.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { appLifecycle } from '../toolkit/visibility.ts';
import { SharedWallet } from '../wallet/balance_in_headers.ts';
import { underWay } from '../wallet/pending_keys.ts';

export type FrameSection = 'collection' | 'shop' | 'achievements';
export type FrameAction = 'equip' | ShopAction;

interface Progress {
  readonly liveMinutes: number;
  readonly liveDays: number;
  readonly giftDiamonds: bigint;
}

const isListed: Record<FrameSection, (frame: AvatarFrame) => boolean> = {
  collection: ({ owned }) => owned,
  shop: ({ source, enabled }) => source === 'shop' && enabled,
  achievements: ({ source, enabled }) => ['task', 'gift', 'rank'].includes(source) && enabled,
};

/** Source texts. */
const successes: Record<FrameAction, string> = {
  equip: 'Moldura aplicada ao seu perfil.',
  claim: additions.claim,
  purchase: additions.frames,
};

/** All frames that there are, as one signed-in person has, buys, earns and wears them. */
export class FrameCollection extends Notifier {
  /** Nothing until the catalogue is there. */
  frames: readonly AvatarFrame[] | undefined;
  balance = 0n;
  progress: Progress = { liveMinutes: 0, liveDays: 0, giftDiamonds: 0n };
  /** What others see on this person now. */
  worn: AvatarFrame | undefined;
  wornFailed = false;
  error: ApiFailure | undefined;
  loading = false;
  /** The frame with which something is being done: one at a time. */
  busyFrameId: string | undefined;

  private readonly api;
  private readonly userId: string;
  private readonly owner: string | undefined;
  private readonly keys: PurchaseKeys;
  private readonly tellElsewhere: ReturnType<typeof tellerOf>;
  private readonly loads = new Latest();
  private expiryTimer: ReturnType<typeof setTimeout> | undefined;
  private disposed = false;

  constructor(
    private readonly session: SessionController,
    keysOf = (userId: string) => new PurchaseKeys('frames', session.api.base, userId),
  ) {
    super();
    this.api = session.api;
    this.owner = session.owner;
    this.userId = session.user?.id ?? '';
    this.keys = keysOf(this.userId);
    this.tellElsewhere = tellerOf(this.api, this);
  }

  listed(section: FrameSection): readonly AvatarFrame[] {
    return this.frames?.filter(isListed[section]) ?? [];
  }

  /** Never fails. A quiet load keeps everything in sight until it has something better, and reports no failure. */
  async load({ quiet = false } = {}): Promise<void> {
    if (this.disposed || (quiet && this.loading)) return;
    const isCurrent = this.begin();
    const kept = quiet ? this.worn : undefined;
    this.loading = true;
    this.wornFailed = false;
    if (!quiet) this.error = undefined;
    this.wear(kept);
    this.notify();
    try {
      const answer = await this.api.request('GET', '/frames');
      if (!isCurrent()) return;
      this.take(answer);
      this.error = undefined;
    } catch (error) {
      if (!isCurrent()) return;
      if (!quiet) this.error = failureOf(error, 'Não foi possível carregar as molduras.');
    }
    this.notify();
    // Only now: who looks at their collection for the first time is given a frame with it.
    const answer = await this.readWorn();
    if (!isCurrent()) return;
    if (answer || !kept) {
      this.wornFailed = !answer;
      this.wear(answer?.frame);
    }
    this.loading = false;
    this.notify();
  }

  /** Never fails: what went wrong stands in `error`. */
  async act(frame: AvatarFrame, action: FrameAction): Promise<void> {
    if (this.busyFrameId !== undefined) return;
    this.busyFrameId = frame.id;
    this.error = undefined;
    this.notify();
    let requestKey: string | undefined;
    try {
      if (action !== 'equip') requestKey = await this.keys.keyFor(frame, action);
      // Another tab may have bought it since it was shown here: nobody pays again for what they don't know they have.
      if (requestKey && action === 'purchase' && (await this.hasArrived(requestKey))) {
        return this.finish(frame, action);
      }
      if (!this.isSameSession) return;
      const path = `/frames/${encodeURIComponent(frame.id)}/${action}`;
      const request = () => this.api.request('POST', path, { body: bodyOf(frame, action, requestKey) });
      const answer = await (requestKey ? underWay(requestKey, request) : request());
      if (requestKey) this.keys.settle(requestKey);
      if (!this.isSameSession) return;
      this.take(answer);
      this.finish(frame, action);
    } catch (error) {
      if (this.isSameSession) await this.explain(error, frame, action, requestKey);
      else if (requestKey && isFinalRefusal(error)) this.keys.settle(requestKey);
    } finally {
      this.busyFrameId = undefined;
      this.notify();
    }
  }

  dispose(): void {
    this.disposed = true;
    this.loads.end();
    clearTimeout(this.expiryTimer);
    this.clearListeners();
  }

  private get isSameSession(): boolean {
    return this.session.owner === this.owner;
  }

  private begin(): () => boolean {
    const isLatest = this.loads.begin();
    return () => isLatest() && this.isSameSession;
  }

  /** Also when the page was left meanwhile: pictures and balance are everywhere. */
  private finish(frame: AvatarFrame, action: FrameAction): void {
    FrameAvatars.invalidate();
    if (action === 'purchase') void SharedWallet.of(this.api).load(this.userId);
    // It lies over the button with which a new frame is put on.
    const wear = { label: tr('Usar no perfil'), onPress: () => void this.act(frame, 'equip') };
    showSnackBar(tr(successes[action]), action === 'equip' || frame.equipped ? {} : { action: wear });
    // Quiet: a failure would read as if nothing had come of it. What is being read is from before.
    this.loading = false;
    if (action === 'equip') this.wear(undefined);
    void this.load({ quiet: true });
  }

  private async explain(error: unknown, frame: AvatarFrame, action: FrameAction, requestKey?: string): Promise<void> {
    const refused = isFinalRefusal(error);
    if (refused && requestKey) this.keys.settle(requestKey);
    if (!refused || (error instanceof ApiFailure && error.code === 'FRAME_OFFER_CHANGED')) {
      const hasArrived = await this.hasArrived(requestKey).catch(() => false);
      if (!this.isSameSession) return;
      const isWorn = action === 'equip' && this.frames?.find(({ id }) => id === frame.id)?.equipped;
      // Only the answer was lost.
      if (hasArrived || isWorn) return this.finish(frame, action);
    }
    this.error = failureOf(error, 'Não foi possível concluir. Tente novamente.');
    this.tellElsewhere(`${frame.name}: ${this.error.message}`);
  }

  /** Reads the collection anew, and tells whether it shows by now what was ordered under this key. */
  private async hasArrived(requestKey: string | undefined): Promise<boolean> {
    const answer = await this.api.request('GET', '/frames');
    return this.isSameSession && this.take(answer).some((key) => key === requestKey);
  }

  /** Takes over what the service says, and gives the keys of orders that have arrived with it. */
  private take(answer: JsonMap): readonly string[] {
    const before = this.frames ?? [];
    this.frames = jsonList(answer.items).map((item) => {
      const frame = new AvatarFrame({ ...jsonMap(item) });
      // Whoever draws a frame that is as it was has nothing to do.
      return before.find((known) => sameLooks(known, frame)) ?? frame;
    });
    this.balance = jsonAmount(answer.balance);
    const { liveMinutes, liveDays, giftDiamonds } = jsonMap(answer.progress);
    this.progress = {
      liveMinutes: Math.floor(Number(liveMinutes)) || 0,
      liveDays: jsonInt(liveDays),
      giftDiamonds: jsonAmount(giftDiamonds),
    };
    return this.keys.settleArrived(this.frames);
  }

  /** Nothing when it can't be known. */
  private async readWorn(): Promise<{ frame?: AvatarFrame } | undefined> {
    try {
      const { frames } = await this.api.request('GET', `/users/frames?ids=${encodeURIComponent(this.userId)}`);
      const worn = isJsonMap(frames) ? lookUp(frames, this.userId) : undefined;
      if (worn === null) return {};
      if (!isJsonMap(worn)) return undefined;
      const frame = new AvatarFrame({ ...worn });
      const isEndless = frame.expiresAt === undefined;
      return frame.source === 'svip' && isEndless ? undefined : { frame };
    } catch {
      return undefined;
    }
  }

  private wear(frame: AvatarFrame | undefined): void {
    clearTimeout(this.expiryTimer);
    const isShown = frame?.enabled && !frame.expired;
    this.worn = !isShown ? undefined : sameLooks(frame, this.worn) ? this.worn : frame;
    const end = this.worn?.expiresAt;
    if (end === undefined) return;
    this.expiryTimer = setTimeout(
      () => {
        if (end > Date.now()) return this.wear(this.worn);
        this.worn = undefined;
        this.notify();
        if (appLifecycle.state === 'resumed' && this.busyFrameId === undefined) void this.load();
      },
      frameExpiryTimerDelay(end, Date.now()),
    );
  }
}

function bodyOf({ price, durationDays }: AvatarFrame, action: FrameAction, requestKey: string | undefined): JsonMap {
  if (action === 'equip') return {};
  if (action === 'claim') return { requestKey };
  return { requestKey, expectedPrice: String(price), expectedDurationDays: durationDays ?? null };
}
