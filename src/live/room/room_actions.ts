import type { RoomActions, RoomPage } from './room_parts.ts';

/** Where this room leads; a feature that comes later adds its line. */
export function roomActions(_room: RoomPage): RoomActions {
  return {};
}
