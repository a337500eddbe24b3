import type { FontSlice } from './fonts/font_slices.ts';
import { languages, type ScriptFont } from './languages.ts';

const packages: Record<ScriptFont, () => Promise<{ default: FontSlice[] }>> = {
  NotoSansDevanagari: () => import('./fonts/noto_sans_devanagari.ts'),
  NotoSansArabic: () => import('./fonts/noto_sans_arabic.ts'),
  NotoSansSC: () => import('./fonts/noto_sans_sc.ts'),
  NotoSansJP: () => import('./fonts/noto_sans_jp.ts'),
  NotoSansKR: () => import('./fonts/noto_sans_kr.ts'),
};

/** Devanagari letters are smaller than Latin ones at the same size, and hard to read in our smallest texts. */
const looks: Partial<Record<ScriptFont, { sizeAdjust: string }>> = { NotoSansDevanagari: { sizeAdjust: '107%' } };

/** The font that was loaded last, and is therefore in the browser's cache. */
const loadedKey = 'orvik.font.loaded';

export function hasScriptFont(family: ScriptFont): boolean {
  try {
    return localStorage.getItem(loadedKey) === family;
  } catch {
    return false;
  }
}

/**
 * Whether the device has its own letters for a script. If it has none, two different letters are drawn as the same box.
 */
export function deviceHasLetters(family: ScriptFont): boolean {
  const letters = nameIn(family).match(/\p{L}/gu)!;
  const pen = new OffscreenCanvas(24, 24).getContext('2d', { willReadFrequently: true });
  if (!pen) return true;
  const [one, other] = letters.map((letter) => {
    pen.reset();
    pen.font = '18px sans-serif';
    pen.fillText(letter, 2, 18);
    return pen.getImageData(0, 0, 24, 24).data.join();
  });
  return one !== other;
}

/** The name of the font's language in its own script. */
function nameIn(family: ScriptFont): string {
  return languages.find((language) => 'font' in language && language.font === family)!.name;
}

/** Registers the font, and loads the slice with the language's own name to check that the files are available. */
export async function loadScriptFont(family: ScriptFont): Promise<void> {
  const { default: slices } = await packages[family]();
  const faces = slices.map(
    ({ address, unicodeRange, bold }) =>
      new FontFace(family, `url("${address}") format("woff2")`, {
        unicodeRange,
        weight: bold ? '600 900' : '100 599',
        display: 'swap',
        ...looks[family],
      }),
  );
  for (const face of faces) document.fonts.add(face);
  try {
    await document.fonts.load(`1rem ${family}`, nameIn(family));
  } catch (error) {
    // A `FontFace` that failed can't be loaded again, so the next attempt creates new ones.
    for (const face of faces) document.fonts.delete(face);
    throw error;
  }
  try {
    localStorage.setItem(loadedKey, family);
  } catch {
    // The next visit uses the device's letters first again.
  }
}
