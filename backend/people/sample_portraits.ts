import { coversHair, type HairStyle, hairOf } from './portrait_hair_shapes.ts';

type Top = 'crew' | 'v' | 'hoodie' | 'turtleneck' | 'shirt' | 'straps' | 'blazer';
type Extra = 'round glasses' | 'square glasses' | 'hoops' | 'studs' | 'flower' | 'headphones' | 'lashes' | 'freckles';
type Beard = 'full' | 'short' | 'moustache';
type Mouth = 'smile' | 'laugh' | 'calm';

export interface Look {
  /** From 0 (lightest) to 7 (darkest). */
  skin: number;
  hair: HairStyle;
  hairColour: string;
  top: Top;
  topColour: string;
  /** A gradient from the upper left to the lower right. */
  background: [string, string];
  scene: 'sun' | 'waves' | 'dots' | 'arch' | 'hills' | 'rays';
  mouth?: Mouth;
  beard?: Beard;
  extras?: Extra[];
}

/** Skin, shadow and cheeks. */
const skins: [string, string, string][] = [
  ['#ffe0cd', '#f3bda3', '#ff9f97'],
  ['#fbd0b2', '#eaa987', '#f98f7f'],
  ['#f0bd95', '#d99a70', '#ee8468'],
  ['#dfa376', '#c27f53', '#df7152'],
  ['#c58656', '#a3653a', '#c85f41'],
  ['#a4683f', '#824c2a', '#b04f37'],
  ['#81502f', '#63391f', '#963f2e'],
  ['#613a25', '#472818', '#7d3529'],
];

const ink = '#2b1b2a';

/** Draws a portrait as an SVG of 400 × 400. */
export function portrait(look: Look): string {
  const [from, to] = look.background;
  return [
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 400" width="400" height="400">',
    '<defs>',
    `<linearGradient id="b" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`,
    `<clipPath id="f"><path d="${head}"/></clipPath>`,
    '</defs>',
    '<path fill="url(#b)" d="M0 0h400v400H0z"/>',
    scenes[look.scene],
    `<g transform="translate(-56 -22) scale(1.28)">${figure(look)}</g>`,
    '</svg>',
  ].join('');
}

const head =
  'M143 160C143 118 166 96 200 96s57 22 57 64v24c0 20-7 36-19 48-11 11-25 18-38 18s-27-7-38-18c-12-12-19-28-19-48z';

const scenes: Record<Look['scene'], string> = {
  sun: '<circle cx="200" cy="176" r="150" fill="#fff" opacity=".2"/><circle cx="200" cy="176" r="112" fill="#fff" opacity=".14"/>',
  waves:
    '<g fill="#fff"><path opacity=".13" d="M0 130C70 90 120 170 200 130s130-50 200 0v270H0z"/><path opacity=".13" d="M0 220c60-40 130 30 200-5s140-30 200 10v175H0z"/></g>',
  dots: `<g fill="#fff" opacity=".3">${[
    [48, 60, 9],
    [104, 28, 5],
    [330, 48, 12],
    [366, 118, 6],
    [34, 160, 6],
    [352, 204, 9],
    [62, 246, 11],
    [292, 22, 4],
    [18, 98, 4],
    [378, 272, 5],
  ]
    .map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}"/>`)
    .join('')}</g>`,
  arch: '<path fill="#fff" opacity=".2" d="M64 400V190a136 136 0 01272 0v210z"/><path fill="#fff" opacity=".14" d="M96 400V194a104 104 0 01208 0v206z"/>',
  hills:
    '<circle cx="308" cy="88" r="38" fill="#fff" opacity=".42"/><path fill="#1b0b3a" opacity=".12" d="M0 260q90-110 180-20 110-130 220 10v150H0z"/><path fill="#1b0b3a" opacity=".1" d="M0 310q110-80 210-10 90-70 190 0v100H0z"/>',
  rays: `<g fill="#fff" opacity=".13">${[0, 45, 90, 135, 180, 225, 270, 315]
    .map((turn) => `<path transform="rotate(${turn + 12} 200 190)" d="M200 190L160-140h80z"/>`)
    .join('')}</g>`,
};

/** The person from the chest up, without the background. */
function figure(look: Look): string {
  const [skin, shade, blush] = skins[look.skin]!;
  const hair = hairOf(look.hair, look.hairColour);
  const extras = new Set(look.extras);
  return [
    hair.back,
    tops[look.top](look.topColour, skin, shade),
    `<path fill="${skin}" d="M143 172c-14-6-21 4-18 17s11 21 21 17zM257 172c14-6 21 4 18 17s-11 21-21 17z"/>`,
    `<path fill="${shade}" opacity=".6" d="M141 180c-7-3-10 2-9 8s5 11 10 9zM259 180c7-3 10 2 9 8s-5 11-10 9z"/>`,
    `<path fill="${skin}" d="${head}"/>`,
    `<g clip-path="url(#f)"><path fill="${shade}" opacity=".32" d="M262 90v180h-70c34-14 48-44 44-82-3-30-2-60 26-98z"/>`,
    look.beard ? beards[look.beard](hairTone(look)) : '',
    '</g>',
    `<g fill="${blush}" opacity=".38"><ellipse cx="164" cy="203" rx="12" ry="8"/><ellipse cx="236" cy="203" rx="12" ry="8"/></g>`,
    extras.has('freckles') ? freckles(shade) : '',
    eyes(look, extras.has('lashes')),
    `<path fill="none" stroke="${shade}" stroke-width="4.5" stroke-linecap="round" stroke-linejoin="round" d="M201 183c-3 8-6 13-5 16 1 2 4 3 8 2"/>`,
    mouths[look.mouth ?? 'smile'](look.skin > 4 ? '#6d1f2c' : '#b23a48'),
    hair.front,
    extras.has('round glasses') ? glasses('round') : '',
    extras.has('square glasses') ? glasses('square') : '',
    extras.has('hoops') ? earrings('M134 206a9 11 0 100 22 9 11 0 100-22M266 206a9 11 0 100 22 9 11 0 100-22') : '',
    extras.has('studs') ? studs : '',
    extras.has('flower') ? flower : '',
    extras.has('headphones') ? headphones(look.topColour) : '',
  ].join('');
}

/** The colour of brows and beard. If the person wears a hat, `hairColour` is the hat's colour. */
function hairTone(look: Look): string {
  return coversHair(look.hair) ? '#3a2320' : look.hairColour;
}

function eyes(look: Look, lashes: boolean): string {
  const brow = hairTone(look);
  return [
    `<g fill="none" stroke="${brow}" stroke-width="5.5" stroke-linecap="round"><path d="M160 163c6-6 15-7 23-3M217 160c8-4 17-3 23 3"/></g>`,
    `<g fill="${ink}"><ellipse cx="173" cy="181" rx="6.4" ry="7.6"/><ellipse cx="227" cy="181" rx="6.4" ry="7.6"/></g>`,
    '<g fill="#fff"><circle cx="175.4" cy="178" r="2.3"/><circle cx="229.4" cy="178" r="2.3"/></g>',
    lashes
      ? `<g fill="none" stroke="${ink}" stroke-width="3.6" stroke-linecap="round"><path d="M181 175c-5-5-13-5-18 2l-4-2M219 175c5-5 13-5 18 2l4-2"/></g>`
      : '',
  ].join('');
}

const mouths: Record<Mouth, (lip: string) => string> = {
  smile: (lip) =>
    `<path fill="none" stroke="${lip}" stroke-width="5" stroke-linecap="round" d="M183 217c9 10 25 10 34 0"/>`,
  laugh: (lip) =>
    `<path fill="${lip}" d="M178 213h44c1 15-9 25-22 25s-23-10-22-25z"/><path fill="#fff" d="M182 213h36c0 5-2 8-4 8h-28c-2 0-4-3-4-8z"/>`,
  calm: (lip) =>
    `<path fill="${lip}" d="M184 219c6-5 12-6 16-3 4-3 10-2 16 3-5 7-11 9-16 9s-11-2-16-9z"/><path fill="none" stroke="#2b1b2a" opacity=".35" stroke-width="2" stroke-linecap="round" d="M185 219.5c10 2.5 20 2.5 30 0"/>`,
};

const beards: Record<Beard, (colour: string) => string> = {
  full: (colour) =>
    `<path fill="${colour}" d="M140 178c8 14 12 26 24 27 12 0 22-6 36-6s24 6 36 6c12-1 16-13 24-27v80H140z"/>`,
  short: (colour) =>
    `<path fill="${colour}" opacity=".34" d="M140 184c6 12 12 22 22 23 12 0 24-5 38-5s26 5 38 5c10-1 16-11 22-23v76H140z"/>`,
  moustache: (colour) =>
    `<path fill="${colour}" d="M200 204c-8-5-22-3-29 8 10 3 22 3 29-2 7 5 19 5 29 2-7-11-21-13-29-8z"/>`,
};

function freckles(shade: string): string {
  const spots = [
    [158, 197],
    [166, 194],
    [173, 199],
    [162, 204],
    [242, 197],
    [234, 194],
    [227, 199],
    [238, 204],
    [195, 192],
    [206, 193],
  ];
  return `<g fill="${shade}">${spots.map(([x, y]) => `<circle cx="${x}" cy="${y}" r="1.9"/>`).join('')}</g>`;
}

function glasses(shape: 'round' | 'square'): string {
  const frames =
    shape === 'round'
      ? '<circle cx="173" cy="182" r="20"/><circle cx="227" cy="182" r="20"/>'
      : '<rect x="151" y="167" width="42" height="31" rx="9"/><rect x="207" y="167" width="42" height="31" rx="9"/>';
  return `<g fill="#fff" fill-opacity=".16" stroke="${ink}" stroke-width="4">${frames}<path fill="none" d="M193 180c4-4 10-4 14 0M151 179l-12-4M249 179l12-4"/></g>`;
}

function earrings(path: string): string {
  return `<path fill="none" stroke="#ffc94d" stroke-width="4" d="${path}"/>`;
}

const studs = '<g fill="#ffd76a"><circle cx="134" cy="206" r="4.5"/><circle cx="266" cy="206" r="4.5"/></g>';

const flower = `<g transform="translate(252 122)">${[0, 72, 144, 216, 288]
  .map((turn) => `<ellipse transform="rotate(${turn})" cy="-12" rx="9" ry="12" fill="#fff4f7"/>`)
  .join('')}<circle r="7" fill="#ffbf3f"/></g>`;

function headphones(colour: string): string {
  return [
    `<path fill="none" stroke="#2a2238" stroke-width="12" stroke-linecap="round" d="M132 182c-8-74 24-108 68-108s76 34 68 108"/>`,
    `<rect x="117" y="164" width="26" height="50" rx="13" fill="${colour}"/><rect x="257" y="164" width="26" height="50" rx="13" fill="${colour}"/>`,
    '<path fill="#fff" opacity=".3" d="M123 176c0-4 6-4 6 0v22c0 4-6 4-6 0zM263 176c0-4 6-4 6 0v22c0 4-6 4-6 0z"/>',
  ].join('');
}

const shoulders = 'M70 400c0-62 24-92 74-104 18-4 30-8 30-18h52c0 10 12 14 30 18 50 12 74 42 74 104z';

function neck(skin: string, shade: string): string {
  return [
    `<path fill="${skin}" d="M172 226h56v54c0 16-12 28-28 28s-28-12-28-28z"/>`,
    `<path fill="${shade}" opacity=".75" d="M172 236c16 18 40 18 56 0v20c-12 16-44 16-56 0z"/>`,
  ].join('');
}

const folds =
  '<path fill="none" stroke="#1b0b3a" opacity=".13" stroke-width="5" stroke-linecap="round" d="M116 400c0-24 2-38 8-52M284 400c0-24-2-38-8-52"/>';

const tops: Record<Top, (colour: string, skin: string, shade: string) => string> = {
  crew: (colour, skin, shade) =>
    `<path fill="${colour}" d="${shoulders}"/>${neck(skin, shade)}<path fill="none" stroke="#fff" opacity=".3" stroke-width="6" d="M165 287c6 20 18 29 35 29s29-9 35-29"/>${folds}`,
  v: (colour, skin, shade) =>
    `<path fill="${colour}" d="${shoulders}"/><path fill="${skin}" d="M168 284h64l-32 62z"/>${neck(skin, shade)}<path fill="none" stroke="#fff" opacity=".28" stroke-width="6" stroke-linejoin="round" d="M166 286l34 62 34-62"/>${folds}`,
  hoodie: (colour, skin, shade) =>
    `<path fill="${colour}" d="${shoulders}"/><path fill="${colour}" d="M136 300c-4-30 18-44 34-46l60 0c16 2 38 16 34 46-16 34-112 34-128 0z"/><path fill="#1b0b3a" opacity=".2" d="M136 300c-4-30 18-44 34-46l60 0c16 2 38 16 34 46-16 34-112 34-128 0z"/>${neck(skin, shade)}<path fill="${colour}" d="M134 296c10-6 24-8 34-14 6 26 16 38 32 38s26-12 32-38c10 6 24 8 34 14-8 36-30 52-66 52s-58-16-66-52z"/><path fill="none" stroke="#fff" opacity=".7" stroke-width="5" stroke-linecap="round" d="M180 344v34M220 344v28"/>${folds}`,
  turtleneck: (colour, skin, shade) =>
    `<path fill="${colour}" d="${shoulders}"/>${neck(skin, shade)}<path fill="${colour}" d="M166 258c18 12 50 12 68 0 4 14 5 28 4 42-22 14-54 14-76 0-1-14 0-28 4-42z"/><path fill="none" stroke="#1b0b3a" opacity=".16" stroke-width="5" stroke-linecap="round" d="M165 282c20 12 50 12 70 0"/>${folds}`,
  shirt: (colour, skin, shade) =>
    `<path fill="${colour}" d="${shoulders}"/>${neck(skin, shade)}<path fill="#fff" opacity=".9" d="M168 276l32 38-26 26-22-46zM232 276l-32 38 26 26 22-46z"/><path fill="none" stroke="#1b0b3a" opacity=".2" stroke-width="4" d="M200 316v84"/>${folds}`,
  straps: (colour, skin, shade) =>
    `<path fill="${skin}" d="${shoulders}"/>${neck(skin, shade)}<path fill="${colour}" d="M104 400c2-26 12-40 26-50l10-52 14-4-2 50c30 16 66 16 96 0l-2-50 14 4 10 52c14 10 24 24 26 50z"/>`,
  blazer: (colour, skin, shade) =>
    `<path fill="#fff" d="${shoulders}"/>${neck(skin, shade)}<path fill="${colour}" d="M70 400c0-62 24-92 74-104l22-8 34 112zM330 400c0-62-24-92-74-104l-22-8-34 112z"/><path fill="#1b0b3a" opacity=".18" d="M166 288l34 112-46-52 10-14-18-8zM234 288l-34 112 46-52-10-14 18-8z"/>`,
};
