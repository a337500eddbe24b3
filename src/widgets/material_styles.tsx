import createCache, { type EmotionCache, type StylisPlugin } from '@emotion/cache';
import { CacheProvider } from '@emotion/react';
import { type ReactNode, useEffect, useState } from 'react';

/** Material's styles lie in a layer of their own: any class of ours goes before them. */
function layeredCache(key: string, plugins: StylisPlugin[]): EmotionCache {
  const cache = createCache({ key, stylisPlugins: plugins });
  const insert = cache.insert;
  cache.insert = (selector, serialized, sheet, shouldCache) => {
    const styles = `@layer mui{${serialized.styles}}`;
    return insert(selector, { ...serialized, styles }, sheet, shouldCache);
  };
  return cache;
}

const leftToRight = layeredCache('mui', []);
let rightToLeft: EmotionCache | undefined;

/** Material writes its styles for left to right; languages of the other direction get them mirrored. */
export function MaterialStyles({ direction, children }: { direction: 'ltr' | 'rtl'; children: ReactNode }) {
  const [mirrored, setMirrored] = useState(rightToLeft);
  useEffect(() => {
    if (direction === 'ltr' || rightToLeft) return;
    import('@mui/stylis-plugin-rtl')
      .then(({ default: mirror }) => {
        rightToLeft ??= layeredCache('mui-rtl', [mirror]);
        setMirrored(rightToLeft);
      })
      .catch(reportError);
  }, [direction]);
  return <CacheProvider value={(direction === 'rtl' && mirrored) || leftToRight}>{children}</CacheProvider>;
}
