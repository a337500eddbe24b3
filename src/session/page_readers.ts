import { isJsonMap } from '../data/json.ts';
import type { StackRoute } from '../toolkit/navigator.tsx';

const storageKey = 'orvik.pages.v1';
/** How many closed pages are remembered, because Forward can open them again. */
const maxClosedPages = 100;

/**
 * Remembers which user last saw each page of this tab. Pages are identified by their route's ID, which the browser's
 * history keeps: after a reload, and with Back and Forward, a page is opened again with the same ID.
 */
export class PageReaders {
  private readonly readers = new Map<string, string>(Object.entries(load()));

  of({ id }: StackRoute): string | undefined {
    return this.readers.get(id);
  }

  remember(routes: readonly StackRoute[], userId: string): void {
    const open = new Set(routes.map(({ id }) => id));
    const unknown = [...open].filter((id) => this.readers.get(id) !== userId);
    if (unknown.length === 0) return;
    for (const id of unknown) this.readers.set(id, userId);
    const closed = [...this.readers.keys()].filter((id) => !open.has(id));
    for (const id of closed.slice(0, -maxClosedPages)) this.readers.delete(id);
    try {
      sessionStorage.setItem(storageKey, JSON.stringify(Object.fromEntries(this.readers)));
    } catch {
      // Without storage, a reload forgets whose pages they were.
    }
  }
}

function load(): Record<string, string> {
  try {
    const stored: unknown = JSON.parse(sessionStorage.getItem(storageKey) ?? 'null');
    return isJsonMap(stored) ? (stored as Record<string, string>) : {};
  } catch {
    return {};
  }
}
