/** A file of a web font that is split by character ranges. The browser loads only the slices that a text needs. */
export interface FontSlice {
  address: string;
  unicodeRange: string;
  bold: boolean;
}

/**
 * Combines a font package's table of character ranges with the addresses of its files. Their names contain the slice
 * and the weight: ".../noto-sans-sc-4-400-normal.woff2" is the slice "[4]".
 */
export function fontSlices(ranges: Record<string, string>, files: Record<string, string>): FontSlice[] {
  return Object.entries(files).flatMap(([path, address]) => {
    const match = /-([a-z]+|\d+)-(400|700)-normal\.woff2$/.exec(path);
    const unicodeRange = match && (ranges[match[1]!] ?? ranges[`[${match[1]}]`]);
    return unicodeRange ? [{ address, unicodeRange, bold: match[2] === '700' }] : [];
  });
}
