/** The length of a turn: one sentence and a pause. */
export const turnSeconds = 4;
/** How many sentences each recorded voice has. */
export const sentences = 10;

const hostTurns = [0, 1, 5, 9, 10, 14];

/** The host's voice is recorded over the music, so its turns are fixed. Guests use the others. */
export function isHostTurn(turn: number): boolean {
  return hostTurns.includes(turn % 18);
}
