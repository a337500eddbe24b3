import { pickFiles } from '../file_picker.ts';
import type { BrowserChannel } from './browser_channels.ts';

/** Reading how long a piece is opens its file: more of them than this would keep the list away. */
const mostMeasured = 300;
const measuredAtOnce = 12;
const measuringTime = 2_000;

const addresses = new Set<string>();

/** A browser shows no library: the person chooses the music, and the page keeps it as long as it lives. */
export const liveMusic: BrowserChannel = {
  async listMusic() {
    const files = await pickFiles('audio/*', { multiple: true });
    if (files.length === 0) return { granted: false };
    const tracks = files.map((file) => {
      const uri = URL.createObjectURL(file);
      addresses.add(uri);
      return { id: uri, uri, title: file.name.replace(/\.[^.]+$/, ''), durationMs: 0 };
    });
    const waiting = tracks.slice(0, mostMeasured);
    const measure = async () => {
      for (let track = waiting.shift(); track; track = waiting.shift()) track.durationMs = await lengthOf(track.uri);
    };
    await Promise.all(Array.from({ length: measuredAtOnce }, measure));
    return { granted: true, tracks, hasMore: false };
  },
  prepareLocal: ({ uri }) => ({ path: addresses.has(String(uri)) ? uri : '' }),
  forgetLocal() {
    for (const address of addresses) URL.revokeObjectURL(address);
    addresses.clear();
  },
};

/** In milliseconds; 0 for what can't be read in time. */
function lengthOf(address: string): Promise<number> {
  const player = Object.assign(new Audio(), { preload: 'metadata', src: address });
  return new Promise<number>((resolve) => {
    const tell = () => resolve(Number.isFinite(player.duration) ? Math.round(player.duration * 1000) : 0);
    player.addEventListener('loadedmetadata', tell);
    player.addEventListener('error', () => resolve(0));
    setTimeout(() => resolve(0), measuringTime);
  }).finally(() => player.removeAttribute('src'));
}
