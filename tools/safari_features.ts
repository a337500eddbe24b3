import { readdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import type { CompatStatement, Identifier } from '@mdn/browser-compat-data';
import { API } from 'typescript/sync';
import { type Module, placeOf, readModules } from './source_modules.ts';

/** The oldest Safari in which the app runs. `vite.config.ts` translates new syntax for it, but not new functions. */
const oldestSafari = 18;

/**
 * Newer features that the app uses anyway, and what users of an older Safari get instead. A row applies to the matching
 * features in the files below its path.
 */
const fallbacks: Array<[feature: RegExp, path: string, instead: string]> = [
  [/^(Navigator\.)?wakeLock/i, 'src/device/browser/live_screen.ts', 'the screen turns off when the system says so'],
  [/^MediaDevices\.getDisplayMedia$/, 'src/media/capture/screen_capture.ts', 'sharing the screen is not offered'],
  [/^Image(Decoder|Track)/, 'src/films/webp/webp_player.ts', '`WebpFrameDecoder`'],
  [/^ImageDecoder/, 'src/people/photo/photo_work.worker.ts', 'photos are decoded at full size'],
  [
    /^CanvasRenderingContext2D\.filter$/,
    'src/live/page/stage/ambient_light.tsx',
    'the light beside a picture is less soft',
  ],
  [/IdleCallback$|^IdleDeadline/, 'src/', '`toolkit/idle_callback.ts`'],
  [/^field-sizing$/, 'src/', '`fitHeight` in `toolkit/field_height.ts`'],
  [/^(line-clamp|user-select)$/, 'src/', 'the property with a prefix, which stands beside it or comes from the build'],
  [
    /^(animation-range|animation-timeline|scroll-timeline|timeline-scope)$/,
    'src/',
    'no soft edges where content scrolls',
  ],
  [/^overflow-anchor$/, 'src/', '`useScrollAnchor` for older messages, `holdContent` for the other content of pages'],
  [/^overflow-clip-margin$/, 'src/', 'focus rings of the like button are cut'],
  [/^(scrollbar-.*|accent-color|resize)$/, 'src/', "the system's own look"],
];

export interface MissingFeature {
  /** "ImageDecoder", "Navigator.wakeLock", or for style sheets "field-sizing". */
  name: string;
  /** The first Safari on iPhones that has it; `Infinity` for none. */
  since: number;
  places: string[];
}

const data = createRequire(import.meta.url)('@mdn/browser-compat-data') as Record<string, Identifier>;
const { api, javascript, css } = data as { api: Identifier; javascript: Identifier; css: Identifier };
const builtins = javascript.builtins!;

/**
 * Finds features of the web platform that the app uses although the oldest supported Safari lacks them, and that have
 * no fallback. The compiler tells which type a name belongs to, and MDN's data since which version Safari has it. Names
 * in object literals and behind casts aren't found.
 */
export function findMissingInSafari(root: string): MissingFeature[] {
  const found = new Map<string, MissingFeature>();
  const add = (name: string, compat: CompatStatement | undefined, place: string) => {
    const since = sinceSafari(compat);
    if (since === undefined || since <= oldestSafari) return;
    if (fallbacks.some(([feature, path]) => feature.test(name) && place.startsWith(path))) return;
    const feature = found.get(name) ?? { name, since, places: [] };
    feature.places.push(place);
    found.set(name, feature);
  };
  searchScripts(root, add);
  searchStyles(root, add);
  return [...found.values()].sort((a, b) => a.since - b.since || a.name.localeCompare(b.name));
}

type Add = (name: string, compat: CompatStatement | undefined, place: string) => void;

function searchScripts(root: string, add: Add): void {
  const compiler = new API({ cwd: root });
  try {
    const snapshot = compiler.createSnapshot({ openProjects: [join(root, 'tsconfig.json')] });
    const { checker } = snapshot.getProjects()[0]!;
    const candidates = namesOfNewFeatures();
    for (const module of readModules(root).values()) {
      if (/\.gallery\.|test_setup/.test(module.path)) continue;
      const names = module.nodes.filter((node) => node.type === 'Identifier' && candidates.has(node.name));
      if (names.length === 0) continue;
      const path = join(root, module.path);
      const symbols = checker.getSymbolAtPosition(
        path,
        names.map((node) => node.start),
      );
      for (const [index, symbol] of symbols.entries()) {
        const node = names[index]!;
        if (!symbol?.declarations.some((declaration) => /\/lib\.[^/]*\.d\.ts$/.test(declaration.path))) continue;
        const owner = symbol.getParent()?.name;
        const object = objectOf(node, module);
        const type = object && checker.getTypeAtPosition(path, object.end - 1);
        // The compiler declares some members in interfaces that MDN doesn't know, such as `CanvasFilters`.
        const owners = [type?.getSymbol()?.name, owner].filter((name) => name !== undefined);
        const compat = owners.map((name) => compatOfMember(name, node.name)).find((each) => each !== undefined);
        if (compat)
          add(`${owners.find((name) => compatOfMember(name, node.name))}.${node.name}`, compat, placeOf(node, module));
        else if (!object) add(node.name, compatOfGlobal(node.name), placeOf(node, module));
      }
    }
  } finally {
    compiler.close();
  }
}

/** The expression before the dot: `canvas` in `canvas.width`. */
function objectOf(node: Module['nodes'][number], module: Module) {
  const parent = module.parents.get(node);
  return parent?.type === 'MemberExpression' && parent.property === node ? parent.object : undefined;
}

/** The names of all features that the oldest supported Safari lacks. Only these are looked up with the compiler. */
function namesOfNewFeatures(): Set<string> {
  const names = new Set<string>();
  const isNew = (feature: Identifier) => (sinceSafari(feature.__compat) ?? 0) > oldestSafari;
  for (const [name, feature] of [
    ...Object.entries(api),
    ...Object.entries(builtins),
    ...Object.entries(builtins.Intl!),
  ]) {
    if (name === '__compat' || name === '__meta') continue;
    if (isNew(feature as Identifier)) names.add(name);
    for (const [member, each] of Object.entries(feature as Identifier)) {
      if (member !== '__compat' && isNew(each as Identifier)) names.add(member.replace(/_static$/, ''));
    }
  }
  return names;
}

function compatOfMember(owner: string, member: string): CompatStatement | undefined {
  const name = owner.replace(/Constructor$/, '').replace(/^Readonly(Array|Set|Map)$/, '$1');
  const isIterator = /^(Iterator|Array|Map|Set|Generator)(Object|Iterator)$|^Generator$/.test(owner);
  const place = isIterator ? builtins.Iterator : (api[name] ?? builtins[name] ?? builtins.Intl![name]);
  return (place?.[member] ?? place?.[`${member}_static`])?.__compat;
}

function compatOfGlobal(name: string): CompatStatement | undefined {
  return (api[name] ?? builtins[name] ?? api.Window![name])?.__compat;
}

/** Checks only the properties in style sheets, not their values or the selectors. */
function searchStyles(root: string, add: Add): void {
  const names = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' });
  for (const path of names.filter((name) => name.endsWith('.css')).map((name) => `src/${name}`)) {
    for (const [index, line] of readFileSync(join(root, path), 'utf8').split('\n').entries()) {
      const property = /^\s*([a-z][a-z-]+):/.exec(line)?.[1];
      if (property) add(property, css.properties![property]?.__compat, `${path}:${index + 1}`);
    }
  }
}

/**
 * The first Safari on iPhones that has a feature without a flag or a prefix, even if incompletely. `Infinity` if there
 * is none, and `undefined` if MDN doesn't know.
 */
function sinceSafari(compat: CompatStatement | undefined): number | undefined {
  const support = [compat?.support.safari_ios ?? compat?.support.safari ?? []].flat();
  if (support.length === 0) return undefined;
  // When a complete implementation replaces an incomplete one, MDN lists the incomplete one as removed.
  const isThere = (each: (typeof support)[number]) => !each.version_removed || each.partial_implementation;
  const plain = support.filter((each) => each.version_added && isThere(each) && !each.flags && !each.prefix);
  const versions = plain.map((each) => Number.parseFloat(String(each.version_added).replace('≤', '')));
  return Math.min(...versions.map((version) => (Number.isNaN(version) ? Number.POSITIVE_INFINITY : version)));
}
