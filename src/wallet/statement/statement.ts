import { day } from '../../../contract/durations.ts';
import type { OrvikApi } from '../../data/api.ts';
import { connectionFailure } from '../../data/api_failure.ts';
import { readDate } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonText } from '../../data/json.ts';
import { type LoadOptions, ServerState } from '../../data/server_state.ts';

/** One movement of diamonds, coins or dollars. Amounts are formatted with `statementAmount`. */
export interface StatementEntry {
  /** The identifier that support uses. */
  key: string;
  label: string;
  at: Date | undefined;
  status: string;
  amount: unknown;
  currency: string;
  before: unknown;
  after: unknown;
  method: string | undefined;
  recipient: string | undefined;
  reference: string;
  /** The operation that this one belongs to, if it is a different one. */
  relatedReference: string | undefined;
}

interface StatementFilters {
  currency: string;
  kind: string;
  /** A number of days, or "all". */
  period: string;
}

interface Pages {
  entries: readonly StatementEntry[];
  /** The cursor of the next page. Undefined after the last one. */
  next: string | undefined;
}

const none: readonly StatementEntry[] = [];

/** The movements of the signed-in user's wallet, loaded page by page. */
export class Statement extends ServerState<Pages> {
  filters: Readonly<StatementFilters>;
  /** The lower time bound. All pages of one list share it. */
  private from: string | undefined;

  constructor(api: OrvikApi, currency: string) {
    super(api, connectionFailure('Não foi possível concluir. Tente novamente.'));
    this.filters = { currency, kind: 'all', period: 'all' };
  }

  get entries(): readonly StatementEntry[] {
    return this.value?.entries ?? none;
  }

  get next(): string | undefined {
    return this.value?.next;
  }

  choose(filters: Partial<StatementFilters>): Promise<void> {
    this.filters = { ...this.filters, ...filters };
    return this.load();
  }

  /** Starts over, or adds the next page with `append`. If that fails, the previous pages stay. */
  override load({ append = false }: LoadOptions & { append?: boolean } = {}): Promise<void> {
    if (!append) {
      this.value = undefined;
      this.from = lowerBound(this.filters.period);
    }
    return super.load();
  }

  protected async read(): Promise<Pages> {
    const { entries } = this;
    const response = await this.api.request('GET', `/wallet/statement?${this.query}`);
    return { entries: [...entries, ...readEntries(response.entries)], next: jsonText(response.next) };
  }

  private get query(): string {
    const { currency, kind } = this.filters;
    const parts = { currency, kind, limit: '30', cursor: this.next, from: this.from };
    return Object.entries(parts)
      .filter((part): part is [string, string] => part[1] !== undefined)
      .map(([name, value]) => `${name}=${formEncoded(value)}`)
      .join('&');
  }
}

function lowerBound(period: string): string | undefined {
  return period === 'all' ? undefined : new Date(Date.now() - Number(period) * day).toISOString();
}

/** Encodes a value as the back-end expects it. `URLSearchParams` differs: it escapes "~" and leaves "*". */
function formEncoded(text: string): string {
  return encodeURIComponent(text)
    .replace(/[!'()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`)
    .replace(/%20/g, '+');
}

function readEntries(value: unknown): StatementEntry[] {
  // Leaving out malformed entries would make an incomplete statement look complete.
  if (!Array.isArray(value) || !value.every(isJsonMap)) {
    throw connectionFailure('O servidor enviou uma resposta inesperada. Tente novamente.');
  }
  return value.map(readEntry);
}

function readEntry(entry: JsonMap): StatementEntry {
  const text = (key: string) => jsonText(entry[key]) ?? '';
  const reference = text('reference');
  const related = jsonText(entry.related_id);
  return {
    key: text('key'),
    label: text('label'),
    at: readDate(entry.at),
    status: text('status'),
    amount: entry.amount,
    currency: text('currency'),
    before: entry.before,
    after: entry.after,
    method: jsonText(entry.method),
    recipient: jsonText(entry.recipient),
    reference,
    relatedReference: related === reference ? undefined : related,
  };
}
