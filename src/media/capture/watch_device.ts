/** How long an iPhone may take to unmute the devices after a phone call, or when the page has come back. */
const unmuteTimeout = 3_000;

/** The tracks that the browser has muted, each with what to call when it is lost. */
const muted = new Map<MediaStreamTrack, (isPaused: boolean) => void>();
let deciding: ReturnType<typeof setTimeout> | undefined;

/**
 * Calls `onLost` once when the camera or microphone behind a track is lost. The caller then opens a device again. On
 * iPhones, a phone call mutes the track, and afterwards the track may stay silent or frozen although it is `live` and
 * says that it isn't muted. So there, a track that was muted counts as lost as soon as the call is over. Other browsers
 * resume such tracks, and may mute one for a moment when the device is busy.
 *
 * `isPaused`: the track is still muted although the page is back. The user may have paused the device with Safari's own
 * button, so the caller closes it, shows it as off and opens it only when the user switches it on.
 */
export function watchDevice(track: MediaStreamTrack, onLost: (isPaused: boolean) => void): void {
  const ended = new AbortController();
  const { signal } = ended;
  const lost = (isPaused: boolean) => {
    ended.abort();
    muted.delete(track);
    onLost(isPaused);
  };
  // Doesn't fire when our own code stops the track.
  track.addEventListener('ended', () => lost(false), { signal });
  // Only WebKit has it.
  if (!('audioSession' in navigator)) return;
  track.addEventListener('mute', () => muted.set(track, lost), { signal });
  track.addEventListener('unmute', decide, { signal });
}

document.addEventListener('visibilitychange', decide);

function decide(): void {
  clearTimeout(deciding);
  // Hidden pages can't open devices.
  if (document.visibilityState !== 'visible') return;
  const finish = () => {
    for (const [track, lost] of muted) if (track.readyState === 'live') lost(track.muted);
    muted.clear();
    resumePlayers();
  };
  if ([...muted.keys()].some((track) => track.muted)) deciding = setTimeout(finish, unmuteTimeout);
  else finish();
}

/** A phone call has also paused the players of voices and videos. They listen to this event. */
function resumePlayers(): void {
  dispatchEvent(new Event('phonecallend'));
}

/** Call it before a device is opened, because Safari then unmutes also those that the user has paused. */
export function closePausedDevices(): void {
  for (const [track, lost] of muted) if (track.muted && track.readyState === 'live') lost(true);
}

/** Opens camera or microphone. Closes those that the user has paused with Safari's own button. */
export async function openDevices(constraints: MediaStreamConstraints): Promise<MediaStream> {
  closePausedDevices();
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  // Without a touch, Safari resumes most players only while a device is open.
  resumePlayers();
  return stream;
}

export function stopStream(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}
