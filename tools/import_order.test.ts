/*
 * Checks the real modules under the root folder against the import rules, first between the
 * folders of the app, then between the app, `backend/` and `contract/`. The last test passes short
 * sources with made-up paths to `findImportsUpwards`, so its results don't depend on the real
 * files.
 */
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { findImportsUpwards } from './import_order.ts';
import { parseModule, readModules } from './source_modules.ts';

const root = resolve(import.meta.dirname, '..');

test('the folders of the app import in one direction', () => {
  expect(findImportsUpwards(readModules(root).values())).toEqual([]);
});

test('the app and the back-end share only contract/, which imports nothing', () => {
  const contract = [...readModules(root, 'contract').values()];
  // The prefix covers static and dynamic imports, as both `ImportDeclaration` and
  // `ImportExpression` begin with it.
  expect(contract.flatMap(({ nodes }) => nodes.filter(({ type }) => type.startsWith('Import')))).toEqual([]);
  // Keeps the importing file beside the imported path, so that a failure names both.
  const foreign = [...readModules(root, 'backend').values()].flatMap(({ path, imports }) =>
    [...imports.values()].filter((from) => !/^(backend|contract)\//.test(from.path)).map((from) => [path, from.path]),
  );
  expect(foreign).toEqual([]);
});

test('finds forbidden imports, however they are written', () => {
  // All of these go from `chat` to `live`, a later layer. Imports of types count too.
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
  // Both files belong to the layer `live`, so only the rule about the page can find this one.
  const fromPage = parseModule('src/live/chat/row.ts', "import type { Stage } from '../page/stage/stage.tsx';");
  expect(findImportsUpwards([fromPage])).toEqual([
    'src/live/chat/row.ts takes from the page of lives: src/live/page/stage/stage.tsx',
  ]);
  // An earlier folder, a file for everybody, the module's own folder and `contract/`.
  const allowed =
    "import { a } from '../people/a.ts'; import { b } from '../scopes.tsx'; import { c } from './c.ts'; import { d } from '../../contract/d.ts';";
  expect(findImportsUpwards([parseModule('src/chat/inbox.ts', allowed)])).toEqual([]);
});
