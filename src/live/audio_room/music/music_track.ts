import { type JsonMap, jsonInt, jsonText } from '../../../data/json.ts';

/** A track that a host can play to the room: from the back-end's catalog or from this device. */
export class AudioMusicTrack {
  readonly id: string;
  readonly title: string;
  readonly durationSeconds: number;
  /** The address of a catalog track. */
  readonly url: string;
  /** The address of a track on the device. */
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

  /** Identifies the track across reloads of the lists. */
  get key(): string {
    return `${this.source}/${this.id}/${this.revision}`;
  }
}

/** The address from which a catalog track is played. Throws unless it is the back-end's own address for that track. */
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
