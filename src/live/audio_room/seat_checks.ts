import { connectionFailure } from '../../data/api_failure.ts';
import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import type { LiveMediaConfig } from '../../media/media_config.ts';
import { seatCount } from './seats_and_requests.ts';

export const changedAuthorization = () => connectionFailure('A autorização desta sala mudou. Entre novamente.');

/** Fails when this device's microphone can't be had: nobody should be let onto a seat that they can't take. */
export async function checkMicrophone(): Promise<void> {
  const trial = {};
  if (!MediaCaptureLock.acquireAudioRoom(trial)) {
    throw connectionFailure('Encerre a chamada ou a transmissão atual antes de continuar.');
  }
  MediaCaptureLock.releaseAudioRoom(trial);
  // Some browsers don't tell, and the web views of many phones can't even be asked.
  const access = await navigator.permissions?.query({ name: 'microphone' }).catch(() => undefined);
  if (access?.state === 'denied') throw connectionFailure('Permita o microfone para falar na sala.');
}

/** The seat and the right to speak come together. */
export function checkSeat({ audioOnly, publisher, audioSeat, audio }: LiveMediaConfig): void {
  const { seatIndex } = audio;
  const hasSeat = seatIndex !== undefined && seatIndex !== null;
  const exists = !hasSeat || (audioSeat !== undefined && audioSeat >= 0 && audioSeat < seatCount);
  if (!audioOnly || publisher !== hasSeat || !exists) throw changedAuthorization();
}
