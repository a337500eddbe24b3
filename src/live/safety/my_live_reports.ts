import type { OrvikApi } from '../../data/api.ts';
import { failureText } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';

interface OwnReport {
  category: string;
  /** "room", "message" or "person". */
  subject: string;
  /** "pending", "dismissed", or any other value if action was taken. */
  status: string;
  createdAt: number | undefined;
}

/** The user's own reports about lives, newest first. */
export class MyLiveReports extends Notifier {
  /** Undefined until they have loaded. */
  reports: readonly OwnReport[] | undefined;
  busy = false;
  error: string | undefined;
  private readonly loads = new StaleGuard();

  constructor(private readonly api: OrvikApi) {
    super();
  }

  async load(): Promise<void> {
    const isCurrent = this.loads.begin();
    this.busy = true;
    this.notify();
    try {
      const response = await this.api.request('GET', '/live-reports/mine');
      if (!isCurrent()) return;
      this.reports = jsonList(response.reports)
        .map(jsonMap)
        .map((report) => ({
          category: jsonText(report.category) ?? '',
          subject: jsonText(report.subject) ?? '',
          status: jsonText(report.status) ?? '',
          createdAt: readInstant(report.created_at),
        }));
      this.error = undefined;
    } catch (error) {
      if (!isCurrent()) return;
      this.error = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
    }
    this.busy = false;
    this.notify();
  }

  dispose(): void {
    this.loads.end();
    this.clearListeners();
  }
}
