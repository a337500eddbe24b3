/**
 * A player for sounds that come by themselves, long after the last press. Safari allows them only to a player that was
 * loaded during a press: the next one anywhere sees to that.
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
