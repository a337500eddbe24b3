import { useEffect, useState } from 'react';

/**
 * The address of a picture that couldn't be loaded, for a placeholder. Forgotten when the network is back, so that the
 * picture loads again.
 */
export function useBrokenPicture(): [string | undefined, (address: string) => void] {
  const [broken, setBroken] = useState<string>();
  useEffect(() => {
    if (broken === undefined) return;
    const retry = () => setBroken(undefined);
    addEventListener('online', retry);
    return () => removeEventListener('online', retry);
  }, [broken]);
  return [broken, setBroken];
}
