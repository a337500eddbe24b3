import { soundPlayer } from '../device/sound_player.ts';
import type { ChatCallController } from './call_controller.ts';

const sounds = {
  /** Somebody calls. */
  incoming: '/assets/orvik/sounds/call-ring.mp3',
  /** It rings at the other end. */
  outgoing: '/assets/orvik/sounds/call-waiting.mp3',
};

/**
 * Lets a call be heard until it is answered or the back-end, which decides for how long it rings, gives it up. Gives the
 * function that ends it.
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
    // A page that nobody has touched yet may not sound: the call is seen all the same.
    player.play().catch(() => {});
  };
  const stopListening = calls.addListener(follow);
  return () => {
    stopListening();
    player.pause();
  };
}
