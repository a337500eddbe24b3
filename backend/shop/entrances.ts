import { Wardrobe } from './wardrobe.ts';

/** A car that drives in when the user enters a live. Higher levels have a richer animation. */
const entrance = (level: number, id: string, name: string, diamonds: number, durationDays: number | null) => ({
  id,
  name,
  level,
  price: `${diamonds}`,
  durationDays,
  imageUrl: `/assets/orvik/svip/arrival-${level}.png`,
});

export const entranceCatalog = [
  entrance(1, 'golden-ride', 'Passeio dourado', 0, null),
  entrance(2, 'blue-neon', 'Neon azul', 1500, 30),
  entrance(3, 'emerald-racer', 'Esmeralda veloz', 3200, 30),
];

export const entrances = new Wardrobe('entrances', entranceCatalog);
