import type { LivePerson } from '../../../people/live_person.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';

/** The host of the live. Until the live has loaded, the host that its card named. */
export function useHost({ controller, expected }: RoomPage): LivePerson | undefined {
  return useSelect(controller, ({ room }) => room?.host) ?? expected?.host;
}
