import { onTestFinished, vi } from 'vitest';

/** Makes `watchDevice` treat this browser as Safari on an iPhone, until the test ends. */
export function pretendIPhone(): void {
  Object.defineProperty(navigator, 'audioSession', { value: {}, configurable: true });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'audioSession'));
}

/** The user pauses a device with Safari's own button. */
export function pauseInSafari(track: MediaStreamTrack): void {
  vi.spyOn(track, 'muted', 'get').mockReturnValue(true);
  track.dispatchEvent(new Event('mute'));
}

/** The user looks at another tab and comes back. Meanwhile, an iPhone mutes the camera. */
export function lookAway(camera?: MediaStreamTrack): void {
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  camera?.dispatchEvent(new Event('mute'));
  document.dispatchEvent(new Event('visibilitychange'));
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
}

/**
 * What an iPhone does to a microphone's track during a phone call. Afterwards the track is still `live`, but delivers
 * nothing more.
 */
export const phoneCalls = {
  'in a banner over the page': (track: MediaStreamTrack) => {
    track.dispatchEvent(new Event('mute'));
    track.dispatchEvent(new Event('unmute'));
  },
  'that hides the page': lookAway,
};
