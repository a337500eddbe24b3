/** The look of a bubble from the shop. Its border pulses between two colours. */
export interface ShopBubbleLook {
  id: string;
  /** The source text of its name. */
  label: string;
  /** The background from left to right. */
  surface: readonly [string, string, string];
  border: readonly [string, string];
  glow: string;
  /** The duration of the loop in milliseconds. */
  loopDuration: number;
  /** The width of a frame in pixels, if the art is animated. Otherwise it is a still picture. */
  frameWidth?: number;
}

const looks: readonly ShopBubbleLook[] = [
  {
    id: 'golden-dragon',
    label: 'Dragão dourado',
    surface: ['#29171d', '#3f1f14', '#211117'],
    border: ['#bb793d', '#ffd996'],
    glow: 'rgb(255 174 75 / 12%)',
    loopDuration: 3_000,
    frameWidth: 187,
  },
  {
    id: 'halloween-simple',
    label: 'Halloween',
    surface: ['#382044', '#24142f', '#472240'],
    border: ['#ad6dc8', '#f0baf9'],
    glow: 'rgb(188 107 232 / 12%)',
    loopDuration: 5_000,
  },
  {
    id: 'halloween-premium',
    label: 'Halloween encantado',
    surface: ['#452248', '#21102d', '#4c1f42'],
    border: ['#ad6dc8', '#f0baf9'],
    glow: 'rgb(188 107 232 / 24%)',
    loopDuration: 3_000,
    frameWidth: 225,
  },
];

/** Undefined for bubbles that this version of the app doesn't know. */
export const findShopBubble = (id: string | undefined): ShopBubbleLook | undefined =>
  looks.find((look) => look.id === id);

/** Newer back-ends may sell more bubbles. Unknown ones look like the first. */
export const shopBubbleLook = (id: string): ShopBubbleLook => findShopBubble(id) ?? looks[0]!;
