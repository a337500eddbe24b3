import { maxOutfitsPerRequest } from '../../contract/request_limits.ts';
import type { OrvikApi } from '../data/api.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { ValueNotifier } from '../toolkit/notifier.ts';
import { isSameOutfit, Outfit } from './outfit.ts';

const batchDelay = 20;
const cacheTime = 25_000;
const maxCachedUsers = 200;

interface Entry {
  readonly at: number;
  /** An entry from before the last `invalidate()` is stale. It is only used if the next request fails. */
  readonly revision: number;
  readonly response: Promise<Outfit | undefined>;
  /** The resolved response. */
  known?: { readonly outfit: Outfit | undefined };
  /** The response before this one, in case this one fails. */
  readonly before?: Entry['known'];
}

type Lookup = PromiseWithResolvers<Outfit | undefined>;

const caches = new WeakMap<OrvikApi, Map<string, Entry>>();
/** Lookups that wait to be sent together. */
const pendingLookups = new WeakMap<OrvikApi, Map<string, Lookup>>();

function cacheOf(api: OrvikApi): Map<string, Entry> {
  const cache = caches.get(api) ?? new Map<string, Entry>();
  caches.set(api, cache);
  return cache;
}

/** Returns the user's entry unless it was invalidated. */
function entryOf(api: OrvikApi, userId: string): Entry | undefined {
  const entry = cacheOf(api).get(userId);
  return entry?.revision === OutfitCache.revision.value ? entry : undefined;
}

function entryWith(outfit: Outfit | undefined): Entry {
  const revision = OutfitCache.revision.value;
  return { at: Date.now(), revision, response: Promise.resolve(outfit), known: { outfit } };
}

function keep(cache: Map<string, Entry>, userId: string, entry: Entry): void {
  if (cache.size >= maxCachedUsers && !cache.has(userId)) cache.delete(cache.keys().next().value!);
  cache.set(userId, entry);
}

/**
 * Loads and caches what users wear, for every picture of them on the screen. Lookups at the same time are sent in one
 * request, and a response is fresh for 25 seconds.
 */
export const OutfitCache = {
  /** Increases with every `invalidate()`. Visible users are then loaded again. */
  revision: new ValueNotifier(0),
  /** The user whose outfit `update()` has changed. Always a new object, so that listeners are notified. */
  news: new ValueNotifier<{ readonly userId: string } | undefined>(undefined),

  /** Never rejects. If the request fails, users keep their last known outfit. */
  load(api: OrvikApi, userId: string): Promise<Outfit | undefined> {
    const entry = entryOf(api, userId);
    if (entry && Date.now() - entry.at < cacheTime) return entry.response;

    const lookups = pendingLookups.get(api) ?? new Map<string, Lookup>();
    pendingLookups.set(api, lookups);
    const waiting = lookups.get(userId);
    if (waiting) return waiting.promise;
    const lookup: Lookup = Promise.withResolvers();
    lookups.set(userId, lookup);
    if (lookups.size === 1) setTimeout(() => void requestOutfits(api, lookups), batchDelay);

    const cache = cacheOf(api);
    const last = cache.get(userId);
    const next: Entry = {
      at: Date.now(),
      revision: OutfitCache.revision.value,
      response: lookup.promise,
      known: entry?.known,
      before: last?.known ?? last?.before,
    };
    void lookup.promise.then((outfit) => {
      next.known = { outfit };
    });
    keep(cache, userId, next);
    return next.response;
  },

  /** Returns the last response for this user without sending a request. It may be old, but not stale. */
  known(api: OrvikApi, userId: string): { readonly outfit: Outfit | undefined } | undefined {
    return entryOf(api, userId)?.known;
  },

  /** Adds an outfit from a room's data, unless the cache already has one for this user. */
  prime(api: OrvikApi, userId: string, outfit: Outfit | undefined): void {
    if (!userId || pendingLookups.get(api)?.has(userId)) return;
    if (!entryOf(api, userId)) keep(cacheOf(api), userId, entryWith(stillWorn(outfit)));
  },

  /**
   * Stores a change that a running live has sent, and notifies the visible pictures of this user. `outfit` may lack
   * membership and chat bubble: then the known ones stay.
   */
  update(api: OrvikApi, userId: string, outfit: Outfit | undefined): void {
    const known = OutfitCache.known(api, userId);
    if (!known) OutfitCache.prime(api, userId, outfit);
    if (!known || pendingLookups.get(api)?.has(userId)) return;
    const before = known.outfit?.json ?? {};
    const told: JsonMap = { ...outfit?.json };
    for (const part of ['svip', 'chatBubble']) if (!(part in told) && before[part]) told[part] = before[part];
    const shown = stillWorn(Object.keys(told).length > 0 ? new Outfit(told) : undefined);
    if (isSameOutfit(shown, known.outfit)) return;
    keep(cacheOf(api), userId, entryWith(shown));
    OutfitCache.news.value = { userId };
  },

  /** Makes the user's entry stale, as `invalidate()` does with all. */
  forget(api: OrvikApi, userId: string): void {
    const entry = entryOf(api, userId);
    if (entry) keep(cacheOf(api), userId, { ...entry, revision: OutfitCache.revision.value - 1 });
  },

  /** Call this after anything that may change what the signed-in user wears. */
  invalidate(): void {
    OutfitCache.revision.value++;
  },
};

async function requestOutfits(api: OrvikApi, lookups: Map<string, Lookup>): Promise<void> {
  const batch = [...lookups].slice(0, maxOutfitsPerRequest);
  for (const [userId] of batch) lookups.delete(userId);
  if (lookups.size > 0) setTimeout(() => void requestOutfits(api, lookups), batchDelay);
  let frames: JsonMap;
  try {
    const ids = batch.map(([userId]) => encodeURIComponent(userId)).join(',');
    frames = jsonMap((await api.request('GET', `/users/frames?ids=${ids}`)).frames);
  } catch {
    // Users have paid for what they wear, so a failed request doesn't remove it.
    for (const [userId, { resolve }] of batch) {
      const { known, before } = cacheOf(api).get(userId) ?? {};
      resolve(stillWorn((known ?? before)?.outfit));
    }
    return;
  }
  for (const [userId, { resolve }] of batch) {
    const outfit = lookUp(frames, userId);
    resolve(stillWorn(isJsonMap(outfit) ? new Outfit(outfit) : undefined));
  }
}

const stillWorn = (outfit: Outfit | undefined) => (outfit?.isWorn ? outfit : undefined);
