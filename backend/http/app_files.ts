import { readFile, stat } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';
import { faceWorkerPolicy, policyFor } from './content_security_policy.ts';
import type { Sendable } from './file_sending.ts';

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.m4a': 'audio/mp4',
  '.map': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** The build adds a hash to the names of files directly in /assets, so their content never changes. */
const fingerprinted = /^\/assets\/[^/]+-[\w-]{8}\.\w+$/;
const forever = 'public, max-age=31536000, immutable';
const packedArt = 'public, max-age=600, stale-while-revalidate=86400';

const faceWorker = /^\/assets\/face_worker-[\w-]+\.js$/;

/** The files of the built app. Returns index.html for the app's own paths, and undefined for missing files. */
export class AppFiles {
  /**
   * File contents, cached by inode. The key isn't the path, because on a file system that ignores case one file has
   * many paths. Exact integers, because many files have the same rounded inode on Windows.
   */
  private readonly known = new Map<bigint, { mtimeNs: bigint; body: Promise<Buffer> }>();

  constructor(private readonly root: string) {}

  async find(path: string): Promise<Sendable | undefined> {
    const isFile = extname(path) !== '' || path.startsWith('/assets/');
    const file = await this.read(isFile ? path : '/index.html');
    if (!file) return undefined;
    const isPage = file.type.startsWith('text/html');
    const policy = isPage ? policyFor(file.body.toString()) : faceWorker.test(path) && faceWorkerPolicy;
    const headers = policy ? { 'Content-Security-Policy': policy } : undefined;
    return { ...file, headers, cacheControl: cacheControlOf(path, isFile) };
  }

  private async read(path: string): Promise<Sendable | undefined> {
    const place = normalize(join(this.root, path));
    if (!place.startsWith(this.root + sep) || place.includes('\0')) return undefined;
    let number = 0n;
    try {
      const { ino, mtimeNs } = await stat(place, { bigint: true });
      number = ino;
      let file = this.known.get(ino);
      if (file?.mtimeNs !== mtimeNs) {
        file = { mtimeNs, body: readFile(place) };
        this.known.set(ino, file);
      }
      return { type: types[extname(place)] ?? 'application/octet-stream', body: await file.body, isLasting: true };
    } catch {
      // The error may be temporary, such as too many open files, so the next request reads the file again.
      this.known.delete(number);
      return undefined;
    }
  }
}

function cacheControlOf(path: string, isFile: boolean): string | undefined {
  if (!isFile) return undefined;
  if (fingerprinted.test(path)) return forever;
  return path.startsWith('/assets/') ? packedArt : undefined;
}
