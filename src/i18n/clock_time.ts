/** Local time as hours and minutes, such as 09:05. Empty for undefined. */
export function clockTime(moment: Date | undefined): string {
  if (!moment) return '';
  return [moment.getHours(), moment.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
}

/** A duration in seconds as minutes and seconds, such as 0:07, 1:15 or 60:00. */
export function minutesAndSeconds(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;
}
