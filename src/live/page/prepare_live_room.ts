/** Whoever looks at lives or prepares one soon opens one: its page is fetched while nothing else is. */
export function prepareLiveRoom(): void {
  requestIdleCallback(() => import('./live_room_screen.tsx').catch(() => {}));
}
