import type { PageNavigator, StackRoute } from './navigator.tsx';

/** Remembers open popups, to close them together with the room or view that they belong to. */
export class PopupGroup {
  private readonly open = new Set<StackRoute>();

  constructor(private readonly navigator: PageNavigator) {}

  /** `show` opens one popup. Resolves when that is closed. */
  async record<T>(show: (navigator: PageNavigator) => Promise<T>): Promise<T> {
    const closed = show(this.navigator);
    const route = this.navigator.top;
    this.open.add(route);
    try {
      return await closed;
    } finally {
      this.open.delete(route);
    }
  }

  closeAll(): void {
    const routes = [...this.open];
    this.open.clear();
    for (const route of routes) route.close();
  }
}
