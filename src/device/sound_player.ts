/**
 * Creates a player for sounds that start without a tap. Safari allows them only in a player that was loaded during a
 * tap, so the next tap on the page does that.
 */
export function soundPlayer(): HTMLAudioElement {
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
