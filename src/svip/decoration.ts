import type { RefObject } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonMap } from '../data/json.ts';
import type { AvatarFrame } from '../people/avatar_frame.ts';
import { nextEnd } from '../people/outfit_cache.ts';
import { useWorn, type WornOutfit } from '../people/worn_outfit.ts';

const nothing: JsonMap = {};
/** Cached results, valid until the next part expires. */
const effective = new WeakMap<AvatarFrame, { until: number; shown: JsonMap }>();

/**
 * Returns what a user's membership currently shows: "level", "styleLevel", "benefits", "appearance", and the chat
 * bubble from the shop as "shopBubble". Expired parts are removed. Returns the same object until something changes.
 */
export function useSvipDecoration(api: OrvikApi, userId: string, element?: RefObject<Element | null>): JsonMap {
  return useWorn(api, userId, decorationOf, element);
}

export function decorationOf({ decoration }: Pick<WornOutfit, 'decoration'>): JsonMap {
  if (!decoration) return nothing;
  const now = Date.now();
  const known = effective.get(decoration);
  if (known && now < known.until) return known.shown;
  const shown = effectiveDecoration(decoration.json, now);
  effective.set(decoration, { until: nextEnd(decoration, now) ?? Number.POSITIVE_INFINITY, shown });
  return shown;
}

export function effectiveDecoration({ svip, chatBubble }: JsonMap, now: number): JsonMap {
  const lasts = (end: number | undefined) => end !== undefined && end > now;
  const bubble = jsonMap(chatBubble);
  const shopBubble = bubble.permanent === true || lasts(readInstant(bubble.expiresAt)) ? bubble : undefined;
  const member = jsonMap(svip);
  if (!lasts(readInstant(member.expiresAt))) return shopBubble ? { shopBubble } : nothing;

  const styleEnd = readInstant(member.styleExpiresAt);
  const appearance = jsonMap(member.appearance);
  return {
    ...member,
    shopBubble,
    styleLevel: lasts(styleEnd) ? member.styleLevel : 0,
    appearance: {
      ...appearance,
      ...(!lasts(readInstant(appearance.frameExpiresAt) ?? styleEnd) && { showAvatarFrame: false }),
      ...(!lasts(readInstant(appearance.bubbleExpiresAt) ?? styleEnd) && { showLiveBubble: false }),
    },
  };
}

export interface Membership {
  /** 0 to 10; 0 if the user isn't a member. */
  level: number;
  /** Shows the level beside the name. */
  hasTitle: boolean;
  /** Shows the name in the level's colour. */
  hasNickname: boolean;
}

/** Reads a decoration, or the part of it that lists contain: an object with "level" and "benefits". */
export function membershipOf(decoration: JsonMap): Membership {
  const level = Math.min(Math.max(jsonInt(decoration.level), 0), 10);
  const { title, nickname } = jsonMap(decoration.benefits);
  return { level, hasTitle: level > 0 && title === true, hasNickname: level > 0 && nickname === true };
}
