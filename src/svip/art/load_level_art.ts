import type { Painter } from '../../toolkit/painting.tsx';
import type { Trim } from './bubble_trims.ts';
import { OnDemand } from './on_demand.ts';

/** The painted parts of a level. */
export interface LevelArt {
  /** In the chip with the level. */
  emblem: Painter;
  /** Beside the name. */
  ornament: Painter;
  /** The frame over a portrait, with an opening for the picture. */
  portrait: Painter;
  /** The border around a chat bubble. */
  trim: Trim;
}

/** Painter settings that are needed before the art is loaded, if they differ from those of the plain art. */
export type PainterSettings = Pick<Painter, 'margin' | 'overhang' | 'steps'>;

/** For parts that extend beyond their box or have their own number of steps. */
export interface ArtSettings {
  portrait?: PainterSettings;
  trim?: { compact: PainterSettings; regular: PainterSettings };
}

/**
 * Returns a painter that loads its art when it is first shown, and uses `plain` until then. The returned object stays
 * the same, so the art repaints without rendering React.
 */
export function latePainter<Art>(
  art: OnDemand<Art>,
  choose: (art: Art) => Painter | undefined,
  plain: Painter,
  settings: PainterSettings = {},
): Painter {
  const { margin, overhang, steps } = { ...plain, ...settings };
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

/** The lazily loaded art of a level. Showing one part loads all of them. */
export function lateArt(load: () => Promise<Partial<LevelArt>>, plain: LevelArt, settings: ArtSettings = {}): LevelArt {
  const art = new OnDemand(load);
  return {
    emblem: latePainter(art, ({ emblem }) => emblem, plain.emblem),
    ornament: latePainter(art, ({ ornament }) => ornament, plain.ornament),
    portrait: latePainter(art, ({ portrait }) => portrait, plain.portrait, settings.portrait),
    trim: {
      compact: latePainter(art, ({ trim }) => trim?.compact, plain.trim.compact, settings.trim?.compact),
      regular: latePainter(art, ({ trim }) => trim?.regular, plain.trim.regular, settings.trim?.regular),
      around: (size, words) =>
        latePainter(
          art,
          ({ trim }) => trim?.around?.(size, words) ?? trim?.[size],
          plain.trim[size],
          settings.trim?.[size],
        ),
    },
  };
}
