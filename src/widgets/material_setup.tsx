import createCache, { type EmotionCache, type StylisPlugin } from '@emotion/cache';
import { CacheProvider } from '@emotion/react';
import { ThemeProvider } from '@mui/material/styles';
import { type ReactNode, useEffect, useState } from 'react';
import { OrvikLocale } from '../i18n/locale.ts';
import { orvikTheme } from '../theme.ts';
import { useSelect } from '../toolkit/use_select.ts';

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

/** Arrow keys and menus follow it. */
const rightToLeftTheme = { ...orvikTheme, direction: 'rtl' } as const;

const leftToRight = layeredCache('mui', []);
let rightToLeft: EmotionCache | undefined;

/** The look of Material's controls. Whoever wants it imports the lazy one of lazy_page.tsx. */
export function Material({ children }: { children: ReactNode }) {
  const direction = useSelect(OrvikLocale.instance, (language) => language.direction);
  return (
    <CacheProvider value={useStyleCache(direction)}>
      <ThemeProvider theme={direction === 'rtl' ? rightToLeftTheme : orvikTheme}>{children}</ThemeProvider>
    </CacheProvider>
  );
}

/** Material writes its styles for left to right; languages of the other direction get them mirrored. */
async function loadMirrored(): Promise<EmotionCache> {
  const { default: mirror } = await import('@mui/stylis-plugin-rtl');
  rightToLeft ??= layeredCache('mui-rtl', [mirror]);
  return rightToLeft;
}

/** Fetches what the direction of the language needs: otherwise a page would turn round under its reader's eyes. */
export async function prepareDirection(): Promise<void> {
  if (OrvikLocale.instance.direction === 'rtl') await loadMirrored().catch(reportError);
}

function useStyleCache(direction: 'ltr' | 'rtl'): EmotionCache {
  const [mirrored, setMirrored] = useState(rightToLeft);
  useEffect(() => {
    if (direction === 'rtl' && !mirrored) loadMirrored().then(setMirrored, reportError);
  }, [direction, mirrored]);
  return (direction === 'rtl' && mirrored) || leftToRight;
}
