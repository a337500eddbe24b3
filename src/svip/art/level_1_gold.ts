import type { Painter } from '../../toolkit/painting.tsx';
import { edge, type Trim, trim } from './bubble_trims.ts';
import { faint, fullTurn, rhombus, star, stroke, strokeSoftly, svipSteps } from './canvas_tools.ts';
import { arc, levelRing } from './portrait_rings.ts';
import { stillGround } from './still_layers.ts';

/** A golden ring with an amethyst at the bottom, and a violet line and a highlight running around it. */
const goldenRing: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const gold = '#e6c578';
    levelRing(gold, 1).paint(context, width, height, 0);
    const [x, y] = [width / 2, height / 2];
    const radius = 0.45 * Math.min(width, height);
    const from = fullTurn * progress;
    stroke(context, arc(x, y, radius + 1.8, from, 0.7 * Math.PI), 1, '#9c55d3');
    strokeSoftly(context, arc(x, y, radius, from + 0.7, 0.55), 1.8, 1.3, '#ffefc3');
    const stone = rhombus(x, y + radius, 0.055 * width);
    context.fillStyle = '#c690ff';
    context.fill(stone);
    stroke(context, stone, 0.7, gold);
  },
};

/** A golden border with a light running around it and three small stars. */
const starTrim: Trim = trim(0.8, (context, outline, progress, size) => {
  const gold = '#e9c87d';
  stillGround(context, 'star', (ground) =>
    edge(ground, outline, size(0.8, 1.05), [gold, '#8b579f', faint(gold, 0.6), gold]),
  );
  outline.run(context, progress, 0.13, () => strokeSoftly(context, outline.path, 1.8, 2, '#ffeab4'));
  context.fillStyle = faint(gold, 0.8);
  context.fill(star(...outline.at(progress), 2.5));
  const [x, y] = [outline.width - size(6, 8), 0.47 * outline.height];
  const swell = Math.sin(fullTurn * progress);
  context.fillStyle = gold;
  context.fill(star(x, y, size(3 + 0.8 * swell, 4.5 + 1.2 * swell)));
  context.fillStyle = '#d6a0ff';
  context.fill(star(x - 3, y + size(9, 13), size(1.2, 1.8)));
});

/** The emblem is the middle part of a picture. */
export const goldArt = {
  emblem: { picture: '/assets/orvik/svip/chat-1-ornament.png', zoom: 2.4 },
  ornament: undefined,
  portrait: goldenRing,
  trim: starTrim,
};
