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
  /** From before the last time that everything known was dropped: it only serves where there is no answer. */
  readonly revision: number;
  readonly answer: Promise<WornDecoration>;
  /** The answer, once it is there. */
  known?: { readonly frame: WornDecoration };
  /** An older one. */
  readonly before?: Entry['known'];
}

type Lookup = PromiseWithResolvers<WornDecoration>;

const caches = new WeakMap<OrvikApi, Map<string, Entry>>();
/** Lookups that wait for others to travel with. */
const gathered = new WeakMap<OrvikApi, Map<string, Lookup>>();

function cacheOf(api: OrvikApi): Map<string, Entry> {
  const cache = caches.get(api) ?? new Map<string, Entry>();
  caches.set(api, cache);
  return cache;
}

/** What is known of this user and wasn't dropped since. */
function entryOf(api: OrvikApi, userId: string): Entry | undefined {
  const entry = cacheOf(api).get(userId);
  return entry?.revision === FrameAvatars.revision.value ? entry : undefined;
}

function entryWith(frame: WornDecoration): Entry {
  const revision = FrameAvatars.revision.value;
  return { at: Date.now(), revision, answer: Promise.resolve(frame), known: { frame } };
}

function keep(cache: Map<string, Entry>, userId: string, entry: Entry): void {
  if (cache.size >= keptUsers && !cache.has(userId)) cache.delete(cache.keys().next().value!);
  cache.set(userId, entry);
}

/**
 * The decorations that people wear, for every picture of them on the screen. The questions of one moment go out in one
 * request, and an answer serves everybody for 25 seconds.
 */
export const FrameAvatars = {
  /** Grows whenever everything known was dropped: whoever shows a frame asks again. */
  revision: new ValueNotifier(0),
  /** Whom the last news is about; a new object for each. */
  news: new ValueNotifier<{ readonly userId: string } | undefined>(undefined),

  /** Never fails: without an answer people wear what they wore before. */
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
      revision: FrameAvatars.revision.value,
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

  /** The latest answer about this user, however old, without asking; nothing when there was none yet. */
  known(api: OrvikApi, userId: string): { readonly frame: WornDecoration } | undefined {
    return entryOf(api, userId)?.known;
  },

  /** Takes over what a room has told about somebody, unless it is known already. */
  prime(api: OrvikApi, userId: string, frame: WornDecoration): void {
    if (!userId || gathered.get(api)?.has(userId)) return;
    if (!entryOf(api, userId)) keep(cacheOf(api), userId, entryWith(stillWorn(frame)));
  },

  /**
   * What a live tells about somebody while it runs is newer than any answer: whoever shows them hears of it. It may be
   * the bare frame; membership and chat bubble then stay as they were.
   */
  tell(api: OrvikApi, userId: string, frame: JsonMap | undefined): void {
    const known = FrameAvatars.known(api, userId);
    if (!known) FrameAvatars.prime(api, userId, frame && new AvatarFrame(frame));
    if (!known || gathered.get(api)?.has(userId)) return;
    const before = known.frame?.json ?? {};
    const told: Record<string, unknown> = { ...frame };
    for (const part of ['svip', 'chatBubble']) if (!(part in told) && before[part]) told[part] = before[part];
    const shown = stillWorn(Object.keys(told).length > 0 ? new AvatarFrame(told) : undefined);
    if (sameLooks(shown, known.frame)) return;
    keep(cacheOf(api), userId, entryWith(shown));
    FrameAvatars.news.value = { userId };
  },

  forget(api: OrvikApi, userId: string): void {
    const entry = entryOf(api, userId);
    if (entry) keep(cacheOf(api), userId, { ...entry, revision: -1 });
  },

  /** For everything after which the signed-in user may wear something else. */
  invalidate(): void {
    FrameAvatars.revision.value++;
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
    // What people have paid for doesn't vanish with a weak line: they go on wearing what they wore.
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

/** A frame that has run out still carries its wearer's membership or chat bubble. */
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

/** When the next thing that somebody wears runs out: their frame, chat bubble, membership or one of its styles. */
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

/** How long a timer waits for an end, at most a day: whoever is early waits again. */
export function frameExpiryTimerDelay(expiresAt: number, now: number): number {
  return Math.min(Math.max(expiresAt - now, 0), oneDay);
}
