import { type JsonMap, jsonInt, jsonText } from '../../../data/json.ts';

/** A piece that a host can play to the room: from the service's catalog, or from the own device. */
export class AudioMusicTrack {
  readonly id: string;
  readonly title: string;
  readonly durationSeconds: number;
  /** Where the catalog has it. */
  readonly url: string;
  /** Where the device has it. */
  readonly uri: string;
  readonly source: 'catalog' | 'device';
  readonly revision: number;

  constructor(json: JsonMap) {
    const { durationSeconds, durationMs } = json;
    this.id = jsonText(json.id) ?? '';
    this.title = jsonText(json.title) ?? '';
    this.durationSeconds = jsonInt(durationSeconds ?? Math.round(jsonInt(durationMs) / 1000));
    this.url = jsonText(json.url) ?? '';
    this.uri = jsonText(json.uri) ?? '';
    this.source = json.source === 'device' ? 'device' : 'catalog';
    this.revision = jsonInt(json.revision);
  }

  /** The same piece, from the same place, in the same version. */
  get key(): string {
    return `${this.source}/${this.id}/${this.revision}`;
  }
}

/** Where a piece of the catalog is heard. Fails with any address but the back-end's own one for it. */
export function catalogMusicUrl({ source, id, revision, url }: AudioMusicTrack, apiBase: string): string {
  const base = new URL(apiBase, location.href);
  const address = new URL(url, base);
  const isOwn =
    source === 'catalog' &&
    /^https?:$/.test(address.protocol) &&
    address.origin === base.origin &&
    address.username === '' &&
    address.password === '' &&
    address.hash === '' &&
    /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(id) &&
    address.pathname === `/api/v1/lives/audio/music/${id}/content` &&
    revision > 0 &&
    address.search === `?v=${revision}`;
  if (!isOwn) throw new TypeError('Invalid catalog music URL');
  return address.href;
}
