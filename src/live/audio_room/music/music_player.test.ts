import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AudioMusicOutput, MusicStatus } from '../../../media/audio_room/music_output.ts';
import { FakeBackend } from '../../../testing/fake_backend.ts';
import { holdTime, pass, settle } from '../../../testing/fake_live.ts';
import { AudioRoomMusicController } from './music_player.ts';
import { AudioMusicTrack, catalogMusicUrl } from './music_track.ts';

const uuid = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`;
const track = (digit: number, more = {}) => {
  const id = uuid(digit);
  return { id, title: `Música ${digit}`, revision: 3, url: `/api/v1/lives/audio/music/${id}/content?v=3`, ...more };
};

class FakeOutput implements AudioMusicOutput {
  heard: string[] = [];
  volumes: number[] = [];
  status: MusicStatus = {};
  async startMusic(address: string, voice: number, music: number) {
    this.heard.push(new URL(address).pathname.split('/').at(-2)!.at(-1)!);
    await this.musicVolumes(voice, music);
  }
  async stopMusic() {
    this.heard.push('stop');
  }
  async musicStatus() {
    return this.status;
  }
  async musicVolumes(...volumes: number[]) {
    this.volumes = volumes;
  }
}

let music: AudioRoomMusicController;
let output: FakeOutput;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  const backend = new FakeBackend().on('GET', '/lives/:id/audio/music', () => ({ tracks: [track(1), track(2), 7] }));
  music = new AudioRoomMusicController(backend.session().api, () => 'sala');
  output = new FakeOutput();
  await music.bind(output);
  await music.loadCatalog();
  music.enqueueAll(music.catalog);
});
afterEach(async () => {
  await music.close();
  vi.useRealTimers();
});

test('the playlist advances by itself and stops at its end', async () => {
  await music.play();
  expect([output.heard, music.playing, output.volumes]).toEqual([['1'], true, [1, 0.5]]);
  output.status = { completed: true };
  await pass(1_000);
  output.status = {};
  expect([output.heard, music.current?.title]).toEqual([['1', 'stop', '2'], 'Música 2']);
  output.status = { completed: true };
  await pass(2_000);
  expect([music.playing, music.queue]).toEqual([false, []]);
});

test('a playback error stops the music with a message, and playing again clears the message', async () => {
  await music.play();
  output.status = { error: 'interrupted' };
  await pass(1_000);
  expect([music.playing, music.message !== undefined, music.queue.length]).toEqual([false, true, 2]);
  output.status = {};
  await music.play();
  expect([music.playing, music.message]).toEqual([true, undefined]);
});

test('the voice volume stays 0 while the microphone is off', async () => {
  await music.setMicrophone(false);
  await music.setVoiceVolume(1.7);
  await music.setMusicVolume(Number.NaN);
  expect([output.volumes, music.voiceVolume]).toEqual([[0, 0.5], 1]);
});

test('a microphone that failed to switch on stays silent when a volume changes later', async () => {
  await music.setMicrophone(false);
  vi.spyOn(output, 'musicVolumes').mockRejectedValueOnce(new Error('unplugged'));
  await expect(music.setMicrophone(true)).rejects.toThrow('unplugged');
  await music.setMusicVolume(0.25);
  expect(output.volumes).toEqual([0, 0.25]);
});

test('muting takes effect at once while a track is still loading', async () => {
  let load = () => {};
  output.startMusic = () => new Promise<void>((resolve) => (load = resolve));
  const starting = music.play();
  await settle();
  await music.setMicrophone(false);
  expect(output.volumes).toEqual([0, 0.5]);
  load();
  await starting;
});

test('a new output stops the music on the old one and keeps the playlist', async () => {
  await music.play();
  const next = new FakeOutput();
  await music.bind(next);
  expect([output.heard.at(-1), music.playing, music.queue.length]).toEqual(['stop', false, 2]);
  const starting = music.play();
  await music.stop();
  await starting;
  await settle();
  expect(music.playing).toBe(false);
  expect(next.heard.at(-1) ?? 'stop').toBe('stop');
});

test.each([
  { outcome: 'music', earlier: { granted: true, tracks: [{ id: 'old' }] } },
  { outcome: 'a refusal', earlier: { granted: false } },
])('the latest choice of device music wins over an earlier one that ends later with $outcome', async ({ earlier }) => {
  const responses: Array<(response: object) => void> = [];
  window.orvikHost = { invoke: () => new Promise((resolve) => responses.push(resolve)) };
  const loads = [music.loadDeviceLibrary(), music.loadDeviceLibrary()];
  await settle();
  responses[1]!({ granted: true, tracks: [{ id: 'new' }] });
  await loads[1];
  responses[0]!(earlier);
  await loads[0];
  window.orvikHost = undefined;
  expect([music.library.map(({ id }) => id), music.message]).toEqual([['new'], undefined]);
});

test('a choice of device music that is still loading is kept when the next one is cancelled', async () => {
  const responses: Array<(response: object) => void> = [];
  window.orvikHost = { invoke: () => new Promise((resolve) => responses.push(resolve)) };
  const loads = [music.loadDeviceLibrary(), music.loadDeviceLibrary()];
  await settle();
  responses[1]!({ granted: false });
  await loads[1];
  responses[0]!({ granted: true, tracks: [{ id: 'first' }] });
  await loads[0];
  window.orvikHost = undefined;
  expect([music.library.map(({ id }) => id), music.message]).toEqual([['first'], undefined]);
});

test.each([
  ['its own address', {}, true],
  ['another origin', { url: `https://outra.example/api/v1/lives/audio/music/${uuid(1)}/content?v=3` }, false],
  ['another track', { url: `/api/v1/lives/audio/music/${uuid(2)}/content?v=3` }, false],
  ['another version', { revision: 2 }, false],
  ['a longer query', { url: `/api/v1/lives/audio/music/${uuid(1)}/content?v=3&x` }, false],
])('accepts only the back-end’s own address of a catalog track: %s', (_, more, plays) => {
  const address = () => catalogMusicUrl(new AudioMusicTrack(track(1, more)), 'https://orvik.test/app');
  if (plays) expect(address()).toBe(`https://orvik.test/api/v1/lives/audio/music/${uuid(1)}/content?v=3`);
  else expect(address).toThrow();
});
