import { useEffect, useState } from 'react';
import { useNavigator } from './navigator.tsx';
import { PopupGroup } from './popup_group.ts';

/** For menus and dialogs that have nothing left to say once the view that opened them is gone. */
export function useOwnPopups(): PopupGroup {
  const navigator = useNavigator();
  const [popups] = useState(() => new PopupGroup(navigator));
  useEffect(() => () => popups.closeAll(), [popups]);
  return popups;
}
