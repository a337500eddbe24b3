/** An in-place Fourier transform. The length must be a power of two. */
export function transform(real: Float64Array, imaginary: Float64Array): void {
  const length = real.length;
  reverseBits(real, imaginary);
  for (let size = 2; size <= length; size *= 2) {
    const half = size / 2;
    const turn = (-2 * Math.PI) / size;
    const cosine = Float64Array.from({ length: half }, (_, index) => Math.cos(turn * index));
    const sine = Float64Array.from({ length: half }, (_, index) => Math.sin(turn * index));
    for (let block = 0; block < length; block += size) {
      for (let index = 0; index < half; index++) {
        const one = block + index;
        const other = one + half;
        const x = real[other]! * cosine[index]! - imaginary[other]! * sine[index]!;
        const y = real[other]! * sine[index]! + imaginary[other]! * cosine[index]!;
        real[other] = real[one]! - x;
        imaginary[other] = imaginary[one]! - y;
        real[one]! += x;
        imaginary[one]! += y;
      }
    }
  }
}

function reverseBits(real: Float64Array, imaginary: Float64Array): void {
  const length = real.length;
  for (let index = 1, mirrored = 0; index < length; index++) {
    let bit = length >> 1;
    for (; mirrored & bit; bit >>= 1) mirrored ^= bit;
    mirrored ^= bit;
    if (index >= mirrored) continue;
    [real[index], real[mirrored]] = [real[mirrored]!, real[index]!];
    [imaginary[index], imaginary[mirrored]] = [imaginary[mirrored]!, imaginary[index]!];
  }
}

/** The energy of `size` / 2 frequencies up to half the sample rate, around a position in the samples. */
export function energyAt(samples: Float32Array, centre: number, size: number): Float64Array {
  const first = Math.round(centre - size / 2);
  const real = Float64Array.from({ length: size }, (_, index) => {
    const window = 0.5 - 0.5 * Math.cos((2 * Math.PI * index) / size);
    return (samples[first + index] ?? 0) * window;
  });
  const imaginary = new Float64Array(size);
  transform(real, imaginary);
  return real.subarray(0, size / 2).map((value, index) => value ** 2 + imaginary[index]! ** 2);
}

/** Convolves the samples with a room's impulse response. Works in blocks, so that it can handle minutes of music. */
export function convolve(samples: Float32Array, impulseResponse: Float32Array): Float32Array {
  const size = 2 ** Math.ceil(Math.log2(impulseResponse.length * 2));
  const step = size - impulseResponse.length;
  const result = new Float32Array(samples.length + impulseResponse.length);
  const [responseReal, responseImaginary] = [new Float64Array(size), new Float64Array(size)];
  responseReal.set(impulseResponse);
  transform(responseReal, responseImaginary);
  for (let start = 0; start < samples.length; start += step) {
    const [real, imaginary] = [new Float64Array(size), new Float64Array(size)];
    real.set(samples.subarray(start, start + step));
    transform(real, imaginary);
    for (let index = 0; index < size; index++) {
      const [x, y] = [real[index]!, imaginary[index]!];
      real[index] = x * responseReal[index]! - y * responseImaginary[index]!;
      // The complex conjugate, so that the same transform can be used for the inverse.
      imaginary[index] = -(x * responseImaginary[index]! + y * responseReal[index]!);
    }
    transform(real, imaginary);
    const end = Math.min(size, result.length - start);
    for (let index = 0; index < end; index++) result[start + index]! += real[index]! / size;
  }
  return result;
}
