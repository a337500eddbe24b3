import { amethyst, diamond, pinkSapphire, ruby, sapphire, topaz } from '../studio/stones.ts';
import { coupe } from '../subjects/coupe.ts';
import { racer } from '../subjects/racer.ts';

const gold = '#ffb640';

/** The cars in which members enter a live: the higher the level, the more splendid. */
export const pieces = {
  'arrival-1': coupe({ color: '#e8b98a', trim: '#ffe2b8', caliper: '#b0562a' }),
  'arrival-2': coupe({ color: '#3f9ce8', trim: '#eef6ff', caliper: '#ffb43c', neon: '#0a8ac8' }),
  'arrival-3': coupe({ color: '#14a86a', trim: '#ffd27a', caliper: '#ffb43c', neon: '#0a9a4a', sport: '#ffd884' }),
  'arrival-4': racer({ base: '#dcecff', haunch: '#4a9cf0', metal: '#f0f6ff', neon: '#58b8ff', stone: topaz }),
  'arrival-5': racer({
    base: '#1a0a34',
    haunch: '#8a30e8',
    metal: '#e8d0ff',
    neon: '#b050ff',
    stone: amethyst,
    vine: true,
  }),
  'arrival-6': racer({
    base: '#20060a',
    haunch: '#f04a20',
    metal: gold,
    neon: '#ff7a28',
    stone: ruby,
    scales: true,
    embers: 20,
  }),
  'arrival-7': racer({
    base: '#e89a1c',
    haunch: '#fff0c8',
    metal: '#ffc85a',
    neon: '#ffb428',
    stone: diamond,
    vine: true,
    wings: 'feathers',
  }),
  'arrival-8': racer({
    base: '#38061e',
    haunch: '#ff3c9c',
    metal: '#ffd0a0',
    neon: '#ff5ab4',
    stone: pinkSapphire,
    scales: true,
    vine: true,
    wings: 'skin',
    embers: 24,
  }),
  'arrival-9': racer({
    base: '#0a1c5a',
    haunch: '#cfe8ff',
    metal: '#ffe0a0',
    neon: '#5ab8ff',
    stone: sapphire,
    vine: true,
    wings: 'feathers',
    embers: 40,
  }),
  'arrival-10': racer({
    base: '#08050a',
    haunch: '#d4061f',
    metal: gold,
    neon: '#ff5a20',
    stone: ruby,
    scales: true,
    vine: true,
    wings: 'skin',
    thorns: true,
    embers: 46,
  }),
};
