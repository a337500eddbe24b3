/*
 * Shapes the tone of a sound with a chain of biquad filters. `coefficientsOf` turns a band into
 * five numbers, and `pass` applies them to one channel, so that each band works on the result of
 * the one before. The channels share coefficients but no filter state.
 */
import { type Stereo, sampleRate } from './stereo.ts';

export interface Band {
  /** The type of filter. `highpass` and `lowpass` cut, the others boost or reduce a range. */
  kind: 'highpass' | 'lowpass' | 'lowShelf' | 'highShelf' | 'bell';
  /**
   * The corner of a cut, or the middle of a bell or of a shelf's slope. It must stay below half of
   * `sampleRate`, because beyond that `width` turns negative and the filter becomes unstable.
   */
  hertz: number;
  /** The gain of shelves and bells. */
  decibels?: number;
  /** The bandwidth of a bell: 0.5 spans some octaves, 3 a few notes. */
  sharpness?: number;
}

/** The coefficients of a biquad filter. */
export interface Coefficients {
  input: readonly [number, number, number];
  /**
   * The weights of the last two results, which `pass` subtracts.
   */
  output: readonly [number, number];
}

/**
 * Without bands, this returns `sound` itself and not a copy.
 */
export function equalised(sound: Stereo, bands: readonly Band[]): Stereo {
  return bands
    .map(coefficientsOf)
    .reduce<Stereo>(([left, right], band) => [pass(left, band), pass(right, band)], sound);
}

/**
 * Starts as if silence came before, so a sound filtered in pieces would differ at the seams.
 */
export function pass(samples: Float32Array, { input, output }: Coefficients): Float32Array {
  const [now, before, earlier] = input;
  const [last, lastButOne] = output;
  const result = new Float32Array(samples.length);
  let [x1, x2, y1, y2] = [0, 0, 0, 0];
  for (let place = 0; place < samples.length; place++) {
    const x = samples[place]!;
    const y = now * x + before * x1 + earlier * x2 - last * y1 - lastButOne * y2;
    result[place] = y;
    // The older value must move first, or both would hold the newest sample.
    x2 = x1;
    x1 = x;
    y2 = y1;
    y1 = y;
  }
  return result;
}

function coefficientsOf({ kind, hertz, decibels = 0, sharpness = Math.SQRT1_2 }: Band): Coefficients {
  const turn = (2 * Math.PI * hertz) / sampleRate;
  const cosine = Math.cos(turn);
  const width = Math.sin(turn) / (2 * sharpness);
  // Half of the gain, because the bell applies it twice: 12 dB gives about 2, and the middle of
  // the bell is multiplied by 2 and divided by 1/2, so by 4.
  const gain = 10 ** (decibels / 40);
  // Dividing by `whole` gives the current result a weight of 1, as `pass` assumes.
  const scaled = (whole: number, input: [number, number, number], output: [number, number]): Coefficients => ({
    input: [input[0] / whole, input[1] / whole, input[2] / whole],
    output: [output[0] / whole, output[1] / whole],
  });
  const plain: [number, number] = [-2 * cosine, 1 - width];
  if (kind === 'highpass') return scaled(1 + width, [(1 + cosine) / 2, -1 - cosine, (1 + cosine) / 2], plain);
  if (kind === 'lowpass') return scaled(1 + width, [(1 - cosine) / 2, 1 - cosine, (1 - cosine) / 2], plain);
  if (kind === 'bell') {
    return scaled(1 + width / gain, [1 + width * gain, -2 * cosine, 1 - width * gain], [-2 * cosine, 1 - width / gain]);
  }
  // A high shelf is a mirrored low shelf.
  const end = kind === 'lowShelf' ? 1 : -1;
  const tilt = (gain - 1) * cosine * end;
  const slope = 2 * Math.sqrt(gain) * width;
  // At 0 dB, the input and output terms are equal, so a shelf changes nothing.
  return scaled(
    gain + 1 + tilt + slope,
    [
      gain * (gain + 1 - tilt + slope),
      2 * gain * end * (gain - 1 - (gain + 1) * cosine * end),
      gain * (gain + 1 - tilt - slope),
    ],
    [-2 * end * (gain - 1 + (gain + 1) * cosine * end), gain + 1 + tilt - slope],
  );
}
