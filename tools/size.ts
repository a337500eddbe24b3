// `npm run size`: checks how much compressed JavaScript the last build loads before its first screen, and whether it
// contains code that should load later.
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

interface Chunk {
  file: string;
  name?: string;
  isEntry?: boolean;
  imports?: string[];
}

const dist = join(import.meta.dirname, '..', 'dist');
const manifestFile = join(dist, '.vite', 'manifest.json');
if (!existsSync(manifestFile)) {
  console.error('Nothing is built yet: npm run build');
  process.exit(2);
}
const manifest: Record<string, Chunk> = JSON.parse(readFileSync(manifestFile, 'utf8'));

function withImports(key: string, found = new Set<string>()): Set<string> {
  if (found.has(key)) return found;
  found.add(key);
  for (const next of manifest[key]?.imports ?? []) withImports(next, found);
  return found;
}

const entry = Object.keys(manifest).find((key) => manifest[key]?.isEntry);
if (!entry) throw new Error('The build has no entry.');

/** Returns the files of these chunks and of all their imports. */
function filesOf(...names: string[]): Set<string> {
  const keys = names.map((name) => {
    const key = Object.keys(manifest).find(
      (key) => manifest[key]!.name === name && manifest[key]!.file.endsWith('.js'),
    );
    if (!key) throw new Error(`The build has no ${name}.`);
    return key;
  });
  return new Set([entry!, ...keys].flatMap((key) => [...withImports(key)]).map((key) => manifest[key]!.file));
}

/** Returns whether the files stay below the limit. */
function weigh(what: string, files: Iterable<string>, limit: number): boolean {
  let total = 0;
  for (const file of files) {
    const bytes = gzipSync(readFileSync(join(dist, file)), { level: 9 }).length;
    total += bytes;
    console.log(`${(bytes / 1024).toFixed(1).padStart(8)} KB  ${file}`);
  }
  console.log(`${(total / 1024).toFixed(1).padStart(8)} KB  ${what} (limit ${limit} KB)\n`);
  return total / 1024 <= limit;
}

// A first visit shows the home page, or the sign-in screen if guests aren't allowed.
const home = filesOf('interface');
const isLight = weigh('before the home page', home, 150);
const signInIsLight = weigh('before the sign-in screen', filesOf('interface', 'auth_screen'), 250);

// A single static import would add all of their code to the first screen, and slow it down on phones.
const notYet = { Material: /\bMui[A-Z]|data-emotion/, 'the chats of members': /\/chat\/socket/ };
const heavy = [...home].flatMap((file) => {
  const code = readFileSync(join(dist, file), 'utf8');
  return Object.entries(notYet).flatMap(([what, trace]) => (trace.test(code) ? [{ file, what }] : []));
});
for (const { file, what } of heavy)
  console.error(`The home page loads ${what} with ${file}: import it where it is needed`);
process.exit(isLight && signInIsLight && heavy.length === 0 ? 0 : 1);
