import type { OrvikApi } from '../data/api.ts';

const freshFor = 30_000;

/** The feature flag of the ranking, which the back-end sets. Throttled to one request in 30 seconds. */
export class RankingAvailability {
  available: boolean | undefined;
  private checkedAt: number | undefined;
  private check: Promise<void> | undefined;

  constructor(
    private readonly api: OrvikApi,
    private readonly onChecked: () => void,
  ) {}

  async refresh(force: boolean): Promise<void> {
    const isFresh = this.checkedAt !== undefined && performance.now() - this.checkedAt < freshFor;
    if (!this.check && isFresh && !force) return;
    this.check ??= this.ask().finally(() => {
      this.check = undefined;
    });
    await this.check;
  }

  private async ask(): Promise<void> {
    try {
      const response = await this.api.request('GET', '/rankings/availability', { auth: false });
      this.available = response.normalEnabled === true;
      this.checkedAt = performance.now();
      this.onChecked();
    } catch {
      // Keeps the last known value. The next call retries.
    }
  }
}
