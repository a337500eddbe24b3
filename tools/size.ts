// `npm run size`: how much compressed JavaScript the last build loads before its first screen.
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

interface Chunk {
  file: string;
  isEntry?: boolean;
  imports?: string[];
}

const limit = 250;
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
// A first visit ends in the sign-in screen or, where guests are welcome, on the home page of the entry itself.
const firstScreens = Object.keys(manifest).filter((key) => /\/(start_app|auth_screen)\.tsx$/.test(key));
const keys = new Set([entry, ...firstScreens].flatMap((key) => [...withImports(key)]));

let total = 0;
for (const file of new Set([...keys].map((key) => manifest[key]!.file))) {
  const bytes = gzipSync(readFileSync(join(dist, file)), { level: 9 }).length;
  total += bytes;
  console.log(`${(bytes / 1024).toFixed(1).padStart(8)} KB  ${file}`);
}
const kilobytes = total / 1024;
console.log(`${kilobytes.toFixed(1).padStart(8)} KB  before the first screen (limit ${limit} KB)`);
process.exit(kilobytes <= limit ? 0 : 1);
