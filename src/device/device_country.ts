/**
 * The country in which the device is, as two letters: the first that has its time zone, of those of its languages and of
 * `others`. A language alone doesn't tell: many people have their device in English.
 */
export function deviceCountry(others: readonly string[] = []): string | undefined {
  const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
  const spoken = navigator.languages.map(regionOf);
  return [...spoken, ...others].find((country) => country !== undefined && timeZonesOf(country).includes(timeZone));
}

/** None where a web view names its language in a way of its own, such as "en_US@posix". */
function regionOf(tag: string): string | undefined {
  try {
    return new Intl.Locale(tag).maximize().region;
  } catch {
    return undefined;
  }
}

/** None in browsers that can't say. */
function timeZonesOf(country: string): readonly string[] {
  return new Intl.Locale(`und-${country}`).getTimeZones?.() ?? [];
}
