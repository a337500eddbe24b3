import type { BrowserContext, Page } from 'playwright-core';
import sharp from 'sharp';
import { expect } from 'vitest';

const colors = { red: '#f00', green: '#0f0', blue: '#00f' };
type Color = keyof typeof colors;

/** In hertz, far enough apart to be distinguished. */
const tones = { low: 500, middle: 900, high: 1_400 };
type Tone = keyof typeof tones;

export interface Devices {
  /** The colour that each camera shows. The first one is opened first. */
  cameras: Color[];
  /** The tone that each microphone records. After one is unplugged, the next is used. */
  microphones: Tone[];
  /** The first camera is a phone's front camera, the second one its back camera, and pictures are upright. */
  ofPhone?: boolean;
}

declare global {
  interface Window {
    pullOut(kind: 'audio' | 'video'): void;
    players: Set<HTMLMediaElement>;
    /** The browser's own `AudioContext`, to measure sounds with. The app's one may be watched or restricted. */
    MeasuringContext: typeof AudioContext;
  }
}

/** Replaces a browser's cameras and microphones with simulated ones, which others recognise by colour and tone. */
export async function giveDevices(
  context: BrowserContext,
  { cameras, microphones, ofPhone = false }: Devices,
): Promise<void> {
  await context.addInitScript(playDevices, {
    cameras: cameras.map((name) => colors[name]),
    microphones: microphones.map((name) => tones[name]),
    ofPhone,
  });
}

interface PlayedDevices {
  cameras: string[];
  microphones: number[];
  ofPhone: boolean;
}

/** Runs in the page before the app, and replaces the functions of `navigator.mediaDevices`. */
function playDevices({ cameras, microphones, ofPhone }: PlayedDevices): void {
  const open: MediaStreamTrack[] = [];
  const DeviceContext = AudioContext;

  const openCamera = (wish: MediaTrackConstraints): MediaStreamTrack => {
    const facing = wish.facingMode as ConstrainDOMStringParameters;
    // Most webcams don't report a direction.
    if (facing?.exact && !ofPhone) throw new DOMException('', 'OverconstrainedError');
    const device = (wish.deviceId as ConstrainDOMStringParameters)?.exact;
    const isBack = ofPhone && (facing?.exact ?? facing) === 'environment';
    const index = Number(String(device ?? Number(isBack)).slice(-1));
    const [width, height] = ofPhone ? [360, 640] : [640, 360];
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const paint = canvas.getContext('2d')!;
    const [track] = canvas.captureStream(15).getVideoTracks();
    const timer = setInterval(() => {
      if (track!.readyState === 'ended') clearInterval(timer);
      paint.fillStyle = cameras[index]!;
      paint.fillRect(0, 0, width, height);
    }, 66);
    const settings = track!.getSettings.bind(track);
    const direction = ofPhone ? { facingMode: index === 0 ? 'user' : 'environment' } : {};
    track!.getSettings = () => ({ ...settings(), ...direction, deviceId: `camera-${index}` });
    return track!;
  };

  let pulled = 0;
  const openMicrophone = (): MediaStreamTrack => {
    const context = new DeviceContext();
    const tone = new OscillatorNode(context, { frequency: microphones[pulled % microphones.length] });
    const output = context.createMediaStreamDestination();
    tone.connect(new GainNode(context, { gain: 0.5 })).connect(output);
    tone.start();
    return output.stream.getAudioTracks()[0]!;
  };

  const devices = MediaDevices.prototype;
  devices.getUserMedia = async ({ audio, video }: MediaStreamConstraints = {}) => {
    const tracks = [...(audio ? [openMicrophone()] : []), ...(video ? [openCamera(video === true ? {} : video)] : [])];
    open.push(...tracks);
    return new MediaStream(tracks);
  };
  devices.enumerateDevices = async () =>
    cameras.map((_, index) => ({ kind: 'videoinput', deviceId: `camera-${index}` }) as MediaDeviceInfo);
  window.pullOut = (kind) => {
    if (kind === 'audio') pulled += 1;
    for (const track of open.filter((each) => each.kind === kind && each.readyState === 'live')) {
      track.stop();
      track.dispatchEvent(new Event('ended'));
    }
  };
}

/**
 * Runs in the page before the app. Remembers media elements that were played, because those for voices aren't part of
 * the document.
 */
export function rememberPlayers(): void {
  window.MeasuringContext = AudioContext;
  window.players = new Set();
  const { play } = HTMLMediaElement.prototype;
  HTMLMediaElement.prototype.play = function () {
    window.players.add(this);
    return play.call(this);
  };
}

/** The colour in the middle of the page, where a live's video is. Dark if there is no video. */
export async function sees(page: Page): Promise<Color | 'dark'> {
  const { width, height } = page.viewportSize()!;
  const clip = { x: width / 2, y: height / 2, width: 1, height: 1 };
  const [red = 0, green = 0, blue = 0] = await sharp(await page.screenshot({ clip }))
    .raw()
    .toBuffer();
  const brightest = Math.max(red, green, blue);
  // The page's background is always darker than the test colours.
  if (brightest < 190) return 'dark';
  return brightest === red ? 'red' : brightest === green ? 'green' : 'blue';
}

/** The tones that the page plays, lowest first. */
export async function hears(page: Page): Promise<Tone[]> {
  const heard = await page.evaluate(async (frequencies) => {
    const context = new window.MeasuringContext();
    const meter = new AnalyserNode(context, { fftSize: 8_192, smoothingTimeConstant: 0 });
    for (const element of window.players) {
      const tracks = element.muted || element.paused ? [] : (element.srcObject as MediaStream | null)?.getAudioTracks();
      for (const track of tracks ?? []) context.createMediaStreamSource(new MediaStream([track])).connect(meter);
    }
    await new Promise((resolve) => setTimeout(resolve, 400));
    const levels = new Float32Array(meter.frequencyBinCount);
    meter.getFloatFrequencyData(levels);
    const bin = context.sampleRate / meter.fftSize;
    await context.close();
    return frequencies.map((frequency) => levels[Math.round(frequency / bin)]! > -50);
  }, Object.values(tones));
  return (Object.keys(tones) as Tone[]).filter((_, index) => heard[index]);
}

/** The colour and tones that a page receives. */
const arriving = async (page: Page) => [await sees(page), ...(await hears(page))];

/** Waits until a page receives exactly this colour and these tones. */
export async function arrives(page: Page, ...expected: Array<Color | 'dark' | Tone>): Promise<void> {
  await expect.poll(() => arriving(page), { timeout: 20_000 }).toEqual(expected);
}

/** Returns every colour and tone that a page receives while `during` runs. */
export async function allArriving(page: Page, during: () => Promise<void>): Promise<Set<string>> {
  const all = new Set<string>();
  let isOver = false;
  const watch = async () => {
    while (!isOver) for (const each of await arriving(page)) all.add(each);
  };
  const finish = () => {
    isOver = true;
  };
  await Promise.all([watch(), during().finally(finish)]);
  return all;
}
