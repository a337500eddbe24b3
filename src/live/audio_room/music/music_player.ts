import type { OrvikApi } from '../../../data/api.ts';
import { isJsonMap, jsonList } from '../../../data/json.ts';
import { tr } from '../../../i18n/locale.ts';
import type { AudioMusicOutput } from '../../../media/audio_room/music_output.ts';
import { Notifier } from '../../../toolkit/notifier.ts';
import { SerialQueue } from '../../../toolkit/serial_queue.ts';
import { StaleGuard } from '../../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../../toolkit/step_log.ts';
import { DeviceMusic } from './device_music.ts';
import { AudioMusicTrack, catalogMusicUrl } from './music_track.ts';

const maxPlaylistLength = 100;
const statusInterval = 1_000;

/** Returned by `stopPlayback`. False if stopping failed or something else has started since. */
type StillStopped = () => boolean;

/** The music that a host plays to an audio room: the catalog, the device's library, the playlist and the volumes. */
export class AudioRoomMusicController extends Notifier {
  catalog: readonly AudioMusicTrack[] = [];
  library: readonly AudioMusicTrack[] = [];
  /** The playlist. The first track is the current one. */
  queue: readonly AudioMusicTrack[] = [];
  playing = false;
  starting = false;
  closed = false;
  /** Translated. Why a track doesn't play, or why a list couldn't be loaded. */
  message: string | undefined;
  voiceVolume = 1;
  musicVolume = 0.5;
  output: AudioMusicOutput | undefined;

  private microphoneEnabled = true;
  private readonly device = new DeviceMusic();
  /** Restarted by every `bind`, start and stop. Results that belong to an earlier one are stale and dropped. */
  private readonly playback = new StaleGuard();
  private libraryLoads = 0;
  /** The load from which `library` comes. */
  private shownLoad = 0;
  private readonly steps = new SerialQueue();
  private statusTimer: ReturnType<typeof setInterval> | undefined;
  private isLoadingStatus = false;
  private advancing: Promise<void> | undefined;

  constructor(
    private readonly api: OrvikApi,
    private readonly liveId: () => string,
  ) {
    super();
  }

  get current(): AudioMusicTrack | undefined {
    return this.queue[0];
  }

  /** The volume of the voice: 0 while the microphone is off. */
  private get voice(): number {
    return this.microphoneEnabled ? this.voiceVolume : 0;
  }

  /** Sets where music is played; undefined while the room isn't connected. The playlist stays. */
  async bind(output: AudioMusicOutput | undefined): Promise<void> {
    const previous = this.output;
    this.playback.begin();
    this.forgetPlaying();
    this.output = output;
    if (previous && previous !== output) await this.steps.run(() => previous.stopMusic());
    this.changed();
  }

  async setMicrophone(enabled: boolean): Promise<void> {
    this.microphoneEnabled = enabled;
    try {
      await this.applyVolumes();
    } catch (error) {
      // Otherwise the next change of the music's volume would put the microphone on air.
      this.microphoneEnabled = false;
      throw error;
    }
  }

  async setVoiceVolume(volume: number): Promise<void> {
    if (!Number.isFinite(volume)) return;
    this.voiceVolume = Math.min(Math.max(volume, 0), 1);
    await this.applyVolumes();
  }

  async setMusicVolume(volume: number): Promise<void> {
    if (!Number.isFinite(volume)) return;
    this.musicVolume = Math.min(Math.max(volume, 0), 1);
    await this.applyVolumes();
  }

  private async applyVolumes(): Promise<void> {
    const { output } = this;
    this.changed();
    // Doesn't go through `steps`: muting must not wait until a slow track has loaded.
    if (!this.closed) await output?.musicVolumes(this.voice, this.musicVolume);
  }

  /** Never rejects. */
  async loadCatalog(): Promise<void> {
    const id = this.liveId();
    if (this.closed || id === '') return;
    try {
      const { tracks } = await this.api.request('GET', `/lives/${encodeURIComponent(id)}/audio/music`);
      if (this.closed || this.liveId() !== id) return;
      this.catalog = jsonList(tracks)
        .filter(isJsonMap)
        .map((track) => new AudioMusicTrack(track));
      this.message = undefined;
    } catch (error) {
      logStep('music: no catalog', error);
      this.message = tr('Não foi possível carregar as músicas. Tente novamente.');
    }
    this.changed();
  }

  /** Loads the music on this device. In a browser this opens a file picker. Never rejects. */
  async loadDeviceLibrary(): Promise<void> {
    if (this.closed) return;
    const load = ++this.libraryLoads;
    // A later choice of files wins, unless the user cancels it.
    const isOutdated = () => this.closed || load < this.shownLoad;
    try {
      const found = await this.device.list(isOutdated);
      if (!found) return;
      this.shownLoad = load;
      this.library = found;
      this.message = undefined;
    } catch (error) {
      logStep('music: no library', error);
      if (isOutdated()) return;
      this.message = tr('Permita o acesso às músicas para abrir sua biblioteca.');
    }
    this.changed();
  }

  /** Adds tracks until the playlist is full. */
  enqueueAll(tracks: readonly AudioMusicTrack[]): void {
    if (this.closed) return;
    this.queue = [...this.queue, ...tracks.filter(({ id }) => id !== '')].slice(0, maxPlaylistLength);
    this.changed();
  }

  async clearQueue(): Promise<void> {
    if (this.closed) return;
    const isStopped = await this.stopPlayback();
    if (!isStopped()) return;
    this.queue = [];
    this.changed();
  }

  async removeAt(index: number): Promise<void> {
    if (index === 0) return this.next();
    this.queue = this.queue.filter((_, at) => at !== index);
    this.changed();
  }

  /** Never rejects: errors are shown in `message`. */
  async play(): Promise<void> {
    const { output, current: track } = this;
    if (!output || !track || this.closed || this.starting || this.playing) return;
    const isCurrent = this.watch(this.playback.begin(), output);
    this.starting = true;
    this.message = undefined;
    this.changed();
    try {
      const address = await this.addressOf(track);
      if (!isCurrent()) return;
      await this.steps.run(async () => {
        if (!isCurrent()) return;
        await output.startMusic(address, this.voice, this.musicVolume);
        if (!isCurrent()) return output.stopMusic();
        this.playing = true;
        this.statusTimer = setInterval(() => void this.askStatus(output, isCurrent), statusInterval);
      });
    } catch (error) {
      logStep('music: not started', error);
      if (isCurrent()) this.fail();
    } finally {
      if (isCurrent()) {
        this.starting = false;
        this.changed();
      }
    }
  }

  private async addressOf(track: AudioMusicTrack): Promise<string> {
    return track.source === 'device' ? this.device.prepare(track) : catalogMusicUrl(track, this.api.base);
  }

  async stop(): Promise<void> {
    await this.stopPlayback();
  }

  /** Removes the current track. If it was playing, the next one starts. */
  next(): Promise<void> {
    this.advancing ??= this.advance().finally(() => {
      this.advancing = undefined;
    });
    return this.advancing;
  }

  private async advance(): Promise<void> {
    const { current } = this;
    if (this.closed || !current) return;
    const wasActive = this.playing || this.starting;
    const isStopped = await this.stopPlayback();
    if (!isStopped() || this.current !== current) return;
    this.queue = this.queue.slice(1);
    this.changed();
    if (wasActive) await this.play();
  }

  private async stopPlayback(): Promise<StillStopped> {
    const { output } = this;
    const isCurrent = this.watch(this.playback.begin(), output);
    this.forgetPlaying();
    try {
      await this.steps.run(async () => output?.stopMusic());
    } catch (error) {
      logStep('music: not stopped', error);
      if (isCurrent()) this.fail();
      this.changed();
      return () => false;
    }
    if (isCurrent()) this.changed();
    return isCurrent;
  }

  private async askStatus(output: AudioMusicOutput, isCurrent: () => boolean): Promise<void> {
    if (this.isLoadingStatus || !isCurrent()) return;
    this.isLoadingStatus = true;
    try {
      const { completed, error } = await output.musicStatus();
      if (error) throw new Error(`music: ${error}`);
      if (completed && isCurrent()) void this.next();
    } catch (error) {
      logStep('music: interrupted', error);
      if (!isCurrent()) return;
      const isStopped = await this.stopPlayback();
      if (isStopped()) this.fail();
      this.changed();
    } finally {
      this.isLoadingStatus = false;
    }
  }

  private watch(isLatest: () => boolean, output: AudioMusicOutput | undefined): () => boolean {
    return () => !this.closed && isLatest() && output === this.output;
  }

  private fail(): void {
    this.playing = false;
    this.message = tr('Não foi possível reproduzir esta música. Tente novamente.');
  }

  private forgetPlaying(): void {
    clearInterval(this.statusTimer);
    this.statusTimer = undefined;
    this.playing = false;
    this.starting = false;
  }

  private changed(): void {
    if (!this.closed) this.notify();
  }

  /** Stops the music and ends this controller. */
  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    const { output } = this;
    this.playback.end();
    this.forgetPlaying();
    this.output = undefined;
    this.device.close();
    this.clearListeners();
    await this.steps.run(async () => output?.stopMusic()).catch(logFailure('music: not stopped at the end'));
  }
}
