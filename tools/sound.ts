// Renders the sounds of gifts and calls, and the music of audio rooms.
//
//   npm run sound                                   all of them
//   npm run sound -- rose call-ring                 only these
//   npm run sound -- --check [name…]                measures the finished files
//   npm run sound -- --picture /tmp/a.png [name…]   draws their spectrograms
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { setPriority } from 'node:os';
import { parseArgs } from 'node:util';
import { checkSounds } from './sound/checking.ts';
import { recordings } from './sound/collection.ts';
import { soundFont } from './sound/instruments.ts';
import { make, writeMusicCatalog } from './sound/making.ts';
import { drawSpectrograms } from './sound/spectrogram.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { check: { type: 'boolean' }, picture: { type: 'string' } },
});
// A low priority, so that the machine stays usable.
setPriority(15);
requireTools();
const all = await recordings();
const sounds = all.filter(({ name }) => positionals.length === 0 || positionals.includes(name));
const unknown = positionals.filter((name) => !sounds.some((sound) => sound.name === name));
if (unknown.length > 0) throw new Error(`No such sound: ${unknown.join(', ')}`);

if (values.check) {
  const problems = await checkSounds(sounds);
  console.log(problems.length > 0 ? problems.join('\n') : 'Nothing is wrong.');
  process.exitCode = problems.length > 0 ? 1 : 0;
} else if (values.picture) {
  await drawSpectrograms(sounds, values.picture);
} else {
  for (const sound of sounds) await make(sound);
  writeMusicCatalog(all);
}

function requireTools(): void {
  const missing = Object.entries({
    fluidsynth: isInstalled('fluidsynth'),
    ffmpeg: isInstalled('ffmpeg'),
    'musescore-general-soundfont': existsSync(soundFont),
  }).flatMap(([name, found]) => (found ? [] : [name]));
  if (missing.length === 0) return;
  console.error(`The instruments are missing. On Debian: apt-get install ${missing.join(' ')}`);
  process.exit(1);
}

function isInstalled(program: string): boolean {
  try {
    execFileSync('which', [program], { stdio: 'ignore' });
    return true;
  } catch {
    return false;
  }
}
