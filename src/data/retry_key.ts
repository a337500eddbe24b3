import { randomUuid } from './uuid.ts';

/**
 * The idempotency key of a request that the user may repeat after a lost response. The same content gets the same key,
 * so that it takes effect once.
 */
export class RetryKey {
  private last: { readonly content: string; readonly key: string } | undefined;

  for(body: unknown): string {
    const content = JSON.stringify(body);
    if (this.last?.content !== content) this.last = { content, key: randomUuid() };
    return this.last.key;
  }

  /** Called once the outcome is known: the same content is a new request from then on. */
  settle(): void {
    this.last = undefined;
  }
}
