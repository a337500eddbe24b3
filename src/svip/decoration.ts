import type { RefObject } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { useWorn } from '../people/worn_outfit.ts';
import type { ShopBubbleLook } from './shop_bubble_looks.ts';

type Benefit = 'title' | 'nickname' | 'privateBubble' | 'invitationCard' | 'profileCard' | 'chatEmoji' | 'audioTheme';

/**
 * What a user's membership shows, and their chat bubble from the shop. All fields are missing for users without either.
 * Lists only contain `level` and `benefits`.
 */
export interface SvipDecoration {
  level?: number;
  benefits?: Readonly<Partial<Record<Benefit, boolean>>>;
  /** The level whose style the user wears; 0 for none. */
  styleLevel?: number;
  /** The styles of single places in lives. A missing level means `styleLevel`. */
  appearance?: {
    frameLevel?: number;
    bubbleLevel?: number;
    arrivalLevel?: number;
    showAvatarFrame?: boolean;
    showLiveBubble?: boolean;
    showEntrance?: boolean;
    /** When the entrance expires. */
    arrivalExpiresAt?: number;
  };
  shopBubble?: ShopBubbleLook;
}

/** Returns what a user shows now, without expired parts. Returns the same object until something changes. */
export function useSvipDecoration(api: OrvikApi, userId: string, element?: RefObject<Element | null>): SvipDecoration {
  return useWorn(api, userId, ({ decoration }) => decoration, element);
}

export interface Membership {
  /** 0 to 10; 0 if the user isn't a member. */
  level: number;
  /** Shows the level beside the name. */
  hasTitle: boolean;
  /** Shows the name in the level's colour. */
  hasNickname: boolean;
}

export function membershipOf(decoration: SvipDecoration): Membership {
  const level = Math.min(Math.max(decoration.level ?? 0, 0), 10);
  const { title = false, nickname = false } = decoration.benefits ?? {};
  return { level, hasTitle: level > 0 && title, hasNickname: level > 0 && nickname };
}
