import { useEffect, useState } from 'react';
import { useSession } from '../scopes.tsx';
import { useRoute } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';

/** Closes the caller's page with the session that it was opened in: it holds what only that person may see. */
export function useClosingWithSession(): void {
  const route = useRoute();
  const owner = useSelect(useSession(), (session) => session.owner);
  const [first] = useState(owner);
  useEffect(() => {
    if (owner !== first) route.close();
  }, [route, owner, first]);
}
