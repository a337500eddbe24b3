// The folders of src/ import in one direction only, so that each can be read, changed and loaded without those above it.
import { dirname, join } from 'node:path';
import type { Module } from './source_modules.ts';

/**
 * In the order of README.md, the lowest first: a folder takes from those before it. Folders on one line may take from each
 * other.
 */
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

/** The settings of the build, the theme and the controllers that live as long as the app. */
const forEverybody = ['src/config.ts', 'src/theme.ts', 'src/scopes.tsx', 'src/member_controllers.ts'];

/** Lives are opened from below too. Nobody but the shell takes more from them. */
const doorOfLives = 'src/live/lazy_live_room.tsx';

/** What is wrong with the imports of these modules, types included. */
export function findImportsUpwards(modules: Iterable<Module>): string[] {
  const found = new Set<string>();
  for (const { path, nodes } of modules) {
    // The files at the root join everything.
    if (dirname(path) === 'src') continue;
    const layer = layerOf(path);
    if (layer < 0) found.add(`${dirname(path)} has no place in tools/import_order.ts yet`);
    for (const { type, source } of nodes) {
      const isImport = /^(Import|ExportNamed|ExportAll)(Declaration|Expression)$/.test(type);
      if (!isImport || !source?.value?.startsWith?.('.')) continue;
      const target = join(dirname(path), source.value);
      if (forEverybody.includes(target) || target === doorOfLives) continue;
      const to = layerOf(target);
      if (to < 0 || to > layer) found.add(`${path} takes from a folder below its own in README.md: ${target}`);
    }
  }
  return [...found];
}

function layerOf(path: string): number {
  const [, folder = ''] = path.split('/');
  return layers.findIndex((folders) => folders.includes(folder));
}
