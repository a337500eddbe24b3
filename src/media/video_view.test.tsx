/*
 * Mounts `VideoView` in a real page and checks when picture and sound start, stop and move between
 * players. Each test gets its own captured stream and React root. Several tests replace
 * `HTMLMediaElement.prototype.play` to imitate browsers that refuse sound, while calls they allow
 * still reach the real method. The spy's recorded `this` values also reveal the audio players that
 * play sound beside the video.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { VideoView } from './video_view.tsx';

let root: Root;
let box: HTMLElement;
let stream: MediaStream;

beforeEach(async () => {
  stream = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
  box = document.body.appendChild(document.createElement('div'));
  root = createRoot(box);
});
afterEach(() => {
  // Unmounting comes first, so that the view's clean-up lets go of the stream before its tracks
  // end. Restoring the mocks gives the next test the real `play` to wrap.
  root.unmount();
  box.remove();
  for (const track of stream.getTracks()) track.stop();
  vi.restoreAllMocks();
});

/**
 * `more` is spread last and overrides the defaults. Each call makes a new `view`, but playback
 * only restarts when `stream` or `muted` differs.
 */
const show = (more = {}) =>
  root.render(<VideoView view={{ stream, cover: true, mirror: false, muted: false, ...more }} />);
/**
 * Must stay well above the view's `soundTimeout` of 1,500 ms, which some tests have to sit
 * through.
 */
const waitFor = (check: () => void) => vi.waitFor(check, 10_000);
const video = () => box.querySelector('video')!;

test('shows the video with its first frame, and keeps the element when the stream changes', async () => {
  show();
  await waitFor(() => expect(video().dataset.showing).toBe(''));
  const element = video();
  await waitFor(() => expect(element.muted).toBe(false));
  // The same tracks in another `MediaStream`: the new object is enough to run the effect again.
  const own = new MediaStream(stream.getTracks());
  show({ stream: own, muted: true, mirror: true });
  await waitFor(() => expect(element.srcObject).toBe(own));
  expect(element.muted).toBe(true);
  show({ stream: undefined });
  await waitFor(() => expect(element.srcObject).toBeNull());
  expect(element.dataset.showing).toBeUndefined();
});

test('plays a host without a camera, and shows the picture once the camera is on', async () => {
  const [camera] = stream.getVideoTracks();
  const opacity = () => getComputedStyle(video()).opacity;
  stream.removeTrack(camera!);
  show({ soundOnly: true });
  await waitFor(() => expect(video()).toMatchObject({ muted: false, paused: false }));
  expect(opacity()).toBe('0');
  // The size may arrive before the first frame.
  const readyState = vi.spyOn(video(), 'readyState', 'get').mockReturnValue(HTMLMediaElement.HAVE_METADATA);
  // Listens before the track is added, so that the event can't be missed.
  const resized = new Promise((resolve) => video().addEventListener('resize', resolve));
  stream.addTrack(camera!);
  show();
  await resized;
  readyState.mockRestore();
  // The resize alone showed nothing, because the faked `readyState` of 1 is below
  // `HAVE_CURRENT_DATA`, which is 2. With the real value back, this event makes the view look
  // again.
  video().dispatchEvent(new Event('canplay'));
  await waitFor(() => expect(opacity()).toBe('1'));
  stream.removeTrack(camera!);
  // `data-showing` stays set while the stream is the same, so hiding the last frame depends on
  // `soundOnly`.
  show({ soundOnly: true });
  await waitFor(() => expect(opacity()).toBe('0'));
  expect(video()).toMatchObject({ muted: false, paused: false });
  // No longer part of `stream`, so `afterEach` wouldn't stop it.
  camera!.stop();
});

test.each([
  { touched: true, when: 'at once' },
  { touched: false, when: 'after the first touch' },
])(
  'on a slow connection, plays the sound $when without a picture, and only once when that comes',
  async ({ touched }) => {
    let isAllowed = touched;
    const play = HTMLMediaElement.prototype.play;
    const played = vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(function (this: HTMLMediaElement) {
      if (this.muted || isAllowed) return play.call(this);
      return Promise.reject(new DOMException('touch first', 'NotAllowedError'));
    });
    // Nothing is painted until the sound has been checked, so the video has no first frame and the
    // view's timeout starts the sound alone.
    const canvas = document.createElement('canvas');
    const paint = canvas.getContext('2d')!;
    const [picture] = canvas.captureStream().getVideoTracks();
    const slow = new MediaStream([...stream.getAudioTracks(), picture!]);
    show({ stream: slow });
    // A player may be started several times, so the set counts it once.
    const sounding = () =>
      [...new Set(played.mock.contexts as HTMLMediaElement[])].filter(
        // Chromium plays no sound of a video without a frame.
        ({ srcObject, muted, paused, readyState }) => srcObject === slow && !muted && !paused && readyState > 1,
      );
    // The button appears only after a separate player and the unmuted video have both been
    // refused.
    if (!touched) {
      await waitFor(() => expect(box.querySelector('button')).not.toBeNull());
      isAllowed = true;
    }
    // A tap sends both events. The view's `isStarting` ignores the second while the first is
    // starting the sound.
    const touch = () => {
      for (const type of ['pointerup', 'click']) document.body.dispatchEvent(new PointerEvent(type, { bubbles: true }));
    };
    await waitFor(() => {
      // The page listens for touches only shortly after it shows the button.
      if (!touched) touch();
      expect(sounding()).toEqual([expect.any(HTMLAudioElement)]);
    });
    await waitFor(() => expect(box.querySelector('button')).toBeNull());
    paint.fillRect(0, 0, 9, 9);
    // The first frame stops the separate player and unmutes the video. Two entries here would mean
    // doubled sound.
    await waitFor(() => expect(sounding()).toEqual([video()]));
    picture!.stop();
  },
);

test('in browsers that allow sound only from players that a tap has prepared, one of those plays the sound', async () => {
  const play = HTMLMediaElement.prototype.play;
  // Refuses only a video with sound, so the view has to mute it again and turn to an audio player.
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(function (this: HTMLMediaElement) {
    if (this.muted || this instanceof HTMLAudioElement) return play.call(this);
    return Promise.reject(new DOMException('touch first', 'NotAllowedError'));
  });
  show();
  const player = () => played.mock.contexts.find((element) => element instanceof HTMLAudioElement);
  await waitFor(() => expect(player()).toMatchObject({ paused: false, srcObject: stream }));
  expect(video()).toMatchObject({ muted: true, paused: false });
  expect(box.querySelector('button')).toBeNull();
  // An iPhone pauses it during a phone call.
  player()!.pause();
  // The page is visible all along, so the event alone makes the view resume its paused player.
  document.dispatchEvent(new Event('visibilitychange'));
  await waitFor(() => expect(player()!.paused).toBe(false));
  show({ stream: undefined });
  await waitFor(() => expect(player()).toMatchObject({ paused: true, srcObject: null }));
});

test('the next live keeps its sound when a live closes whose sound was refused', async () => {
  let isPrepared = false;
  const play = HTMLMediaElement.prototype.play;
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(function (this: HTMLMediaElement) {
    if (this.muted || (isPrepared && this instanceof HTMLAudioElement)) return play.call(this);
    return Promise.reject(new DOMException('touch first', 'NotAllowedError'));
  });
  // Keyed by stream, so a live that stays in the list keeps its element and its player.
  const showLives = (...streams: MediaStream[]) =>
    root.render(
      streams.map((stream) => (
        <VideoView key={stream.id} view={{ stream, cover: true, mirror: false, muted: false }} />
      )),
    );
  showLives(stream);
  await waitFor(() => expect(box.querySelector('button')).not.toBeNull());
  isPrepared = true;
  const next = new MediaStream(stream.getTracks());
  showLives(stream, next);
  const players = () => played.mock.contexts.filter((element) => element instanceof HTMLAudioElement);
  await waitFor(() => expect(players()).toContainEqual(expect.objectContaining({ srcObject: next, paused: false })));
  // Closing the first live still runs the `stop` of its refused attempt, which must leave a player
  // alone once that holds `next`.
  showLives(next);
  await waitFor(() => expect(box.querySelectorAll('video')).toHaveLength(1));
  expect(players()).toContainEqual(expect.objectContaining({ srcObject: next, paused: false }));
});

test.each([
  ['the first touch anywhere', () => document.body.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))],
  ['the button pressed by a screen reader', () => box.querySelector('button')?.click()],
])('before the first touch the video plays muted, and %s unmutes it', async (_, touch) => {
  let touched = false;
  const play = HTMLMediaElement.prototype.play;
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(function (this: HTMLMediaElement) {
    if (this.muted || touched) return play.call(this);
    return Promise.reject(new DOMException('touch first', 'NotAllowedError'));
  });
  show();
  await waitFor(() => expect(box.querySelector('button')?.textContent).toBe('Ativar som'));
  expect(video()).toMatchObject({ muted: true, paused: false });
  touched = true;
  // Touches repeatedly, because the listeners are added in an effect and may come later than the
  // button. They are removed once the sound plays.
  await waitFor(() => {
    touch();
    expect(box.querySelector('button')).toBeNull();
  });
  expect(video().muted).toBe(false);
});
