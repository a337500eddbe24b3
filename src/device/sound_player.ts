/** A player that was loaded during the last tap and isn't in use yet. */
let preloadedPlayer: HTMLAudioElement | undefined;

addEventListener(
  'click',
  () => {
    if (preloadedPlayer) return;
    preloadedPlayer = new Audio();
    preloadedPlayer.load();
  },
  { capture: true },
);

/**
 * Creates a player for sounds that start without a tap. Safari allows them only in a player that was loaded during a
 * tap: the last one, such as the tap that opened the live, or else the next one.
 */
export function soundPlayer(): HTMLAudioElement {
  const loaded = preloadedPlayer;
  preloadedPlayer = undefined;
  if (loaded) return loaded;
  const player = new Audio();
  const touched = new AbortController();
  const touch = () => {
    if (player.src || player.srcObject) return;
    player.load();
    touched.abort();
  };
  addEventListener('click', touch, { capture: true, signal: touched.signal });
  return player;
}
