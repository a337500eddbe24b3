import { minute } from '../../../../contract/durations.ts';
import { isJsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../../../data/json.ts';
import { deviceChannel } from '../../../device/device_channel.ts';
import { AudioMusicTrack } from './music_track.ts';

const maxTracks = 10_000;
/** The timeout covers the permission prompt and the user browsing through folders. */
const pickerTimeout = 30 * minute;

/** The music on this device. A native app lists it; in a browser the user picks files, as often as they like. */
export class DeviceMusic {
  private readonly channel = deviceChannel('orvik/live_music');
  /** Set by `list()` too, because listing opens files. */
  private hasOpened = false;

  /** Loads all pages. Resolves to undefined once `isOutdated` returns true, and rejects without permission. */
  async list(isOutdated: () => boolean): Promise<AudioMusicTrack[] | undefined> {
    this.hasOpened = true;
    const found: AudioMusicTrack[] = [];
    for (let offset = 0; ; ) {
      const page = { requestPermission: offset === 0, offset };
      const response = jsonMap(await this.channel.invoke('listMusic', page, pickerTimeout));
      if (isOutdated()) return undefined;
      if (response.granted !== true) throw new Error('permission');
      for (const track of jsonList(response.tracks).filter(isJsonMap)) {
        const durationSeconds = Math.round(Number(track.durationMs ?? 0) / 1000);
        found.push(new AudioMusicTrack({ ...track, source: 'device', durationSeconds }));
      }
      const next = jsonInt(response.nextOffset);
      if (response.hasMore !== true || next <= offset || found.length >= maxTracks) break;
      offset = next;
    }
    return found.slice(0, maxTracks);
  }

  /** Returns an address from which the track can be played. */
  async prepare({ uri }: AudioMusicTrack): Promise<string> {
    this.hasOpened = true;
    const { path } = jsonMap(await this.channel.invoke('prepareLocal', { uri }));
    const address = jsonText(path);
    if (!address) throw new Error('unavailable');
    return address;
  }

  /** Releases the files that were opened. */
  close(): void {
    if (!this.hasOpened) return;
    this.hasOpened = false;
    this.channel.invoke('forgetLocal', {}).catch(() => {});
  }
}
