import { isCapturing, isRecording } from './captured_tracks.ts';
import { isTouched } from './touches.ts';

declare global {
  interface Window {
    /** Then videos start only after a touch, even without sound. */
    isInLowPowerMode?: boolean;
  }
}

const { prototype } = HTMLMediaElement;
const { play, load, pause } = prototype;

const played = new Set<HTMLMediaElement>();
/** Loaded, played or unmuted in a touch. These may sound at any time. */
const unlocked = new WeakSet<HTMLMediaElement>();
/** Paused by a phone call, or in the background. */
let paused: HTMLMediaElement[] = [];
let isInPhoneCall = false;

const streamOf = ({ srcObject }: HTMLMediaElement) => (srcObject instanceof MediaStream ? srcObject : undefined);
const hasSound = (player: HTMLMediaElement) => streamOf(player)?.getAudioTracks().length !== 0;
const isHeard = (player: HTMLMediaElement) => !player.paused && !player.muted && hasSound(player);

function mayPlay(player: HTMLMediaElement): boolean {
  const isOtherHeard = () => [...played].some((other) => other !== player && isHeard(other));
  if (streamOf(player) && (isCapturing() || isOtherHeard())) return true;
  if (unlocked.has(player) || isTouched()) return true;
  if (window.isInLowPowerMode && player instanceof HTMLVideoElement) return false;
  return player.muted || !hasSound(player);
}

function unlockInTouch(player: HTMLMediaElement): void {
  if (isTouched()) unlocked.add(player);
}

prototype.load = function () {
  unlockInTouch(this);
  load.call(this);
};

prototype.play = async function () {
  if (isInPhoneCall) await new Promise(() => {});
  if (!mayPlay(this)) throw new DOMException('The request is not allowed by the user agent.', 'NotAllowedError');
  unlockInTouch(this);
  played.add(this);
  return play.call(this);
};

/** Runs `set` instead of the setter of a property. `store` is the original setter. */
function replaceSetter(
  name: 'muted' | 'srcObject' | 'src',
  set: (player: HTMLMediaElement, store: () => void) => void,
) {
  const original = Object.getOwnPropertyDescriptor(prototype, name)!;
  Object.defineProperty(prototype, name, {
    ...original,
    set(this: HTMLMediaElement, value) {
      set(this, () => original.set!.call(this, value));
    },
  });
}

replaceSetter('muted', (player, store) => {
  store();
  unlockInTouch(player);
  if (!player.paused && !mayPlay(player)) pause.call(player);
});

replaceSetter('srcObject', (player, store) => {
  unlockInTouch(player);
  store();
});

/** Before the first `play()`, Safari loads only the length of a file. */
function holdEvent(event: Event): void {
  if (!played.has(event.currentTarget as HTMLMediaElement)) event.stopImmediatePropagation();
}

replaceSetter('src', (player, store) => {
  unlockInTouch(player);
  for (const type of ['loadeddata', 'canplay', 'canplaythrough']) player.addEventListener(type, holdEvent, true);
  store();
});

// The volume can only be changed with the phone's buttons.
Object.defineProperty(prototype, 'volume', { get: () => 1, set() {} });

function pausePlayers(which: (player: HTMLMediaElement) => boolean): void {
  const stopping = [...played].filter((player) => !player.paused && which(player));
  for (const player of stopping) pause.call(player);
  paused.push(...stopping);
}

/** Videos pause, unless they play the sound of a stream while the page records. */
export function pauseForBackground(): void {
  const continues = (player: HTMLMediaElement) => streamOf(player) && isHeard(player) && isRecording();
  pausePlayers((player) => player instanceof HTMLVideoElement && !continues(player));
}

export function resumeFromBackground(): void {
  for (const player of paused) if (player.paused) player.play().catch(() => {});
  paused = [];
}

export function pauseForPhoneCall(): void {
  isInPhoneCall = true;
  pausePlayers(() => true);
}

/** The players stay paused until the page plays them. */
export function allowAfterPhoneCall(): void {
  isInPhoneCall = false;
  paused = [];
}
