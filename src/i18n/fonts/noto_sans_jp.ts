import ranges from '@fontsource/noto-sans-jp/unicode.json';
import { fontSlices } from './font_slices.ts';

export default fontSlices(
  ranges,
  import.meta.glob<string>('/node_modules/@fontsource/noto-sans-jp/files/noto-sans-jp-[0-9]*-{400,700}-normal.woff2', {
    query: '?url',
    import: 'default',
    eager: true,
  }),
);
