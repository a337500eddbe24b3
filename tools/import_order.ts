// Checks that the folders of src/ import in one direction only, so that each can be understood, changed and loaded
// without those above it.
import { dirname, join } from 'node:path/posix';
import type { Module } from './source_modules.ts';

/** In the order of README.md, lowest first. Folders can import from earlier ones, and from those on the same line. */
const layers = [
  'toolkit',
  'device',
  'i18n',
  'data',
  'widgets',
  'films',
  'people svip',
  'session',
  'media',
  'gifts',
  // Features
  'launch',
  'appearance',
  'agency',
  'streamer',
  'support',
  'my_content',
  'push',
  'notifications',
  'wallet',
  'rankings',
  'shop',
  'frames',
  'svip_page',
  'chat',
  'calls',
  'profile',
  'discovery',
  'live',
  'shell',
].map((line) => line.split(' '));

/** Build settings, theme and app-wide controllers. Every folder can import them. */
const forEverybody = ['src/config.ts', 'src/theme.ts', 'src/scopes.tsx', 'src/member_controllers.ts'];

/** Lower folders can open lives through this file, but only the shell can import more of them. */
const doorOfLives = 'src/live/lazy_live_room.tsx';

/** The page of a live shows the other folders of `src/live/`, so they can't import from it. They share `shared/`. */
const pageOfLives = 'src/live/page/';
const besidePage = /^src\/live\/(?!page\/)\w+\//;

/** Returns the forbidden imports of these modules, including imports of types. */
export function findImportsUpwards(modules: Iterable<Module>): string[] {
  const found = new Set<string>();
  for (const { path, nodes } of modules) {
    // Files at the root connect all folders.
    if (dirname(path) === 'src') continue;
    const layer = layerOf(path);
    if (layer < 0) found.add(`${dirname(path)} has no place in tools/import_order.ts yet`);
    for (const { type, source } of nodes) {
      const isImport = /^(Import|ExportNamed|ExportAll)(Declaration|Expression)$/.test(type);
      if (!isImport || !source?.value?.startsWith?.('.')) continue;
      const target = join(dirname(path), source.value);
      if (besidePage.test(path) && target.startsWith(pageOfLives))
        found.add(`${path} takes from the page of lives: ${target}`);
      if (forEverybody.includes(target) || target === doorOfLives || dirname(target) === 'contract') continue;
      const to = layerOf(target);
      if (to < 0 || to > layer) found.add(`${path} takes from a folder below its own in README.md: ${target}`);
    }
  }
  return [...found];
}

function layerOf(path: string): number {
  const [root, folder = ''] = path.split('/');
  return root === 'src' ? layers.findIndex((folders) => folders.includes(folder)) : -1;
}
