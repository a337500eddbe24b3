import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { findImportsUpwards } from './import_order.ts';
import { parseModule, readModules } from './source_modules.ts';

test('the folders of the app import in one direction', () => {
  expect(findImportsUpwards(readModules(resolve(import.meta.dirname, '..')).values())).toEqual([]);
});

test('finds forbidden imports, however they are written', () => {
  const faults = [
    "import { RoomMedia } from '../live/room/room_media.ts';",
    "import type { RoomMedia } from '../live/room/room_media.ts';",
    "export * from '../live/room/room_media.ts';",
    "const room = () => import('../live/room/room_media.ts');",
  ];
  for (const source of faults) {
    const found = findImportsUpwards([parseModule('src/chat/inbox.ts', source)]);
    expect(found, source).toEqual([
      'src/chat/inbox.ts takes from a folder below its own in README.md: src/live/room/room_media.ts',
    ]);
  }
  const allowed = "import { a } from '../people/a.ts'; import { b } from '../scopes.tsx'; import { c } from './c.ts';";
  expect(findImportsUpwards([parseModule('src/chat/inbox.ts', allowed)])).toEqual([]);
});
