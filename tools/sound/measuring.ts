import { equalised } from './equaliser.ts';
import { loudness } from './loudness.ts';
import { energyAt } from './spectrum.ts';
import { peak, reshape, type Stereo, sampleRate, toDecibels } from './stereo.ts';

export const bandEdges = [0, 200, 1000, 2500, 5000, 10_000, 24_000];

/** The energy in each frequency band, in decibels relative to the total. */
export function bandsOf(sound: Stereo): number[] {
  const size = 4096;
  const middle = sound[0].map((sample, place) => sample + sound[1][place]!);
  const sums = bandEdges.slice(1).map(() => 0);
  for (let centre = size / 2; centre < middle.length; centre += size / 2) {
    energyAt(middle, centre, size).forEach((energy, index) => {
      const hertz = (index * sampleRate) / size;
      sums[bandEdges.findLastIndex((edge) => hertz >= edge)]! += energy;
    });
  }
  const whole = sums.reduce((sum, value) => sum + value, 0);
  return sums.map((sum) => 10 * Math.log10(sum / whole + 1e-9));
}

/** How many milliseconds of silence come before the sound. */
export function silentStart(sound: Stereo): number {
  const step = sampleRate / 1000;
  const audible = peak(sound) / 30;
  let place = 0;
  while (place < sound[0].length && peak(sound, place, place + step) < audible) place += step;
  return place / step;
}

/** The level of the last hundredth of a second in decibels. Anything but silence ends with a click. */
export function endLevel(sound: Stereo): number {
  return toDecibels(peak(sound, sound[0].length - sampleRate / 100));
}

/** How many decibels are lost on a phone's speaker, which hardly plays anything below 400 Hz. */
export function lostOnPhones(sound: Stereo): number {
  const small = equalised(sound, [
    { kind: 'highpass', hertz: 400 },
    { kind: 'highpass', hertz: 400 },
  ]);
  return loudness(sound).loudest - loudness(small).loudest;
}

/** How many decibels are lost when both channels are mixed to mono. */
export function lostInMono(sound: Stereo): number {
  const mono = reshape(sound, (_, time) => {
    const place = Math.round(time * sampleRate);
    return (sound[0][place]! + sound[1][place]!) / 2;
  });
  return loudness(sound).loudest - loudness(mono).loudest;
}

/**
 * Returns the seconds at which there are clicks: isolated sharp steps. An instrument's attack isn't one, because the
 * note continues.
 */
export function clicks(sound: Stereo): number[] {
  const highest = equalised(sound, [
    { kind: 'highpass', hertz: 9000 },
    { kind: 'highpass', hertz: 9000 },
  ]);
  const step = sampleRate / 2000;
  const moments = Array.from({ length: Math.floor(sound[0].length / step) }, (_, index) =>
    peak(highest, index * step, (index + 1) * step),
  );
  return moments.flatMap((level, index) => {
    const around = [...moments.slice(Math.max(0, index - 14), index - 1), ...moments.slice(index + 3, index + 14)];
    return index > 14 && level > 0.002 && level > 3 * Math.max(...around) ? [(index * step) / sampleRate] : [];
  });
}
