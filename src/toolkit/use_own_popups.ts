import { useEffect, useState } from 'react';
import { useNavigator } from './navigator.tsx';
import { PopupGroup } from './popup_group.ts';

/** For menus and dialogs that must close when the view that opened them is unmounted. */
export function useOwnPopups(): PopupGroup {
  const navigator = useNavigator();
  const [popups] = useState(() => new PopupGroup(navigator));
  useEffect(() => () => popups.closeAll(), [popups]);
  return popups;
}
