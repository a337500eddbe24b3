import { cityCar } from './level_1_city.ts';
import { roadster } from './level_2_roadster.ts';
import { offroader } from './level_3_offroader.ts';
import { prototype } from './level_4_prototype.ts';
import { limousine } from './level_5_limousine.ts';
import { finned } from './level_6_finned.ts';
import { plumed } from './level_7_plumed.ts';
import { coach } from './level_8_coach.ts';
import { moonship } from './level_9_moonship.ts';
import { imperialCar } from './level_10_imperial.ts';

/** The cars with which members enter a live. Higher levels have more elaborate ones. */
export const pieces = {
  'arrival-1': cityCar,
  'arrival-2': roadster,
  'arrival-3': offroader,
  'arrival-4': prototype,
  'arrival-5': limousine,
  'arrival-6': finned,
  'arrival-7': plumed,
  'arrival-8': coach,
  'arrival-9': moonship,
  'arrival-10': imperialCar,
};
