/*
 * Fetches the reports that the user has sent about lives and turns the untyped response into
 * records for the screen. `read()` supplies the value, while the loading and error state that the
 * screen selects comes with `ServerState`.
 */
import type { OrvikApi } from '../../data/api.ts';
import { connectionFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { ServerState } from '../../data/server_state.ts';

interface OwnReport {
  category: string;
  /** "room", "message" or "person". */
  subject: string;
  /** "pending", "dismissed", or any other value if action was taken. */
  status: string;
  createdAt: number | undefined;
}

/** The user's own reports about lives, newest first. */
export class MyLiveReports extends ServerState<readonly OwnReport[]> {
  protected override readonly keepsFailure = true;

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível concluir. Tente novamente.'));
  }

  protected async read(): Promise<readonly OwnReport[]> {
    const { reports } = await this.api.request('GET', '/live-reports/mine');
    // Keeps the order of the response; nothing is sorted here. A missing text becomes an empty
    // string, so the entry still appears in the list.
    return jsonList(reports)
      .map(jsonMap)
      .map((report) => ({
        category: jsonText(report.category) ?? '',
        subject: jsonText(report.subject) ?? '',
        status: jsonText(report.status) ?? '',
        createdAt: readInstant(report.created_at),
      }));
  }
}
