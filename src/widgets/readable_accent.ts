/** A background of the light appearance. Text in accent colours must be readable on it. */
const raisedSurface = [240, 233, 250];
const minContrast = 4.5;
const step = 0.12;
const maxSteps = 20;

/**
 * Returns a text colour for a decorative colour (#rrggbb): the same in dark mode, and a darker one with enough contrast
 * in light mode.
 */
export function readableAccent(color: string): string {
  let channels = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
  for (let i = 0; i < maxSteps && contrast(channels, raisedSurface) < minContrast; i++) {
    channels = channels.map((channel) => channel * (1 - step));
  }
  return `light-dark(rgb(${channels.map(Math.round).join(' ')}), ${color})`;
}

function contrast(one: readonly number[], other: readonly number[]): number {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (light! + 0.05) / (dark! + 0.05);
}

function luminance(channels: readonly number[]): number {
  const [red, green, blue] = channels.map((channel) => {
    const part = channel / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
}
