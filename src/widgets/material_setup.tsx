import createCache, { type EmotionCache, type StylisPlugin } from '@emotion/cache';
import { CacheProvider } from '@emotion/react';
import { ThemeProvider } from '@mui/material/styles';
import { type ReactNode, useEffect, useState } from 'react';
import { OrvikLocale } from '../i18n/locale.ts';
import { orvikTheme } from '../theme.ts';
import { useSelect } from '../toolkit/use_select.ts';

/** Puts Material UI's styles into a CSS layer, so that our own classes override them. */
function layeredCache(key: string, plugins: StylisPlugin[]): EmotionCache {
  const cache = createCache({ key, stylisPlugins: plugins });
  const insert = cache.insert;
  cache.insert = (selector, serialized, sheet, shouldCache) => {
    const styles = `@layer mui{${serialized.styles}}`;
    return insert(selector, { ...serialized, styles }, sheet, shouldCache);
  };
  return cache;
}

/** Arrow keys and menus in Material UI depend on this setting. */
const rightToLeftTheme = { ...orvikTheme, direction: 'rtl' } as const;

const leftToRight = layeredCache('mui', []);
let rightToLeft: EmotionCache | undefined;

/** Provides theme and styles for Material UI's components. Import the lazy version from lazy_page.tsx instead. */
export function Material({ children }: { children: ReactNode }) {
  const direction = useSelect(OrvikLocale.instance, (language) => language.direction);
  return (
    <CacheProvider value={useStyleCache(direction)}>
      <ThemeProvider theme={direction === 'rtl' ? rightToLeftTheme : orvikTheme}>{children}</ThemeProvider>
    </CacheProvider>
  );
}

/** Material UI's styles are written for left to right. This plugin mirrors them for right-to-left languages. */
async function loadMirrored(): Promise<EmotionCache> {
  const { default: mirror } = await import('@mui/stylis-plugin-rtl');
  rightToLeft ??= layeredCache('mui-rtl', [mirror]);
  return rightToLeft;
}

/** Loads the mirrored styles before a page is shown, whose layout would otherwise flip visibly. */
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
