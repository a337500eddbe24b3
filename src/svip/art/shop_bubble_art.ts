/*
 * Draws the animated picture of a shop bubble, either alone or at the right end of a bubble with
 * its border. `shopBubbleArt` creates three painters for a look on first use, and they share one
 * film sheet. A bubble is painted from back to front: the border, the atmosphere for one special
 * id, then the frame for the current progress. All movement is calculated from `progress`, so the
 * painters here keep no state between frames.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import type { ShopBubbleLook } from '../shop_bubble_looks.ts';
import { bubbleCorner } from './bubble_trims.ts';
import { blend, type Canvas, faint, fullTurn, pulse, withStops } from './canvas_tools.ts';
import { FilmSheet } from './film_sheet.ts';
import { RoundedOutline } from './rounded_outline.ts';

/** The width of the art at the right end of a bubble, in pixels. */
const artStrip = { compact: 29, regular: 37 };
/** The number of frames in the sheet. */
const steps = 45;
const frameHeight = 320;
/** The art is small in chats, and a sheet of full size would need 14 MB of memory. */
const kept = 0.625;

const bat = new Path2D('M-7-3Q-4-1-3 2L-1 0 0 2 1 0 3 2Q4-1 7-3 3-3 1-1L0-2-1-1Q-3-3-7-3Z');

interface ShopBubbleArt {
  /** Only the picture. */
  picture: Painter;
  /** The whole bubble including its border. */
  compact: Painter;
  regular: Painter;
}

/**
 * Keyed by the id alone, so a second look with the same id gets the painters of the first.
 * Components receive the same painter objects on each render.
 */
const arts = new Map<string, ShopBubbleArt>();

export function shopBubbleArt(look: ShopBubbleLook): ShopBubbleArt {
  const known = arts.get(look.id) ?? createArt(look);
  arts.set(look.id, known);
  return known;
}

function createArt(look: ShopBubbleLook): ShopBubbleArt {
  const { id } = look;
  const address = `/assets/orvik/bubbles/${id}`;
  // Without a frame width the sheet is skipped in each painter: `picture` paints nothing, while a
  // bubble still gets its border.
  const sheet =
    look.frameWidth === undefined
      ? undefined
      : new FilmSheet({
          frames: `${address}-frames.png`,
          poster: `${address}-poster.png`,
          count: steps,
          width: look.frameWidth,
          height: frameHeight,
          kept,
        });
  // Passed on without its sheet, so it has to work without `this`.
  const onChange = sheet?.onChange;
  const isEnchanted = id === 'halloween-premium';
  const bubble = (corner: number, strip: number): Painter => ({
    steps,
    onChange,
    paint(context, width, height, progress) {
      const outline = new RoundedOutline(width, height, 0.5, corner);
      context.strokeStyle = blend(...look.border, pulse(progress));
      context.lineWidth = 1;
      context.stroke(outline.path);
      if (isEnchanted) paintAtmosphere(context, outline, progress, strip);
      // Rises from 0 to 2 pixels at half of the loop and returns to 0, so the picture doesn't jump
      // when the loop restarts.
      const lift = isEnchanted ? 2 * Math.abs(Math.sin(Math.PI * progress)) : 0;
      sheet?.draw(context, progress, { x: width - strip - 1, y: 1 - lift, width: strip, height: height - 2 });
    },
  });
  return {
    picture: {
      steps,
      onChange,
      paint: (context, width, height, progress) => sheet?.draw(context, progress, { x: 0, y: 0, width, height }),
    },
    compact: bubble(bubbleCorner.compact, artStrip.compact),
    regular: bubble(bubbleCorner.regular, artStrip.regular),
  };
}

/** Rising embers and bats behind the pumpkin. */
function paintAtmosphere(
  context: Canvas,
  { path, width, height }: RoundedOutline,
  progress: number,
  strip: number,
): void {
  context.save();
  context.clip(path);
  const [x, y] = [width - strip / 2, height / 2];
  const glow = context.createRadialGradient(x, y, 0, x, y, strip / 2);
  context.fillStyle = withStops(glow, [faint('#dc92ff', 0.13), faint('#dc92ff', 0)]);
  context.fillRect(width - strip, 0, strip, height);
  for (let i = 0; i < 6; i++) {
    const age = (progress + 0.167 * i) % 1;
    const isOdd = i % 2 === 1;
    // Is 0 at both ends of an ember's life, which hides its jump from the top back to the bottom.
    const light = Math.sin(Math.PI * age) * (0.35 + 0.3 * Math.abs(Math.sin(3 * Math.PI * age)));
    context.fillStyle = faint(isOdd ? '#e9baff' : '#ffdc94', light);
    context.beginPath();
    // There are four columns. In a strip of 29 pixels they are 5.25 apart, and the last two embers
    // reuse the first two.
    const left = width - 4 - ((i % 4) * (strip - 8)) / 4 - 2 * age;
    context.arc(left, height - 3 - age * Math.min(36, height - 6), isOdd ? 0.6 : 0.9, 0, fullTurn);
    context.fill();
  }
  for (let i = 0; i < 2; i++) {
    const age = (progress + 0.5 * i) % 1;
    context.save();
    context.translate(width - 0.52 * strip + 3 * Math.sin(fullTurn * age), 8 + (height - 17) * age);
    // Flaps the wings by squeezing the height to between 0.55 and 1 of its size, six times per
    // pass.
    context.scale(0.65, 0.65 * (0.55 + 0.45 * Math.abs(Math.sin(3 * fullTurn * age))));
    context.fillStyle = faint('#dfb3ff', 0.18 + 0.2 * Math.sin(Math.PI * age));
    context.fill(bat);
    context.restore();
  }
  context.restore();
}
