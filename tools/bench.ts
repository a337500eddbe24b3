// `npm run bench` measures how fast the home page and a live open, how smooth a busy live is, and whether memory grows
// with rooms and gifts. `npm run bench home` runs a single measurement; the names are in `measurements` below.
// `DIST=/some/folder` uses an existing build. `BEFORE=/other/folder` measures a second build in turns, to compare them.
import { Backend } from './bench/backend.ts';
import { measureBattle } from './bench/battle.ts';
import { buildApp } from './bench/build_app.ts';
import { measureBusyRoom } from './bench/busy_room.ts';
import { measureEvening } from './bench/evening.ts';
import { measureFirstPicture } from './bench/first_picture.ts';
import { measureFirstVisit } from './bench/first_visit.ts';
import { measureGifts } from './bench/gifts.ts';
import { measureLongConversation } from './bench/long_conversation.ts';
import { measureManyRooms } from './bench/many_rooms.ts';
import { measureMovingBubbles } from './bench/moving_bubbles.ts';
import { measureMovingFrames } from './bench/moving_frames.ts';
import { measureTappedLive } from './bench/tapped_live.ts';
import { Visitor } from './bench/visitor.ts';

const measurements = {
  home: measureFirstVisit,
  tap: measureTappedLive,
  picture: byVisitor(measureFirstPicture),
  busy: byVisitor(measureBusyRoom),
  battle: byVisitor(measureBattle),
  evening: byVisitor(measureEvening),
  rooms: measureManyRooms,
  gifts: byVisitor(measureGifts),
  chat: byVisitor(measureLongConversation),
  frames: byVisitor(measureMovingFrames),
  bubbles: byVisitor(measureMovingBubbles),
};

const [only] = process.argv.slice(2);
if (only !== undefined && !(only in measurements)) {
  console.error(`Known measurements: ${Object.keys(measurements).join(', ')}`);
  process.exit(2);
}

const { DIST, BEFORE } = process.env;
const apps = [...(BEFORE ? [BEFORE] : []), DIST ?? (await buildApp())];
const backends = await Promise.all(apps.map((app) => Backend.start(app)));
try {
  for (const [name, measure] of Object.entries(measurements)) {
    if (only !== undefined && only !== name) continue;
    for (const backend of backends) {
      if (BEFORE) console.log(backend.app);
      await measure(backend);
      console.log('');
    }
  }
} finally {
  for (const backend of backends) backend.stop();
}

/** Uses a new browser for each measurement, so that they don't affect each other. */
function byVisitor(measure: (visitor: Visitor, backend: Backend) => Promise<void>) {
  return async (backend: Backend) => {
    await using visitor = await Visitor.arrive(backend);
    await measure(visitor, backend);
  };
}
