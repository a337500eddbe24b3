import { minPeopleQueryLength } from '../../../contract/text_lengths.ts';
import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import { jsonList, jsonMap } from '../../data/json.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { ChatPerson } from '../conversation_types.ts';

/** Typing is debounced by this many milliseconds. */
const debounceTime = 320;

/** Finds people by name or public id. Only the latest search updates the results. */
export class PeopleSearch extends Notifier {
  people: readonly ChatPerson[] = [];
  searching = false;
  /** `people` is the result of a search, and not empty because nothing was searched for. */
  searched = false;
  error: string | undefined;

  private readonly searches = new StaleGuard();
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** The text of the last search if it failed. It is repeated when the connection is back. */
  private missed: string | undefined;

  constructor(private readonly api: OrvikApi) {
    super();
    addEventListener('online', this.onOnline);
  }

  /** Searches when the user has stopped typing. */
  type(text: string): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.search(text), debounceTime);
  }

  async search(text: string): Promise<void> {
    clearTimeout(this.timer);
    const isCurrent = this.searches.begin();
    const query = text.trim();
    this.missed = undefined;
    if (query.length < minPeopleQueryLength) {
      this.people = [];
      this.searched = false;
      this.searching = false;
      this.error = undefined;
      this.notify();
      return;
    }
    this.searching = true;
    this.notify();
    try {
      const { users } = await this.api.request('GET', `/users/search?${new URLSearchParams({ q: query })}`);
      if (!isCurrent()) return;
      this.people = jsonList(users).map((user) => new ChatPerson(jsonMap(user)));
      this.searched = true;
      this.error = undefined;
    } catch (error) {
      if (!isCurrent()) return;
      if (!(error instanceof ApiFailure)) reportError(error);
      else this.error = error.message;
      this.missed = query;
    }
    this.searching = false;
    this.notify();
  }

  private readonly onOnline = () => {
    if (this.missed !== undefined) void this.search(this.missed);
  };

  dispose(): void {
    removeEventListener('online', this.onOnline);
    clearTimeout(this.timer);
    this.searches.end();
    this.clearListeners();
  }
}
