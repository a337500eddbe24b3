/** What Safari does to the track of a camera or microphone. */
interface Capture {
  deviceId: string;
  /** As the page has set it. */
  enabled: boolean;
  /** The track stays live, but delivers only black frames or silence. */
  muted: boolean;
  /** The same, although the track says that it isn't muted. */
  isDead: boolean;
}

const captures = new Map<MediaStreamTrack, Capture>();
const { set: enable } = Object.getOwnPropertyDescriptor(MediaStreamTrack.prototype, 'enabled')!;
const { clone } = MediaStreamTrack.prototype;
const { getUserMedia, enumerateDevices } = MediaDevices.prototype;

const liveTracks = (...kinds: string[]) =>
  [...captures.keys()].filter((track) => track.readyState === 'live' && kinds.includes(track.kind));

export const isCapturing = () => liveTracks('audio', 'video').length > 0;
export const isRecording = () => liveTracks('audio').some((track) => !track.muted);

function change(track: MediaStreamTrack, changes: Partial<Capture>): void {
  const capture = captures.get(track)!;
  const { muted } = capture;
  Object.assign(capture, changes);
  enable!.call(track, capture.enabled && !capture.muted && !capture.isDead);
  if (capture.muted !== muted) track.dispatchEvent(new Event(muted ? 'unmute' : 'mute'));
}

export function muteTracks(...kinds: string[]): void {
  for (const track of liveTracks(...kinds)) change(track, { muted: true });
}

export function unmuteTracks(...kinds: string[]): void {
  for (const track of liveTracks(...kinds)) change(track, { muted: false });
}

/** Call it before `unmuteTracks`. */
export function killTracks(): void {
  for (const track of liveTracks('audio', 'video')) change(track, { isDead: true });
}

function adopt(track: MediaStreamTrack, capture: Capture): void {
  captures.set(track, capture);
  Object.defineProperties(track, {
    muted: { get: () => capture.muted },
    enabled: { get: () => capture.enabled, set: (enabled: boolean) => change(track, { enabled }) },
  });
}

MediaStreamTrack.prototype.clone = function () {
  const copy = clone.call(this);
  const capture = captures.get(this);
  if (capture) adopt(copy, { ...capture });
  return copy;
};

/** Only one camera works at a time. The other one's track stays live and muted, also after this one has closed. */
function muteOtherCameras(deviceId: string): void {
  const others = liveTracks('video').filter((track) => captures.get(track)!.deviceId !== deviceId);
  for (const track of others) change(track, { muted: true });
}

MediaDevices.prototype.getUserMedia = async function (constraints) {
  // A hidden page waits until it is visible.
  while (document.hidden) await new Promise((resolve) => document.addEventListener('visibilitychange', resolve));
  const stream = await getUserMedia.call(this, constraints);
  for (const track of stream.getTracks()) {
    const { deviceId = '' } = track.getSettings();
    if (track.kind === 'video') setTimeout(() => muteOtherCameras(deviceId));
    adopt(track, { deviceId, enabled: true, muted: false, isDead: false });
  }
  return stream;
};

/** Until a device has been opened, Safari lists one of each kind without id and name. */
MediaDevices.prototype.enumerateDevices = async function () {
  if (captures.size > 0) return enumerateDevices.call(this);
  const unnamed = { deviceId: '', label: '', groupId: '' };
  return [
    { ...unnamed, kind: 'audioinput' },
    { ...unnamed, kind: 'videoinput' },
  ] as MediaDeviceInfo[];
};
