import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { createServer, type ViteDevServer } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';

const root = resolve(import.meta.dirname, '..');
let folder: string;
let server: ViteDevServer;

beforeAll(async () => {
  await mkdir(join(root, '.cache'), { recursive: true });
  folder = await mkdtemp(join(root, '.cache/backend-'));
  server = await createServer({ root, cacheDir: join(folder, 'vite'), logLevel: 'silent', server: { port: 0 } });
  await server.listen();
});
afterAll(async () => {
  await server.close();
  await rm(folder, { recursive: true });
});

const ask = (path: string) => fetch(new URL(path, server.resolvedUrls!.local[0]));

test('the app is served, but not the saved state of the back-end', async () => {
  const state = join(folder, 'state.json');
  await writeFile(state, 'secret');
  expect(await (await ask('/src/main.ts')).text()).toContain('import');
  const path = state.slice(root.length);
  for (const address of [path, `${path}?raw`, `${path}?import&raw`, `/@fs${state}`]) {
    expect(await (await ask(address)).text()).not.toContain('secret');
  }
});
