// `npm start`: installs packages, builds the app and serves it with its local back-end. `npm run dev`: the same with
// hot reload. `npm start -- --fresh` deletes the back-end's saved state.
import { once } from 'node:events';
import { cpSync, existsSync, readFileSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs';
import { createServer } from 'node:net';
import { totalmem } from 'node:os';
import { basename, join } from 'node:path';
import { installPackages, root, run } from './prepare.mjs';

const port = process.env.PORT ?? '4420';
const releasePort = await reservePort();
installPackages();
const fresh = process.argv.filter((argument) => argument === '--fresh');
if (process.argv.includes('--dev')) {
  await releasePort();
  const backend = run('tsx/dist/cli.mjs', ['watch', 'backend/main.ts', ...fresh], { PORT: port });
  const app = run('vite/bin/vite.js', ['--host'], { PORT: port });
  process.exit(await Promise.race([backend, app]));
}
// Replaces `dist/` only when the build is complete, because a service on another port may be using it.
const [dist, newDist] = [join(root, 'dist'), join(root, 'dist.new', port)];
const failed = await run('vite/bin/vite.js', ['build', '--logLevel', 'warn', '--outDir', newDist, '--emptyOutDir']);
if (failed) process.exit(failed);
// Open pages still load code of earlier versions. Without it, a host would have to reload the app and lose the live.
const manifest = join(dist, '.vite', 'manifest.json');
if (process.env.NODE_ENV === 'production' && existsSync(manifest)) {
  const month = 30 * 24 * 60 * 60 * 1000;
  const oldest = statSync(manifest).mtimeMs - month;
  const replaced = readFileSync(manifest, 'utf8');
  const now = new Date();
  cpSync(join(dist, 'assets'), join(newDist, 'assets'), {
    recursive: true,
    force: false,
    preserveTimestamps: true,
    filter: (path) => {
      // The month begins when a file's version is replaced, which can be long after it was built.
      if (replaced.includes(basename(path))) utimesSync(path, now, now);
      return statSync(path).isDirectory() || statSync(path).mtimeMs > oldest;
    },
  });
}
rmSync(dist, { recursive: true, force: true });
renameSync(newDist, dist);
await releasePort();
// All data is in memory. By default, Node would crash at 2 or 4 GB, and again at every start. The second option makes it
// load much data faster.
const megabytes = Math.min(totalmem(), process.constrainedMemory() || Number.POSITIVE_INFINITY) / 2 ** 20;
// With less than 4 GB, of which systems report a little less, Node's defaults leave more memory to other programs.
const memory =
  megabytes < 3_500 ? [] : [`--max-old-space-size=${Math.round(megabytes * 0.75)}`, '--max-semi-space-size=64'];
process.exit(await run('tsx/dist/cli.mjs', [...memory, 'backend/main.ts', ...fresh], { PORT: port }));

/** Stops a second `npm start` at once, also while the first one is still building. Returns a function that frees the port. */
async function reservePort() {
  const server = createServer((socket) => socket.destroy());
  try {
    await once(server.listen(port, process.env.HOST), 'listening');
  } catch (error) {
    const busy = error.code === 'EADDRINUSE';
    console.error(busy ? `Port ${port} is in use. Choose another one: PORT=4421 npm start` : error);
    process.exit(1);
  }
  return () => once(server.close(), 'close');
}
