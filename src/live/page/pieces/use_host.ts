import type { LivePerson } from '../../../people/live_person.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../room_page_types.ts';

/** Whose live this is: as the live says, and until it does, as the card said that led here. */
export function useHost({ controller, expected }: RoomPage): LivePerson | undefined {
  return useSelect(controller, ({ room }) => room?.host) ?? expected?.host;
}
