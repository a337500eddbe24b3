import { cityCar } from './city.ts';
import { coach } from './coach.ts';
import { finned } from './finned.ts';
import { imperialCar } from './imperial.ts';
import { limousine } from './limousine.ts';
import { moonship } from './moonship.ts';
import { offroader } from './offroader.ts';
import { plumed } from './plumed.ts';
import { prototype } from './prototype.ts';
import { roadster } from './roadster.ts';

/** The cars in which members enter a live: the higher the level, the more splendid. */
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
