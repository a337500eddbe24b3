import type { PageNavigator, StackRoute } from './navigator.tsx';

/** The sheets and dialogs that belong to a room: they go when it goes. */
export class PopupGroup {
  private readonly open = new Set<StackRoute>();

  constructor(private readonly navigator: PageNavigator) {}

  /** `show` opens one popup; done when that is closed. */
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
