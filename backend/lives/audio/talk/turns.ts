/** Invented talk goes in turns of so many seconds: a sentence, and the breath after it. */
export const turnSeconds = 4;
/** How many sentences each recorded voice knows. */
export const sentences = 10;

const hostTurns = [0, 1, 5, 9, 10, 14];

/** Hosts are recorded over their music, so that their turns stand fixed; the others fill the rest. */
export function isHostTurn(turn: number): boolean {
  return hostTurns.includes(turn % 18);
}
