import { fileURLToPath } from 'node:url';
import { build } from 'vite';

/** Builds the app into its own folder, so that `dist/` stays as it is. */
export async function buildApp(): Promise<string> {
  console.log('Building the app…\n');
  const root = fileURLToPath(new URL('../..', import.meta.url));
  const outDir = fileURLToPath(new URL('../../.cache/bench/app', import.meta.url));
  await build({ root, logLevel: 'warn', build: { outDir, emptyOutDir: true } });
  return outDir;
}
