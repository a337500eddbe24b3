import ranges from '@fontsource/noto-sans-devanagari/unicode.json';
import { fontSlices } from './font_slices.ts';

export default fontSlices(
  ranges,
  import.meta.glob<string>(
    '/node_modules/@fontsource/noto-sans-devanagari/files/noto-sans-devanagari-devanagari-{400,700}-normal.woff2',
    {
      query: '?url',
      import: 'default',
      eager: true,
    },
  ),
);
