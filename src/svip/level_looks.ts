import type { Painter } from '../toolkit/painting.tsx';
import { plainEmblem, plainOrnament, stoneEmblem } from './art/emblems.ts';

interface ChipColors {
  /** Its surface, from left to right. */
  from: string;
  to: string;
  border: string;
  text: string;
}

/** How one level of the membership looks wherever it is seen. */
export interface LevelLook {
  /** The colour of its frames, surfaces and entrances. */
  color: string;
  /** A name over something dark. */
  name: string;
  /** The chip with the level beside a name. */
  chip: ChipColors;
  /** In that chip: drawn art, or a picture of which the middle shows. */
  emblem: Painter | { picture: string; zoom: number };
  /** Stands beside the name. */
  ornament?: Painter;
}

/** What every level has until it gets art of its own. */
function level(
  color: string,
  name: string,
  [from, to, border, text]: string[],
  own: Partial<LevelLook> = {},
): LevelLook {
  const chip = { from, to, border, text } as ChipColors;
  return { color, name, chip, emblem: plainEmblem(color), ornament: plainOrnament(color), ...own };
}

/** The one place where levels get their art: what a level names here replaces the plain form. */
const looks: readonly LevelLook[] = [
  level('#d7ae80', '#ffe4b0', ['#5a325f', '#241334', '#ceaa68', '#ffd98c'], {
    emblem: { picture: '/assets/orvik/svip/chat-1-ornament.png', zoom: 2.4 },
    ornament: undefined,
  }),
  level('#65d2e1', '#9aeaff', ['#1c537d', '#0b2347', '#82dfff', '#d4f7ff'], {
    emblem: stoneEmblem({
      body: ['#bcefff', '#307dd6', '#112d69'],
      edge: '#d2f6ff',
      table: '#ecfcff',
      shade: '#7ddcf9',
    }),
    ornament: undefined,
  }),
  level('#66e5a2', '#b4fad0', ['#176541', '#082d25', '#bfe9ad', '#e4ffd5']),
  level('#8ebcff', '#bceaff', ['#24569a', '#15294e', '#bceeff', '#e4f9ff']),
  level('#c28af5', '#e7c4ff', ['#7940a3', '#351a56', '#e6beff', '#f4dfff']),
  level('#f27e63', '#ffcca1', ['#9a392c', '#3c151c', '#ffcb78', '#ffedc9']),
  level('#ffc96b', '#ffd98b', ['#86521e', '#372012', '#ffdf8e', '#fff0c7']),
  level('#ff86d4', '#ffb8e6', ['#922e75', '#37132f', '#ffc9ee', '#ffe8f8']),
  level('#83cfff', '#bcefff', ['#275ea1', '#142a50', '#ffd494', '#e6f8ff']),
  level('#ffbd69', '#ffd48c', ['#9e2d35', '#4a101b', '#ffcc76', '#ffedd0']),
];

/** A level beyond the ten looks like the nearest one. */
export function levelLook(level: number): LevelLook {
  return looks[Math.min(Math.max(level, 1), looks.length) - 1]!;
}
