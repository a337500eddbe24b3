import type { Painter } from '../../toolkit/painting.tsx';
import type { Trim } from './bubble_trims.ts';
import { OnDemand } from './on_demand.ts';

/** What is drawn of a level. */
export interface LevelArt {
  /** In the chip with the level. */
  emblem: Painter;
  /** Stands beside the name. */
  ornament: Painter;
  /** Lies over a portrait, whose middle shows through. */
  portrait: Painter;
  /** Lies around a bubble. */
  trim: Trim;
}

/** What must be known of a painting before its code is there, where it differs from the plain one. */
export type Frame = Pick<Painter, 'margin' | 'overhang' | 'steps'>;

/**
 * A painter whose drawing is loaded when it is first shown; until then `plain` stands in. It is the same object before and
 * after: what shows it paints again, and React needn't hear of it.
 */
export function latePainter<Art>(
  art: OnDemand<Art>,
  choose: (art: Art) => Painter | undefined,
  plain: Painter,
  frame: Frame = {},
): Painter {
  const { margin, overhang, steps } = { ...plain, ...frame };
  let chosen: Painter | undefined;
  const painter = () => {
    chosen ??= art.value && choose(art.value);
    return chosen ?? plain;
  };
  return {
    margin,
    overhang,
    steps,
    paint: (...box) => painter().paint(...box),
    onChange(repaint) {
      if (art.value) return painter().onChange?.(repaint) ?? (() => {});
      let stop = art.onChange(() => {
        stop = painter().onChange?.(repaint) ?? (() => {});
        repaint();
      });
      return () => stop();
    },
  };
}

/** The art of a level, each piece of which comes with the others when one of them is shown. */
export function lateArt(
  load: () => Promise<Partial<LevelArt>>,
  plain: LevelArt,
  frames: { portrait?: Frame; trim?: { compact: Frame; regular: Frame } } = {},
): LevelArt {
  const art = new OnDemand(load);
  return {
    emblem: latePainter(art, ({ emblem }) => emblem, plain.emblem),
    ornament: latePainter(art, ({ ornament }) => ornament, plain.ornament),
    portrait: latePainter(art, ({ portrait }) => portrait, plain.portrait, frames.portrait),
    trim: {
      compact: latePainter(art, ({ trim }) => trim?.compact, plain.trim.compact, frames.trim?.compact),
      regular: latePainter(art, ({ trim }) => trim?.regular, plain.trim.regular, frames.trim?.regular),
      around: (size, words) =>
        latePainter(
          art,
          ({ trim }) => trim?.around?.(size, words) ?? trim?.[size],
          plain.trim[size],
          frames.trim?.[size],
        ),
    },
  };
}
