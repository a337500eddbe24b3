// `npm run bench`: how fast a live opens, how smooth a busy one is, and whether rooms leave anything behind.
// One measurement only: `npm run bench picture`, `busy` or `rooms`. `DIST=/some/folder` takes an app that is built already.
import { Backend } from './bench/backend.ts';
import { buildApp } from './bench/build_app.ts';
import { measureBusyRoom } from './bench/busy_room.ts';
import { measureFirstPicture } from './bench/first_picture.ts';
import { measureManyRooms } from './bench/many_rooms.ts';
import { Visitor } from './bench/visitor.ts';

const measurements = { picture: measureFirstPicture, busy: measureBusyRoom, rooms: measureManyRooms };

const [only] = process.argv.slice(2);
if (only !== undefined && !(only in measurements)) {
  console.error(`Known measurements: ${Object.keys(measurements).join(', ')}`);
  process.exit(2);
}

const backend = await Backend.start(process.env.DIST ?? (await buildApp()));
try {
  for (const [name, measure] of Object.entries(measurements)) {
    if (only !== undefined && only !== name) continue;
    // A browser of its own for each, so that none inherits what another has left behind.
    await using visitor = await Visitor.arrive(backend);
    await measure(visitor, backend);
    console.log('');
  }
} finally {
  backend.stop();
}
