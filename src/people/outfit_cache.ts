import type { OrvikApi } from '../data/api.ts';
import { readInstant } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { ValueNotifier } from '../toolkit/notifier.ts';
import { AvatarFrame } from './avatar_frame.ts';

const gatherTime = 20;
const usersPerRequest = 50;
const freshTime = 25_000;
const keptUsers = 200;
const oneDay = 86_400_000;

type WornDecoration = AvatarFrame | undefined;

interface Entry {
  readonly at: number;
  /** An entry from before the last `invalidate()` is stale. It is only used if the next request fails. */
  readonly revision: number;
  readonly answer: Promise<WornDecoration>;
  /** The resolved response. */
  known?: { readonly frame: WornDecoration };
  /** The response before this one, in case this one fails. */
  readonly before?: Entry['known'];
}

type Lookup = PromiseWithResolvers<WornDecoration>;

const caches = new WeakMap<OrvikApi, Map<string, Entry>>();
/** Lookups that wait to be sent together. */
const gathered = new WeakMap<OrvikApi, Map<string, Lookup>>();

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

function entryWith(frame: WornDecoration): Entry {
  const revision = OutfitCache.revision.value;
  return { at: Date.now(), revision, answer: Promise.resolve(frame), known: { frame } };
}

function keep(cache: Map<string, Entry>, userId: string, entry: Entry): void {
  if (cache.size >= keptUsers && !cache.has(userId)) cache.delete(cache.keys().next().value!);
  cache.set(userId, entry);
}

/**
 * Loads and caches the decorations that users wear, for every picture of them on the screen. Lookups at the same time
 * are sent in one request, and a response is fresh for 25 seconds.
 */
export const OutfitCache = {
  /** Increases with every `invalidate()`. Visible frames then load again. */
  revision: new ValueNotifier(0),
  /** The user whose decoration `update()` has changed. Always a new object, so that listeners are notified. */
  news: new ValueNotifier<{ readonly userId: string } | undefined>(undefined),

  /** Never rejects. If the request fails, users keep their last known decoration. */
  load(api: OrvikApi, userId: string): Promise<WornDecoration> {
    const entry = entryOf(api, userId);
    if (entry && Date.now() - entry.at < freshTime) return entry.answer;

    const lookups = gathered.get(api) ?? new Map<string, Lookup>();
    gathered.set(api, lookups);
    const waiting = lookups.get(userId);
    if (waiting) return waiting.promise;
    const lookup: Lookup = Promise.withResolvers();
    lookups.set(userId, lookup);
    if (lookups.size === 1) setTimeout(() => void ask(api, lookups), gatherTime);

    const cache = cacheOf(api);
    const last = cache.get(userId);
    const next: Entry = {
      at: Date.now(),
      revision: OutfitCache.revision.value,
      answer: lookup.promise,
      known: entry?.known,
      before: last?.known ?? last?.before,
    };
    void lookup.promise.then((frame) => {
      next.known = { frame };
    });
    keep(cache, userId, next);
    return next.answer;
  },

  /** Returns the last response for this user, however old, without sending a request. */
  known(api: OrvikApi, userId: string): { readonly frame: WornDecoration } | undefined {
    return entryOf(api, userId)?.known;
  },

  /** Adds a frame from a room's data, unless the cache already has one for this user. */
  prime(api: OrvikApi, userId: string, frame: WornDecoration): void {
    if (!userId || gathered.get(api)?.has(userId)) return;
    if (!entryOf(api, userId)) keep(cacheOf(api), userId, entryWith(stillWorn(frame)));
  },

  /**
   * Stores a change that a running live has sent, and notifies the visible pictures of this user. `frame` may lack
   * membership and chat bubble: then the known ones stay.
   */
  update(api: OrvikApi, userId: string, frame: JsonMap | undefined): void {
    const known = OutfitCache.known(api, userId);
    if (!known) OutfitCache.prime(api, userId, frame && new AvatarFrame(frame));
    if (!known || gathered.get(api)?.has(userId)) return;
    const before = known.frame?.json ?? {};
    const told: Record<string, unknown> = { ...frame };
    for (const part of ['svip', 'chatBubble']) if (!(part in told) && before[part]) told[part] = before[part];
    const shown = stillWorn(Object.keys(told).length > 0 ? new AvatarFrame(told) : undefined);
    if (sameLooks(shown, known.frame)) return;
    keep(cacheOf(api), userId, entryWith(shown));
    OutfitCache.news.value = { userId };
  },

  forget(api: OrvikApi, userId: string): void {
    const entry = entryOf(api, userId);
    if (entry) keep(cacheOf(api), userId, { ...entry, revision: -1 });
  },

  /** Call this after anything that may change what the signed-in user wears. */
  invalidate(): void {
    OutfitCache.revision.value++;
  },
};

async function ask(api: OrvikApi, lookups: Map<string, Lookup>): Promise<void> {
  const batch = [...lookups].slice(0, usersPerRequest);
  for (const [userId] of batch) lookups.delete(userId);
  if (lookups.size > 0) setTimeout(() => void ask(api, lookups), gatherTime);
  let frames: JsonMap;
  try {
    const ids = batch.map(([userId]) => encodeURIComponent(userId)).join(',');
    frames = jsonMap((await api.request('GET', `/users/frames?ids=${ids}`)).frames);
  } catch {
    // Users have paid for their decorations, so a failed request doesn't remove them.
    for (const [userId, { resolve }] of batch) {
      const { known, before } = cacheOf(api).get(userId) ?? {};
      resolve(stillWorn((known ?? before)?.frame));
    }
    return;
  }
  for (const [userId, { resolve }] of batch) {
    const frame = lookUp(frames, userId);
    resolve(stillWorn(isJsonMap(frame) ? new AvatarFrame({ ...frame }) : undefined));
  }
}

/** Keeps an expired frame if its JSON still has a valid membership or chat bubble. */
function stillWorn(frame: WornDecoration): WornDecoration {
  if (!frame?.enabled) return undefined;
  const { svip, chatBubble } = frame.json;
  const lasts = (value: unknown) => (readInstant(jsonMap(value).expiresAt) ?? 0) > Date.now();
  const isWorn = !frame.expired || lasts(svip) || jsonMap(chatBubble).permanent === true || lasts(chatBubble);
  return isWorn ? frame : undefined;
}

export function sameLooks(one: WornDecoration, other: WornDecoration): boolean {
  return one === other || (one !== undefined && JSON.stringify(one.json) === JSON.stringify(other?.json));
}

/** When the next part of the decoration expires: frame, chat bubble, membership or one of its styles. */
export function nextEnd(frame: AvatarFrame, now: number): number | undefined {
  const { expiresAt, svip, chatBubble } = frame.json;
  const member = jsonMap(svip);
  const { frameExpiresAt, bubbleExpiresAt } = jsonMap(member.appearance);
  const ends = [
    expiresAt,
    jsonMap(chatBubble).expiresAt,
    member.expiresAt,
    member.styleExpiresAt,
    frameExpiresAt,
    bubbleExpiresAt,
  ]
    .map(readInstant)
    .filter((end) => end !== undefined && end > now);
  return ends.length > 0 ? Math.min(...(ends as number[])) : undefined;
}

/** The delay for an expiry timer. At most a day, after which the timer must be started again. */
export function frameExpiryTimerDelay(expiresAt: number, now: number): number {
  return Math.min(Math.max(expiresAt - now, 0), oneDay);
}
