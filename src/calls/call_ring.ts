import { soundPlayer } from '../device/sound_player.ts';
import type { ChatCallController } from './call_controller.ts';

const sounds = {
  incoming: '/assets/orvik/sounds/call-ring.mp3',
  outgoing: '/assets/orvik/sounds/call-waiting.mp3',
};

/**
 * Plays the ringtone while a call is ringing. The back-end decides how long that is. Returns a function that stops it.
 */
export function ringWithCalls(calls: ChatCallController): () => void {
  let playing: keyof typeof sounds | undefined;
  const player = soundPlayer();
  player.loop = true;

  const follow = () => {
    const isRinging = calls.call?.status === 'ringing' && !calls.accepting;
    const wanted = isRinging ? (calls.incoming ? 'incoming' : 'outgoing') : undefined;
    if (wanted === playing) return;
    playing = wanted;
    if (!wanted) return player.pause();
    player.src = sounds[wanted];
    // Browsers block sound until the user has touched the page. The call screen is shown anyway.
    player.play().catch(() => {});
  };
  const unsubscribe = calls.subscribe(follow);
  return () => {
    unsubscribe();
    player.pause();
  };
}
