import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonMap, jsonText } from '../data/json.ts';
import type { SvipDecoration } from '../svip/decoration.ts';
import { findShopBubble } from '../svip/shop_bubble_looks.ts';
import { AvatarFrame } from './avatar_frame.ts';

/** Always the same object, so that components aren't rendered again. */
export const noDecoration: SvipDecoration = {};

/**
 * What a user wears: a picture frame, the styles of their SVIP membership, and a chat bubble from the shop. The
 * back-end sends all three in one object, with the fields of the frame at the top. Each part expires on its own.
 */
export class Outfit {
  /** May have expired. */
  readonly frame: AvatarFrame;
  private shown: { decoration: SvipDecoration; until: number } | undefined;

  constructor(readonly json: JsonMap) {
    this.frame = new AvatarFrame(json);
  }

  /** What membership and chat bubble show now. Returns the same object until a part of the outfit expires. */
  get decoration(): SvipDecoration {
    const now = Date.now();
    if (!this.shown || now >= this.shown.until) {
      this.shown = { decoration: decorationAt(this.json, now), until: this.nextEnd(now) };
    }
    return this.shown.decoration;
  }

  /** Whether a part of it hasn't expired. With a disabled frame, nothing is worn. */
  get isWorn(): boolean {
    const { svip, chatBubble } = this.json;
    const now = Date.now();
    const { enabled, expired } = this.frame;
    return (
      enabled &&
      (!expired || lasts(readInstant(jsonMap(svip).expiresAt), now) || isBubbleWorn(jsonMap(chatBubble), now))
    );
  }

  /** When the next part expires: frame, chat bubble, membership or one of its styles. Infinity if none does. */
  nextEnd(now: number): number {
    const { expiresAt, svip, chatBubble } = this.json;
    const member = jsonMap(svip);
    const { frameExpiresAt, bubbleExpiresAt } = jsonMap(member.appearance);
    const ends = [
      expiresAt,
      jsonMap(chatBubble).expiresAt,
      member.expiresAt,
      member.styleExpiresAt,
      frameExpiresAt,
      bubbleExpiresAt,
    ];
    return Math.min(...ends.flatMap((end) => readInstant(end) ?? []).filter((end) => end > now));
  }
}

export function isSameOutfit(one: Outfit | undefined, other: Outfit | undefined): boolean {
  return one === other || JSON.stringify(one?.json) === JSON.stringify(other?.json);
}

function decorationAt({ svip, chatBubble }: JsonMap, now: number): SvipDecoration {
  const bubble = jsonMap(chatBubble);
  const shopBubble = isBubbleWorn(bubble, now) ? findShopBubble(jsonText(bubble.id)) : undefined;
  const member = jsonMap(svip);
  if (!lasts(readInstant(member.expiresAt), now)) return shopBubble ? { shopBubble } : noDecoration;

  const styleEnd = readInstant(member.styleExpiresAt);
  const appearance = jsonMap(member.appearance);
  const frameEnd = readInstant(appearance.frameExpiresAt) ?? styleEnd;
  const bubbleEnd = readInstant(appearance.bubbleExpiresAt) ?? styleEnd;
  return {
    ...readLevelAndBenefits(member),
    shopBubble,
    styleLevel: lasts(styleEnd, now) ? jsonInt(member.styleLevel) : 0,
    appearance: {
      frameLevel: readLevel(appearance.frameLevel),
      bubbleLevel: readLevel(appearance.bubbleLevel),
      arrivalLevel: readLevel(appearance.arrivalLevel),
      showAvatarFrame: appearance.showAvatarFrame !== false && lasts(frameEnd, now),
      showLiveBubble: appearance.showLiveBubble !== false && lasts(bubbleEnd, now),
      showEntrance: appearance.showEntrance !== false,
      arrivalExpiresAt: readInstant(appearance.arrivalExpiresAt),
    },
  };
}

/** Reads the part of a membership that lists contain, too. */
export function readLevelAndBenefits(json: unknown): SvipDecoration {
  const { level, benefits } = jsonMap(json);
  const granted = Object.entries(jsonMap(benefits)).map(([name, value]) => [name, value === true]);
  return { level: jsonInt(level), benefits: Object.fromEntries(granted) };
}

const readLevel = (value: unknown) => (value === undefined || value === null ? undefined : jsonInt(value));

const isBubbleWorn = ({ permanent, expiresAt }: JsonMap, now: number) =>
  permanent === true || lasts(readInstant(expiresAt), now);

const lasts = (end: number | undefined, now: number) => end !== undefined && end > now;
