import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { createServer, type ViteDevServer } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';

const root = resolve(import.meta.dirname, '..');
/** By default, the back-end saves its state in `.cache`. The other folder is one that a user has chosen. */
let folders: string[];
let server: ViteDevServer;

beforeAll(async () => {
  await mkdir(join(root, '.cache'), { recursive: true });
  folders = await Promise.all(['.cache/backend-', 'chosen-'].map((name) => mkdtemp(join(root, name))));
  server = await createServer({ root, cacheDir: join(folders[0]!, 'vite'), logLevel: 'silent', server: { port: 0 } });
  await server.listen();
});
afterAll(async () => {
  await server.close();
  for (const folder of folders) await rm(folder, { recursive: true });
});

const ask = (path: string) => fetch(new URL(path, server.resolvedUrls!.local[0]));

test('the app is served, but not the saved state of the back-end', async () => {
  expect(await (await ask('/src/main.ts')).text()).toContain('import');
  for (const folder of folders) {
    const state = join(folder, 'state.db');
    await writeFile(state, 'secret');
    const path = state.slice(root.length);
    for (const address of [path, `${path}?raw`, `${path}?import&raw`, `/@fs${state}`]) {
      expect(await (await ask(address)).text()).not.toContain('secret');
    }
  }
});
