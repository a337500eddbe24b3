type Colors = readonly [
  /** For frames, surfaces, entrances and profile cards. */
  color: string,
  name: string,
  /** Left and right end of the background, border and text. */
  chip: readonly string[],
  /** The bubble's background from left to right. */
  surface: readonly [string, string, string],
  /** The text in the bubble. */
  text?: string,
];

/** The first entry is level 1. `LevelLook` in `level_looks.ts` describes the colours. */
export const levelColors: readonly Colors[] = [
  ['#d7ae80', '#ffe4b0', ['#5a325f', '#241334', '#ceaa68', '#ffd98c'], ['#2b173ef0', '#130c21e5', '#231335e5']],
  ['#65d2e1', '#9aeaff', ['#1c537d', '#0b2347', '#82dfff', '#d4f7ff'], ['#102850f0', '#081426ee', '#103348ee']],
  ['#66e5a2', '#b4fad0', ['#176541', '#082d25', '#bfe9ad', '#e4ffd5'], ['#0b382af0', '#071b18ee', '#124132ee']],
  ['#8ebcff', '#bceaff', ['#24569a', '#15294e', '#bceeff', '#e4f9ff'], ['#183264f0', '#0b142bee', '#182d55ee']],
  ['#c28af5', '#e7c4ff', ['#7940a3', '#351a56', '#e6beff', '#f4dfff'], ['#191234f0', '#0b0c1aee', '#21153bee']],
  ['#f27e63', '#ffcca1', ['#9a392c', '#3c151c', '#ffcb78', '#ffedc9'], ['#2e121bf0', '#140d13ee', '#391921ee']],
  [
    '#ffc96b',
    '#ffd98b',
    ['#86521e', '#372012', '#ffdf8e', '#fff0c7'],
    ['#2d2013f0', '#14100eee', '#38200eee'],
    '#ffe7b0',
  ],
  [
    '#ff86d4',
    '#ffb8e6',
    ['#922e75', '#37132f', '#ffc9ee', '#ffe8f8'],
    ['#2d142ef0', '#130d19ee', '#3c1535ee'],
    '#ffe1f5',
  ],
  [
    '#83cfff',
    '#bcefff',
    ['#275ea1', '#142a50', '#ffd494', '#e6f8ff'],
    ['#122845f0', '#0b111eee', '#142d54ee'],
    '#e1f7ff',
  ],
  [
    '#ffbd69',
    '#ffd48c',
    ['#9e2d35', '#4a101b', '#ffcc76', '#ffedd0'],
    ['#3c101af0', '#180a10ee', '#46151bee'],
    '#ffebd1',
  ],
];
