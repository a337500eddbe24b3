/**
 * The country in which the device is, as two letters: the first that has its time zone, of those of its languages and of
 * `others`. A language alone doesn't tell: many people have their device in English.
 */
export function deviceCountry(others: readonly string[] = []): string | undefined {
  const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
  const spoken = navigator.languages.map((tag) => new Intl.Locale(tag).maximize().region);
  return [...spoken, ...others].find((country) => country !== undefined && timeZonesOf(country).includes(timeZone));
}

/** None in browsers that can't say. */
function timeZonesOf(country: string): readonly string[] {
  return new Intl.Locale(`und-${country}`).getTimeZones?.() ?? [];
}
