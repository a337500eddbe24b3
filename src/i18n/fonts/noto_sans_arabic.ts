import ranges from '@fontsource/noto-sans-arabic/unicode.json';
import { fontSlices } from './font_slices.ts';

export default fontSlices(
  ranges,
  import.meta.glob<string>(
    '/node_modules/@fontsource/noto-sans-arabic/files/noto-sans-arabic-arabic-{400,700}-normal.woff2',
    {
      query: '?url',
      import: 'default',
      eager: true,
    },
  ),
);
