import { connectionFailure } from '../../data/api_failure.ts';
import type { LiveMediaConfig } from '../../media/media_config.ts';
import { seatCount } from './audio_room_state.ts';

export const changedAuthorization = () => connectionFailure('A autorização desta sala mudou. Entre novamente.');

/** The seat and the right to speak come together. */
export function checkSeat({ audioOnly, publisher, audioSeat, audio }: LiveMediaConfig): void {
  const { seatIndex } = audio;
  const hasSeat = seatIndex !== undefined && seatIndex !== null;
  const exists = !hasSeat || (audioSeat !== undefined && audioSeat >= 0 && audioSeat < seatCount);
  if (!audioOnly || publisher !== hasSeat || !exists) throw changedAuthorization();
}
