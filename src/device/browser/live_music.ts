import { pickFiles } from '../file_picker.ts';
import type { BrowserChannel } from './browser_channels.ts';

/** Measuring a track's length opens its file, so only the first ones are measured. */
const maxMeasuredTracks = 300;
const maxParallel = 12;
const measuringTimeout = 2_000;

const addresses = new Set<string>();

/**
 * Browsers can't list the music on a device. The user picks files instead, which stay available until the page is
 * closed.
 */
export const liveMusic: BrowserChannel = {
  async listMusic() {
    const files = await pickFiles('audio/*', { multiple: true });
    if (files.length === 0) return { granted: false };
    const tracks = files.map((file) => {
      const uri = URL.createObjectURL(file);
      addresses.add(uri);
      return { id: uri, uri, title: file.name.replace(/\.[^.]+$/, ''), durationMs: 0 };
    });
    const waiting = tracks.slice(0, maxMeasuredTracks);
    const measure = async () => {
      for (let track = waiting.shift(); track; track = waiting.shift()) track.durationMs = await lengthOf(track.uri);
    };
    await Promise.all(Array.from({ length: maxParallel }, measure));
    return { granted: true, tracks, hasMore: false };
  },
  prepareLocal: ({ uri }) => ({ path: addresses.has(String(uri)) ? uri : '' }),
  forgetLocal() {
    for (const address of addresses) URL.revokeObjectURL(address);
    addresses.clear();
  },
};

/** The length in milliseconds; 0 if it can't be read in time. */
function lengthOf(address: string): Promise<number> {
  const player = Object.assign(new Audio(), { preload: 'metadata', src: address });
  return new Promise<number>((resolve) => {
    const tell = () => resolve(Number.isFinite(player.duration) ? Math.round(player.duration * 1000) : 0);
    player.addEventListener('loadedmetadata', tell);
    player.addEventListener('error', () => resolve(0));
    setTimeout(() => resolve(0), measuringTimeout);
  }).finally(() => player.removeAttribute('src'));
}
