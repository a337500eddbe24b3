/**
 * Frames for portraits, on a field of 200 by 200. The picture shows through a hole in the middle, 124 across; the
 * ornaments reach from there to the edge.
 */
const svg = (definitions: string, ...parts: string[]) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200" width="200" height="200"><defs>${definitions}</defs>${parts.join('')}</svg>`;

const fade = (id: string, ...colours: string[]) =>
  `<linearGradient id="${id}" x2="1" y2="1">${colours
    .map((colour, index) => `<stop offset="${index / (colours.length - 1)}" stop-color="${colour}"/>`)
    .join('')}</linearGradient>`;

const ring = (radius: number, width: number, paint: string) =>
  `<circle cx="100" cy="100" r="${radius}" fill="none" stroke="${paint}" stroke-width="${width}"/>`;

/** The same shape at several places around the middle; it is drawn as it looks at the top. */
const around = (angles: number[], shape: (index: number) => string) =>
  angles.map((angle, index) => `<g transform="rotate(${angle} 100 100)">${shape(index)}</g>`).join('');

/** A golden ring between laurels, with a crown. */
function goldCrown(): string {
  const leaf = (side: number) =>
    `<path transform="translate(100 25) rotate(${side * 62})" d="M0 9C-7 2-7-8 0-15 7-8 7 2 0 9z" fill="url(#g)" stroke="#8a5716" stroke-width="1"/>`;
  const leaves = [104, 120, 136, 152, 168];
  return svg(
    fade('g', '#fff3bf', '#eab54b', '#a8651c') + fade('r', '#ffd9e4', '#e5386d', '#8d1640'),
    ring(67.5, 13, '#7d4a12'),
    ring(67.8, 10, 'url(#g)'),
    ring(64, 1.6, '#fff7d8'),
    around(leaves, () => leaf(-1)),
    around(
      leaves.map((angle) => -angle),
      () => leaf(1),
    ),
    '<path d="M68 44L61 10l19 14L100 3l20 21 19-14-7 34c-21-7-43-7-64 0z" fill="url(#g)" stroke="#8a5716" stroke-width="2" stroke-linejoin="round"/>',
    '<path d="M69 38c20-6 42-6 62 0" fill="none" stroke="#fff7d8" stroke-width="2.4"/>',
    '<g fill="#fff3bf" stroke="#8a5716" stroke-width="1.2"><circle cx="61" cy="10" r="4"/><circle cx="100" cy="5" r="4.6"/><circle cx="139" cy="10" r="4"/></g>',
    '<path d="M100 16l7 9-7 10-7-10z" fill="url(#r)" stroke="#ffe3ec" stroke-width="1"/>',
    '<circle cx="100" cy="171" r="8" fill="url(#r)" stroke="#fff3bf" stroke-width="2.4"/>',
  );
}

/** Cherry blossoms on a branch that closes to a ring. */
function sakura(): string {
  const blossom = (size: number) =>
    `<g transform="translate(100 28) scale(${size})">${[0, 72, 144, 216, 288]
      .map(
        (turn) =>
          `<path transform="rotate(${turn})" d="M0 0C-9-5-9-15-3.4-18L0-14.5 3.4-18C9-15 9-5 0 0z" fill="url(#p)" stroke="#e56f9d" stroke-width=".8"/>`,
      )
      .join('')}<circle r="3.6" fill="#fff2b8"/><circle r="1.6" fill="#d8476f"/></g>`;
  const petal = '<path d="M100 26c-6 4-6 11 0 14 6-3 6-10 0-14z" fill="#ffc4da" stroke="#e98db2" stroke-width=".8"/>';
  const sizes = [1.15, 0.85, 1, 0.7, 1.1, 0.8, 0.95];
  return svg(
    fade('b', '#8d5a54', '#5a3036') + fade('p', '#fff3f8', '#ffa9ca'),
    ring(66, 10, '#4a262c'),
    ring(66, 7.4, 'url(#b)'),
    ring(63.6, 1.3, '#c99089'),
    around([78, 96, 158, 250, 284], () => petal),
    around([-52, -28, -4, 22, 118, 142, 214], (index) => blossom(sizes[index]!)),
  );
}

/** A comet's orbit between stars. */
function constellation(): string {
  const star = (size: number) =>
    `<path transform="translate(100 ${size > 0.9 ? 17 : 24}) scale(${size})" d="M0-15C1.6-4 4-1.6 15 0 4 1.6 1.6 4 0 15-1.6 4-4 1.6-15 0-4-1.6-1.6-4 0-15z" fill="#fff" stroke="#b79bff" stroke-width="1"/>`;
  const sizes = [1, 0.55, 0.75, 0.5, 0.95, 0.5, 0.7, 0.45];
  return svg(
    fade('s', '#7be7ff', '#8d6bff', '#ff8fd4'),
    `<g opacity=".35">${ring(69, 17, 'url(#s)')}</g>`,
    ring(66, 9, 'url(#s)'),
    ring(66, 1.6, '#ffffff'),
    '<ellipse cx="100" cy="100" rx="94" ry="72" transform="rotate(-28 100 100)" fill="none" stroke="url(#s)" stroke-width="2.4" stroke-dasharray="150 30 90 24"/>',
    around([28, 62, 96, 138, 206, 238, 284, 330], (index) => star(sizes[index]!)),
  );
}

export const frameArt: Record<string, () => string> = { 'gold-crown': goldCrown, sakura, constellation };
