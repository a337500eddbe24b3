/** One file of a web font that is cut by character ranges: the browser fetches the slices that a text needs. */
export interface FontSlice {
  address: string;
  unicodeRange: string;
  bold: boolean;
}

/**
 * Joins a font package's table of character ranges with the addresses of its files, which are named after the
 * slice and the weight: ".../noto-sans-sc-4-400-normal.woff2" holds the range "[4]".
 */
export function fontSlices(ranges: Record<string, string>, files: Record<string, string>): FontSlice[] {
  return Object.entries(files).flatMap(([path, address]) => {
    const match = /-([a-z]+|\d+)-(400|700)-normal\.woff2$/.exec(path);
    const unicodeRange = match && (ranges[match[1]!] ?? ranges[`[${match[1]}]`]);
    return unicodeRange ? [{ address, unicodeRange, bold: match[2] === '700' }] : [];
  });
}
