import type { OrvikApi } from '../data/api.ts';
import { ApiFailure, connectionFailure, failureOf } from '../data/api_failure.ts';
import { type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { type LoadOptions, ServerState } from '../data/server_state.ts';
import { tr } from '../i18n/locale.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import type { SessionController } from '../session/session_controller.ts';
import { additions, PurchaseKeys, type ShopAction } from '../shop/purchase_keys.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { markInFlight } from '../wallet/idempotency_keys.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { WornFrame } from './worn_frame.ts';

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

interface Catalog {
  readonly frames: readonly AvatarFrame[];
  readonly balance: bigint;
  readonly progress: Progress;
}

class FrameCatalog extends ServerState<Catalog> {
  protected override readonly hidesQuietFailures = true;

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível carregar as molduras.'));
  }

  acceptResponse(response: JsonMap): void {
    this.accept(this.parse(response));
  }

  setBalance(balance: bigint | undefined): void {
    if (!this.value || balance === undefined || balance === this.value.balance) return;
    this.value = { ...this.value, balance };
    this.notify();
  }

  protected async read(): Promise<Catalog> {
    return this.parse(await this.api.request('GET', '/frames'));
  }

  private parse(response: JsonMap): Catalog {
    const before = this.value?.frames ?? [];
    const { liveMinutes, liveDays, giftDiamonds } = jsonMap(response.progress);
    return {
      frames: jsonList(response.items).map((item) => {
        const frame = new AvatarFrame({ ...jsonMap(item) });
        // Reuses the old object of an unchanged frame, so that its card isn't rendered again.
        return before.find((known) => known.isSame(frame)) ?? frame;
      }),
      balance: jsonAmount(response.balance),
      progress: {
        liveMinutes: Math.floor(Number(liveMinutes)) || 0,
        liveDays: jsonInt(liveDays),
        giftDiamonds: jsonAmount(giftDiamonds),
      },
    };
  }
}

const noProgress: Progress = { liveMinutes: 0, liveDays: 0, giftDiamonds: 0n };

/** All frames, and what the signed-in user can do with them: buy, claim and wear. */
export class FrameCollection extends Notifier {
  /** The frame that is being bought, claimed or put on. Only one action runs at a time. */
  busyFrameId: string | undefined;

  private readonly api;
  private readonly userId: string;
  private readonly catalog: FrameCatalog;
  private readonly wornFrame: WornFrame;
  private readonly isSameSession: () => boolean;
  private readonly keys: PurchaseKeys;
  private readonly showOutcome: ReturnType<typeof outcomeSnackBar>;
  private readonly unsubscribe: () => void;
  private disposed = false;

  constructor(
    session: SessionController,
    keysOf = (userId: string) => new PurchaseKeys('frames', session.api.base, userId),
  ) {
    super();
    this.api = session.api;
    this.isSameSession = this.api.watchSession();
    this.userId = session.user?.id ?? '';
    this.keys = keysOf(this.userId);
    this.showOutcome = outcomeSnackBar(this.api, this);
    this.catalog = new FrameCatalog(this.api);
    this.wornFrame = new WornFrame(this.api, this.userId, () => {
      if (appLifecycle.state === 'resumed' && this.busyFrameId === undefined) void this.load();
    });
    for (const state of [this.catalog, this.wornFrame]) state.subscribe(() => this.notify());
    // After a recharge, the collection isn't reloaded while the sheet of a frame covers it.
    const wallet = SharedWallet.of(this.api);
    this.unsubscribe = wallet.subscribe(() => this.catalog.setBalance(wallet.balance(this.userId)));
  }

  /** Undefined until the catalog is loaded. */
  get frames(): readonly AvatarFrame[] | undefined {
    return this.catalog.value?.frames;
  }

  get balance(): bigint {
    return this.catalog.value?.balance ?? 0n;
  }

  get progress(): Progress {
    return this.catalog.value?.progress ?? noProgress;
  }

  /** The frame that other users see. */
  get worn(): AvatarFrame | undefined {
    return this.wornFrame.value ?? undefined;
  }

  get wornFailed(): boolean {
    return this.wornFrame.failure !== undefined;
  }

  get loading(): boolean {
    return this.catalog.loading || this.wornFrame.loading;
  }

  /** Why the last load or action failed. */
  get error(): ApiFailure | undefined {
    return this.catalog.failure;
  }

  listed(section: FrameSection): readonly AvatarFrame[] {
    return this.frames?.filter(isListed[section]) ?? [];
  }

  async load({ quiet = false }: LoadOptions = {}): Promise<void> {
    if (this.disposed || (quiet && this.loading)) return;
    if (!quiet) this.wornFrame.value = undefined;
    await this.catalog.load({ quiet });
    this.keys.settleArrived(this.frames ?? []);
    // After the catalog, because the first request for it gives a new user a frame.
    if (!this.disposed) await this.wornFrame.load({ quiet });
  }

  /** Never rejects; `error` has the reason of a failure. */
  async act(frame: AvatarFrame, action: FrameAction): Promise<void> {
    if (this.busyFrameId !== undefined) return;
    this.busyFrameId = frame.id;
    this.catalog.failure = undefined;
    this.notify();
    let requestKey: string | undefined;
    try {
      if (action !== 'equip') requestKey = await this.keys.keyFor(frame, action);
      // Another tab may have bought it since this page was loaded. The user must not pay twice by mistake.
      if (requestKey && action === 'purchase' && (await this.hasArrived(requestKey))) {
        return this.finish(frame, action);
      }
      if (!this.isSameSession()) return;
      const path = `/frames/${encodeURIComponent(frame.id)}/${action}`;
      const request = () => this.api.request('POST', path, { body: bodyOf(frame, action, requestKey) });
      const response = await (requestKey ? markInFlight(requestKey, request) : request());
      if (requestKey) this.keys.settle(requestKey);
      if (!this.isSameSession()) return;
      this.acceptResponse(response);
      this.finish(frame, action);
    } catch (error) {
      if (this.isSameSession()) await this.explain(error, frame, action, requestKey);
      else if (requestKey && isFinalRefusal(error)) this.keys.settle(requestKey);
    } finally {
      this.busyFrameId = undefined;
      this.notify();
    }
  }

  dispose(): void {
    this.disposed = true;
    this.unsubscribe();
    this.catalog.dispose();
    this.wornFrame.dispose();
    this.clearListeners();
  }

  /** Called even if the page was left meanwhile, because pictures and balance appear everywhere. */
  private finish(frame: AvatarFrame, action: FrameAction): void {
    OutfitCache.invalidate();
    if (action === 'purchase') void SharedWallet.of(this.api).load(this.userId);
    // The snack bar covers the button that puts the new frame on, so it has that button too.
    const wear = { label: tr('Usar no perfil'), onPress: () => void this.act(frame, 'equip') };
    showSnackBar(tr(successes[action]), action === 'equip' || frame.equipped ? {} : { action: wear });
    // Quiet, because an error of this reload would look as if the action had failed. Running loads are dropped: they
    // started before the change.
    this.catalog.cancelLoad();
    this.wornFrame.cancelLoad();
    if (action === 'equip') this.wornFrame.value = undefined;
    void this.load({ quiet: true });
  }

  private async explain(error: unknown, frame: AvatarFrame, action: FrameAction, requestKey?: string): Promise<void> {
    const refused = isFinalRefusal(error);
    if (refused && requestKey) this.keys.settle(requestKey);
    if (!refused || (error instanceof ApiFailure && error.code === 'FRAME_OFFER_CHANGED')) {
      const hasArrived = await this.hasArrived(requestKey).catch(() => false);
      if (!this.isSameSession()) return;
      const isWorn = action === 'equip' && this.frames?.find(({ id }) => id === frame.id)?.equipped;
      // Only the response was lost.
      if (hasArrived || isWorn) return this.finish(frame, action);
    }
    const failure = failureOf(error, 'Não foi possível concluir. Tente novamente.');
    this.catalog.failure = failure;
    this.showOutcome(`${frame.name}: ${failure.message}`);
  }

  /** Reloads the collection, and returns whether it contains the order with this key. */
  private async hasArrived(requestKey: string | undefined): Promise<boolean> {
    const response = await this.api.request('GET', '/frames');
    return this.isSameSession() && this.acceptResponse(response).some((key) => key === requestKey);
  }

  /** Accepts a response, and returns the keys of orders that it shows as done. */
  private acceptResponse(response: JsonMap): readonly string[] {
    this.catalog.acceptResponse(response);
    return this.keys.settleArrived(this.frames ?? []);
  }
}

function bodyOf({ price, durationDays }: AvatarFrame, action: FrameAction, requestKey: string | undefined): JsonMap {
  if (action === 'equip') return {};
  if (action === 'claim') return { requestKey };
  return { requestKey, expectedPrice: String(price), expectedDurationDays: durationDays ?? null };
}
