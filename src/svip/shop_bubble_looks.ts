import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../data/json.ts';

/** How a bought bubble looks; its border pulses between two colours. */
export interface ShopBubbleLook {
  id: string;
  /** Source text of its name. */
  label: string;
  /** From left to right. */
  surface: readonly [string, string, string];
  border: readonly [string, string];
  glow: string;
  /** Milliseconds of a round. */
  round: number;
  /** Its art moves, and has frames so many pixels wide; without it the art is a still picture. */
  frameWidth?: number;
}

const looks: readonly ShopBubbleLook[] = [
  {
    id: 'golden-dragon',
    label: 'Dragão dourado',
    surface: ['#29171d', '#3f1f14', '#211117'],
    border: ['#bb793d', '#ffd996'],
    glow: 'rgb(255 174 75 / 12%)',
    round: 3_000,
    frameWidth: 187,
  },
  {
    id: 'halloween-simple',
    label: 'Halloween',
    surface: ['#382044', '#24142f', '#472240'],
    border: ['#ad6dc8', '#f0baf9'],
    glow: 'rgb(188 107 232 / 12%)',
    round: 5_000,
  },
  {
    id: 'halloween-premium',
    label: 'Halloween encantado',
    surface: ['#452248', '#21102d', '#4c1f42'],
    border: ['#ad6dc8', '#f0baf9'],
    glow: 'rgb(188 107 232 / 24%)',
    round: 3_000,
    frameWidth: 225,
  },
];

const find = (id: string) => looks.find((look) => look.id === id);

/** A newer service may sell more of them: an unknown one looks like the first. */
export const shopBubbleLook = (id: string): ShopBubbleLook => find(id) ?? looks[0]!;

/** The bubble in a decoration. */
export const shopBubbleId = (decoration: JsonMap): string => jsonText(jsonMap(decoration.shopBubble).id) ?? '';

/** Whether somebody's lines stand in a bubble from the shop at this moment. */
export function hasShopBubble(decoration: JsonMap): boolean {
  const { permanent, expiresAt } = jsonMap(decoration.shopBubble);
  return (
    find(shopBubbleId(decoration)) !== undefined && (permanent === true || (readInstant(expiresAt) ?? 0) > Date.now())
  );
}

/** Source text; whoever shows it translates it. */
export const shopBubbleLabel = (decoration: JsonMap): string => shopBubbleLook(shopBubbleId(decoration)).label;
