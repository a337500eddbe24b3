import type { OrvikApi } from '../../data/api.ts';
import { requiredText } from '../../data/json.ts';

/** The address at which others find a live. */
export async function liveLink(api: OrvikApi, liveId: string): Promise<string> {
  return requiredText(await api.request('GET', `/lives/${encodeURIComponent(liveId)}/invitation`), 'url');
}
