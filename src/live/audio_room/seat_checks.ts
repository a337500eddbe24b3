import { seatCount } from '../../../contract/request_limits.ts';
import { connectionFailure } from '../../data/api_failure.ts';
import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import type { LiveMediaConfig } from '../../media/media_config.ts';

export const changedAuthorization = () => connectionFailure('A autorização desta sala mudou. Entre novamente.');

/** Rejects when this device's microphone can't be used, so that the user doesn't get a seat without a voice. */
export async function checkMicrophone(): Promise<void> {
  const trial = {};
  if (!MediaCaptureLock.acquireAudioRoom(trial)) {
    throw connectionFailure('Encerre a chamada ou a transmissão atual antes de continuar.');
  }
  MediaCaptureLock.releaseAudioRoom(trial);
  // Some browsers can't query this permission, and many phones' web views have no `navigator.permissions`.
  const access = await navigator.permissions?.query({ name: 'microphone' }).catch(() => undefined);
  if (access?.state === 'denied') throw connectionFailure('Permita o microfone para falar na sala.');
}

/** Throws unless the authorisation has either both a seat and the right to speak, or neither. */
export function checkSeat({ audioOnly, publisher, audioSeat, audio }: LiveMediaConfig): void {
  const { seatIndex } = audio;
  const hasSeat = seatIndex !== undefined && seatIndex !== null;
  const exists = !hasSeat || (audioSeat !== undefined && audioSeat >= 0 && audioSeat < seatCount);
  if (!audioOnly || publisher !== hasSeat || !exists) throw changedAuthorization();
}
