import type { BrowserContext, Page } from 'playwright-core';
import sharp from 'sharp';

const colors = { red: '#f00', green: '#0f0', blue: '#00f' };
type Color = keyof typeof colors;

/** In Hertz: far enough from one another to be told apart. */
const tones = { low: 500, middle: 900, high: 1_400 };
type Tone = keyof typeof tones;

export interface Devices {
  /** What each camera sees; the first one is opened first. */
  cameras: Color[];
  /** What each microphone hears, the next one when the last was pulled out. */
  microphones: Tone[];
}

declare global {
  interface Window {
    pullOut(kind: 'audio' | 'video'): void;
    players: Set<HTMLMediaElement>;
  }
}

/** Gives a browser cameras and microphones by which others recognise what reaches them. */
export async function giveDevices(context: BrowserContext, { cameras, microphones }: Devices): Promise<void> {
  await context.addInitScript(playDevices, {
    cameras: cameras.map((name) => colors[name]),
    microphones: microphones.map((name) => tones[name]),
  });
}

/** Runs in the page before the app, in place of its devices. */
function playDevices({ cameras, microphones }: { cameras: string[]; microphones: number[] }): void {
  const open: MediaStreamTrack[] = [];

  const openCamera = (wish: MediaTrackConstraints): MediaStreamTrack => {
    // Like most webcams, these don't say where they look.
    if ((wish.facingMode as ConstrainDOMStringParameters)?.exact) throw new DOMException('', 'OverconstrainedError');
    const device = (wish.deviceId as ConstrainDOMStringParameters)?.exact;
    const index = Number(String(device ?? 0).slice(-1));
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 });
    const paint = canvas.getContext('2d')!;
    const [track] = canvas.captureStream(15).getVideoTracks();
    const timer = setInterval(() => {
      if (track!.readyState === 'ended') clearInterval(timer);
      paint.fillStyle = cameras[index]!;
      paint.fillRect(0, 0, 640, 360);
    }, 66);
    const settings = track!.getSettings.bind(track);
    track!.getSettings = () => ({ ...settings(), deviceId: `camera-${index}` });
    return track!;
  };

  let pulled = 0;
  const openMicrophone = (): MediaStreamTrack => {
    const context = new AudioContext();
    const tone = new OscillatorNode(context, { frequency: microphones[pulled % microphones.length] });
    const output = context.createMediaStreamDestination();
    tone.connect(new GainNode(context, { gain: 0.5 })).connect(output);
    tone.start();
    return output.stream.getAudioTracks()[0]!;
  };

  const { mediaDevices } = navigator;
  mediaDevices.getUserMedia = async ({ audio, video }: MediaStreamConstraints = {}) => {
    const tracks = [...(audio ? [openMicrophone()] : []), ...(video ? [openCamera(video === true ? {} : video)] : [])];
    open.push(...tracks);
    return new MediaStream(tracks);
  };
  mediaDevices.enumerateDevices = async () =>
    cameras.map((_, index) => ({ kind: 'videoinput', deviceId: `camera-${index}` }) as MediaDeviceInfo);
  window.pullOut = (kind) => {
    if (kind === 'audio') pulled += 1;
    for (const track of open.filter((each) => each.kind === kind && each.readyState === 'live')) {
      track.stop();
      track.dispatchEvent(new Event('ended'));
    }
  };
}

/** Runs in the page before the app. Voices are played by elements that never stand in the page. */
export function rememberPlayers(): void {
  window.players = new Set();
  const { play } = HTMLMediaElement.prototype;
  HTMLMediaElement.prototype.play = function () {
    window.players.add(this);
    return play.call(this);
  };
}

/** The color in the middle of the page, where the picture of a live is; dark when there is none. */
export async function sees(page: Page): Promise<Color | 'dark'> {
  const { width, height } = page.viewportSize()!;
  const clip = { x: width / 2, y: height / 2, width: 1, height: 1 };
  const [red = 0, green = 0, blue = 0] = await sharp(await page.screenshot({ clip }))
    .raw()
    .toBuffer();
  const brightest = Math.max(red, green, blue);
  // What stands behind a picture is never as bright.
  if (brightest < 190) return 'dark';
  return brightest === red ? 'red' : brightest === green ? 'green' : 'blue';
}

/** The tones that somebody hears, the lowest first. */
export async function hears(page: Page): Promise<Tone[]> {
  const heard = await page.evaluate(async (frequencies) => {
    const context = new AudioContext();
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
