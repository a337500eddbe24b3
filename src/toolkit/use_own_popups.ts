import { useEffect, useState } from 'react';
import { useNavigator } from './navigator.tsx';
import { RoomPopups } from './room_popups.ts';

/** For menus and dialogs that have nothing left to say once the view that opened them is gone. */
export function useOwnPopups(): RoomPopups {
  const navigator = useNavigator();
  const [popups] = useState(() => new RoomPopups(navigator));
  useEffect(() => () => popups.closeAll(), [popups]);
  return popups;
}
