import { type RefObject, useEffect, useMemo } from 'react';
import type { OrvikApi } from '../data/api.ts';
import type { SvipDecoration } from '../svip/decoration.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { callAt } from '../toolkit/call_at.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { useSelect } from '../toolkit/use_select.ts';
import type { AvatarFrame } from './avatar_frame.ts';
import { isSameOutfit, noDecoration, type Outfit } from './outfit.ts';
import { OutfitCache } from './outfit_cache.ts';

/** How often visible users are loaded again. `cacheTime` in outfit_cache.ts must be shorter. */
const refreshInterval = 30_000;
const batchDelay = 2_000;

/** What a user wears now. Notifies when it changes, also when a part of it expires. */
export class WornOutfit extends Notifier {
  private outfit: Outfit | undefined;
  private readonly loads = new StaleGuard();
  private stopAwaitingEnd = () => {};

  constructor(
    private readonly api: OrvikApi,
    /** Empty for users who show nothing: hidden ones, and people in a demo. */
    readonly userId: string,
  ) {
    super();
    this.outfit = OutfitCache.known(api, userId)?.outfit;
  }

  get frame(): AvatarFrame | undefined {
    const frame = this.outfit?.frame;
    return frame?.enabled && !frame.expired ? frame : undefined;
  }

  /** What membership and chat bubble show. */
  get decoration(): SvipDecoration {
    return this.outfit?.decoration ?? noDecoration;
  }

  /** Updates the outfit until the returned function is called. Polls only while `isVisible` returns true. */
  watch(isVisible: () => boolean): () => void {
    if (!this.userId) return () => {};
    watched.set(this, isVisible);
    if (watched.size === 1) startRefreshing();
    // In a busy chat, users appear many times a second. Those in the cache are refreshed together.
    if (OutfitCache.known(this.api, this.userId)) {
      this.awaitEnd();
      scheduleBatch();
    } else void this.load();
    return () => {
      watched.delete(this);
      if (watched.size === 0) stopRefreshing();
      this.loads.end();
      this.stopAwaitingEnd();
    };
  }

  async load(): Promise<void> {
    if (appLifecycle.state !== 'resumed') return;
    const isCurrent = this.loads.begin();
    const outfit = await OutfitCache.load(this.api, this.userId);
    if (isCurrent()) this.accept(outfit);
  }

  /** Takes a change from the cache without a request. */
  readCache(): void {
    const known = OutfitCache.known(this.api, this.userId);
    if (!known) return;
    // The response to an earlier request would be stale.
    this.loads.end();
    this.accept(known.outfit);
  }

  private accept(outfit: Outfit | undefined): void {
    const isNews = !isSameOutfit(outfit, this.outfit);
    if (isNews) this.outfit = outfit;
    this.awaitEnd();
    if (isNews) this.notify();
  }

  private awaitEnd(): void {
    this.stopAwaitingEnd();
    this.stopAwaitingEnd = callAt(this.outfit?.nextEnd(Date.now()) ?? Infinity, () => {
      OutfitCache.forget(this.api, this.userId);
      this.notify();
      void this.load();
    });
  }
}

/** Subscribes to a part of what a user wears. Polls only while `element` is visible, or always without an element. */
export function useWorn<T>(
  api: OrvikApi,
  userId: string,
  select: (worn: WornOutfit) => T,
  element?: RefObject<Element | null>,
): T {
  const worn = useMemo(() => new WornOutfit(api, userId), [api, userId]);
  useEffect(() => worn.watch(() => element?.current?.checkVisibility() ?? !element), [worn, element]);
  return useSelect(worn, select);
}

/**
 * The outfits of all users on the page, with a function that tells whether each is visible. They are refreshed
 * together, so that they share requests.
 */
const watched = new Map<WornOutfit, () => boolean>();
let stopRefreshing = () => {};
let batchTimer: ReturnType<typeof setTimeout> | undefined;

function loadAll(): void {
  for (const worn of watched.keys()) void worn.load();
}

function loadVisible(): void {
  for (const [worn, isVisible] of watched) if (isVisible()) void worn.load();
}

function applyUpdate(): void {
  for (const worn of watched.keys()) if (worn.userId === OutfitCache.news.value?.userId) worn.readCache();
}

function scheduleBatch(): void {
  batchTimer ??= setTimeout(() => {
    batchTimer = undefined;
    loadVisible();
  }, batchDelay);
}

function startRefreshing(): void {
  const timer = setInterval(loadVisible, refreshInterval);
  const endings = [
    OutfitCache.revision.subscribe(loadAll),
    OutfitCache.news.subscribe(applyUpdate),
    appLifecycle.subscribe(loadAll),
  ];
  stopRefreshing = () => {
    clearInterval(timer);
    clearTimeout(batchTimer);
    batchTimer = undefined;
    for (const end of endings) end();
  };
}
