export type HairStyle =
  | 'long'
  | 'fringe'
  | 'wavy'
  | 'bob'
  | 'bun'
  | 'ponytail'
  | 'afro'
  | 'curls'
  | 'braids'
  | 'pixie'
  | 'short'
  | 'quiff'
  | 'buzz'
  | 'locs'
  | 'bald'
  | 'hijab'
  | 'cap'
  | 'beanie';

export function coversHair(style: HairStyle): boolean {
  return style === 'hijab' || style === 'cap' || style === 'beanie';
}

interface Hair {
  /** Drawn behind the shoulders and the head. */
  back: string;
  front: string;
}

/** Hair that falls to both sides of a parting. */
const parted = 'M137 186c-6-64 18-106 66-106 46 0 68 42 60 106-8-34-26-58-55-72-18 34-42 56-71 72z';
const cropped = 'M137 178c-10-66 18-102 65-102s71 38 61 102c-3-18-8-30-17-42-26 4-64 2-90-8-10 14-16 30-19 50z';

export function hairOf(style: HairStyle, colour: string): Hair {
  const fill = (path: string) => `<path fill="${colour}" d="${path}"/>`;
  const shine = (path: string) =>
    `<path fill="none" stroke="#fff" opacity=".17" stroke-width="7" stroke-linecap="round" d="${path}"/>`;
  const balls = (points: [number, number, number][]) =>
    `<g fill="${colour}">${points.map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}"/>`).join('')}</g>`;

  switch (style) {
    case 'long':
      return {
        back: fill('M126 180c-6-74 26-112 74-112s80 38 74 112l10 142c-24 16-44 12-52-8h-64c-8 20-28 24-52 8z'),
        front: fill(parted) + shine('M158 112c8-10 18-15 30-17'),
      };
    case 'fringe':
      return {
        back: fill('M124 180c-4-74 28-112 76-112s80 38 76 112l6 134c-20 10-40 8-48-6h-68c-8 14-28 16-48 6z'),
        front:
          fill('M136 196c-10-74 16-118 64-118s74 44 64 118c-4-14-7-28-8-42-36 10-76 10-112 0-1 14-4 28-8 42z') +
          shine('M156 112c12-12 28-17 46-16'),
      };
    case 'wavy':
      return {
        back: fill(
          'M130 150c2-52 30-82 72-82 44 0 72 32 72 84 14 14 16 34 4 48 16 16 16 40 2 54 8 24-4 46-26 52-24 6-40-4-46-20h-16c-6 16-22 26-46 20-22-6-34-28-26-52-14-14-14-38 2-54-12-14-8-36 8-50z',
        ),
        front:
          fill('M136 192c-12-66 16-114 68-114 44 0 70 44 60 112-6-20-16-34-30-44-22-6-38-16-48-32-6 34-24 60-50 78z') +
          shine('M206 92c16 0 29 7 37 19'),
      };
    case 'bob':
      return {
        back: fill(
          'M122 190c-8-78 26-120 78-120s86 42 78 120c2 26 0 46-8 62-20 10-36 8-46-2h-48c-10 10-26 12-46 2-8-16-10-36-8-62z',
        ),
        front:
          fill('M135 204c-12-78 16-126 68-126 46 0 72 48 62 126-7-26-13-48-20-66-32 4-62-4-82-22-4 34-14 62-28 88z') +
          shine('M176 94c14-6 28-6 42 0'),
      };
    case 'bun':
      return {
        back: balls([[200, 58, 34]]) + fill('M134 176c-6-68 22-102 66-102s72 34 66 102z'),
        front:
          fill('M138 178c-8-62 18-98 62-98s70 36 62 98c-8-28-28-50-62-54-34 4-54 26-62 54z') +
          shine('M184 44c6-6 14-8 22-6'),
      };
    case 'ponytail':
      return {
        back: fill('M236 84c44-22 78 6 76 58-2 44-14 86-40 116-2-30-12-50-18-74s-12-66-18-100z'),
        front:
          fill('M138 180c-10-66 18-104 62-104s72 38 62 104c-4-30-20-50-44-60-34 4-62 24-80 60z') +
          shine('M160 110c8-10 20-16 34-17'),
      };
    case 'afro':
      return {
        back: balls([
          [200, 100, 68],
          [146, 116, 46],
          [254, 116, 46],
          [126, 162, 38],
          [274, 162, 38],
          [134, 204, 28],
          [266, 204, 28],
          [172, 66, 38],
          [228, 66, 38],
        ]),
        front: balls([
          [152, 124, 19],
          [176, 110, 21],
          [202, 105, 22],
          [228, 111, 20],
          [248, 125, 18],
          [141, 146, 12],
          [259, 146, 12],
        ]),
      };
    case 'curls':
      return {
        back: fill('M140 170c-4-50 20-84 60-84s64 34 60 84z'),
        front: balls([
          [146, 142, 16],
          [150, 118, 20],
          [172, 98, 23],
          [200, 90, 25],
          [228, 97, 23],
          [250, 116, 20],
          [255, 141, 15],
          [184, 118, 16],
          [212, 117, 17],
          [234, 124, 13],
        ]),
      };
    case 'braids':
      return {
        back:
          fill('M130 178c-6-70 24-106 70-106s76 36 70 106z') +
          [214, 238, 262, 286, 310, 332]
            .map(
              (y, index) =>
                `<ellipse cx="${130 - index * 2}" cy="${y - 10}" rx="${17 - index}" ry="16" fill="${colour}"/><ellipse cx="${270 + index * 2}" cy="${y - 10}" rx="${17 - index}" ry="16" fill="${colour}"/>`,
            )
            .join('') +
          '<g fill="#ffc94d"><rect x="110" y="330" width="18" height="9" rx="4"/><rect x="272" y="330" width="18" height="9" rx="4"/></g>',
        front:
          fill('M136 196c-10-70 16-116 64-116s74 46 64 116c-10-36-30-62-64-78-34 16-54 42-64 78z') +
          '<path fill="none" stroke="#fff" opacity=".14" stroke-width="4" d="M200 82v34M176 88l10 38M224 88l-10 38"/>',
      };
    case 'pixie':
      return {
        back: fill('M134 184c-8-72 22-110 68-110s74 38 64 110z'),
        front:
          fill('M136 190c-14-70 18-118 70-116 44 2 68 42 58 112-4-14-8-24-14-32-44 2-74-10-92-32-2 24-10 48-22 68z') +
          shine('M180 94c16-5 32-2 44 8'),
      };
    case 'short':
      return { back: '', front: fill(cropped) + shine('M168 96c14-7 32-8 46-3') };
    case 'quiff':
      return {
        back: '',
        front:
          fill(
            'M139 176c-10-34-8-66 10-84 10-30 48-40 78-30 28 6 46 30 40 60 4 18 1 36-5 54-3-18-8-32-18-44-30 8-62 2-84-12-12 16-18 34-21 56z',
          ) + shine('M172 82c16-10 36-11 52-3'),
      };
    case 'buzz':
      return {
        back: '',
        front: `<path fill="${colour}" opacity=".82" d="M140 168c-5-54 18-82 60-82s65 28 60 82c-3-18-8-30-16-38-28-8-60-8-88 0-8 8-13 20-16 38z"/>`,
      };
    case 'locs':
      return {
        back:
          [116, 134, 152, 248, 266, 284]
            .map(
              (x, index) =>
                `<rect x="${x - 10}" y="120" width="20" height="${[150, 178, 160, 160, 178, 150][index]}" rx="10" fill="${colour}"/>`,
            )
            .join('') + fill('M126 176c-6-72 26-108 74-108s80 36 74 108z'),
        front:
          fill('M136 186c-10-66 16-108 64-108s74 42 64 108c-6-26-18-46-34-58-20 6-42 6-62 0-16 12-26 32-32 58z') +
          '<g fill="none" stroke="#fff" opacity=".13" stroke-width="4" stroke-linecap="round"><path d="M168 94l-10 34M190 86l-2 38M212 86l2 38M234 94l10 34"/></g>',
      };
    case 'bald':
      return { back: '', front: '<path fill="#fff" opacity=".22" d="M164 124c8-12 20-18 34-18-12 6-22 14-28 24z"/>' };
    case 'hijab':
      return {
        back: fill(
          'M120 190c-8-80 28-124 80-124s88 44 80 124c0 50 16 84 30 122-50 40-170 40-220 0 14-38 30-72 30-122z',
        ),
        front:
          fill(
            'M118 190C110 108 148 64 200 64s90 44 82 126c0 44 10 78 22 104-34 44-82 52-104 52s-70-8-104-52c12-26 22-60 22-104zm32-16c-2 46 16 82 50 82s52-36 50-82c-2-36-20-58-50-58s-48 22-50 58z',
          ) +
          '<path fill="none" stroke="#1b0b3a" opacity=".15" stroke-width="6" stroke-linecap="round" d="M136 262c18 26 50 38 104 26M128 294c30 24 76 30 120 12"/>',
      };
    case 'cap':
      return {
        back: '',
        front:
          '<path fill="#2c1d1a" d="M140 178c-4-14-4-28-2-42h16c-6 12-10 26-14 42zM260 178c4-14 4-28 2-42h-16c6 12 10 26 14 42z"/>' +
          fill('M134 140c-2-48 24-78 66-78s68 30 66 78c-40-12-92-12-132 0z') +
          `<path fill="${colour}" d="M128 142c26-20 118-20 144 0 12 8 8 16-2 14-44-12-96-12-140 0-10 2-14-6-2-14z"/><path fill="#1b0b3a" opacity=".2" d="M128 142c26-20 118-20 144 0 12 8 8 16-2 14-44-12-96-12-140 0-10 2-14-6-2-14z"/><circle cx="200" cy="98" r="13" fill="#fff" opacity=".85"/>`,
      };
    case 'beanie':
      return {
        back: '',
        front:
          '<path fill="#3a2320" d="M140 176c-4-14-4-26-2-40h16c-6 12-10 24-14 40zM260 176c4-14 4-26 2-40h-16c6 12 10 24 14 40z"/>' +
          fill('M134 140c-6-56 22-88 66-88s72 32 66 88z') +
          `<rect x="126" y="122" width="148" height="32" rx="15" fill="${colour}"/><rect x="126" y="122" width="148" height="32" rx="15" fill="#fff" opacity=".2"/><circle cx="200" cy="50" r="17" fill="#fff" opacity=".9"/>`,
      };
  }
}
