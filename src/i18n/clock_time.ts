/** The local hour and minute, such as 09:05; an empty text for no time. */
export function clockTime(moment: Date | undefined): string {
  if (!moment) return '';
  return [moment.getHours(), moment.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
}

/** Seconds as minutes and seconds: 0:07, 1:15, 60:00. */
export function minutesAndSeconds(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;
}
