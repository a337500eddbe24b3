/**
 * Calls `onLost` once when the camera or microphone behind a track is lost. The caller then opens a device again. On
 * iPhones, a phone call mutes the track, and afterwards the track may stay silent or frozen although it is `live` and
 * says that it isn't muted. So there, a track that was muted counts as lost as soon as the call is over. Other browsers
 * resume such tracks, and may mute one for a moment when the device is busy.
 */
export function watchDevice(track: MediaStreamTrack, onLost: () => void): void {
  const ended = new AbortController();
  const { signal } = ended;
  const lost = () => {
    ended.abort();
    onLost();
  };
  // Doesn't fire when our own code stops the track.
  track.addEventListener('ended', lost, { signal });
  // Only WebKit has it.
  if (!('audioSession' in navigator)) return;
  let wasMuted = false;
  const resumed = () => {
    if (track.readyState === 'ended') ended.abort();
    // Hidden pages can't open devices.
    else if (wasMuted && document.visibilityState === 'visible') lost();
  };
  track.addEventListener('mute', () => (wasMuted = true), { signal });
  track.addEventListener('unmute', resumed, { signal });
  document.addEventListener('visibilitychange', resumed, { signal });
}
