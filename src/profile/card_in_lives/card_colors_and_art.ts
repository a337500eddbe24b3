/** Only for cards: these colours are easier to read on their art than the usual colours of the levels. */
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

/** Levels above ten look like level ten. */
const known = (level: number) => Math.min(Math.max(level, 1), accents.length);

export function levelAccent(level: number): string {
  return accents[known(level) - 1]!;
}

/** The art behind the card, with a ring for the portrait. On narrow cards its ornaments are closer together. */
export function levelArt(level: number, narrow: boolean): string {
  return `/assets/orvik/profile_cards/svip-${known(level)}${narrow ? '-narrow' : ''}.png`;
}
