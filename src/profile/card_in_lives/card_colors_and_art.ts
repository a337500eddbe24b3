/** Of the cards alone: on their art these read better than the colours that the levels have elsewhere. */
const accents = [
  '#e8c98c',
  '#83dff8',
  '#9ae4b1',
  '#9edbff',
  '#deb0ff',
  '#ffaf88',
  '#ffd27f',
  '#ffb1de',
  '#a9daff',
  '#ffd585',
];

/** A level beyond the ten looks like the nearest one. */
const known = (level: number) => Math.min(Math.max(level, 1), accents.length);

export function levelAccent(level: number): string {
  return accents[known(level) - 1]!;
}

/** What lies behind the card: a ring for the portrait, in the metal of the level. On narrow cards its ornaments stand closer. */
export function levelArt(level: number, narrow: boolean): string {
  return `/assets/orvik/profile_cards/svip-${known(level)}${narrow ? '-narrow' : ''}.png`;
}
