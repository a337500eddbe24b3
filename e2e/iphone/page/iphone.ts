import './missing_features.ts';
import { endInterruptions, interruptForBackground, interruptForPhoneCall } from './audio_contexts.ts';
import { killTracks, muteTracks, unmuteTracks } from './captured_tracks.ts';
import { allowAfterPhoneCall, pauseForBackground, pauseForPhoneCall, resumeFromBackground } from './players.ts';

declare global {
  interface Window {
    iphone: typeof iphone;
  }
}

let isHidden = false;
Object.defineProperties(document, {
  hidden: { get: () => isHidden },
  visibilityState: { get: () => (isHidden ? 'hidden' : 'visible') },
});

/** Safari tells the page before it changes the devices. */
async function setHidden(hidden: boolean): Promise<void> {
  isHidden = hidden;
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  await new Promise((resolve) => setTimeout(resolve));
}

/** What the user does outside the page. */
const iphone = {
  /** Opens another app, or locks the screen. The microphone continues. */
  async leave(): Promise<void> {
    await setHidden(true);
    muteTracks('video');
    pauseForBackground();
    interruptForBackground();
  },

  async comeBack(): Promise<void> {
    await setHidden(false);
    unmuteTracks('video');
    endInterruptions();
    resumeFromBackground();
  },

  /** Answers a phone call in the banner over the page, which stays visible. */
  takePhoneCall(): void {
    muteTracks('audio', 'video');
    pauseForPhoneCall();
    interruptForPhoneCall();
  },

  hangUp(): void {
    allowAfterPhoneCall();
    endInterruptions();
    killTracks();
    unmuteTracks('audio', 'video');
  },
};
window.iphone = iphone;
