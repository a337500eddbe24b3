import { soundPlayer } from '../device/sound_player.ts';

// Created as soon as this code is preloaded, so usually before the tap that opens a live. A listener of an audio room
// receives four voices, and a battle has the sound of two lives.
const players = [soundPlayer(), soundPlayer(), soundPlayer(), soundPlayer()];

/**
 * Returns a player for the sound of a live or an audio room. Safari lets only players sound that were loaded during a
 * tap, and the sound comes later than the tap that opens the room. Removing its `srcObject` makes the player available
 * again.
 */
export function livePlayer(): HTMLAudioElement {
  return players.find(({ srcObject }) => !srcObject) ?? new Audio();
}
