import type { OrvikApi } from '../../data/api.ts';
import { requiredText } from '../../data/json.ts';

/** Requests the address that opens a live. */
export async function liveLink(api: OrvikApi, liveId: string): Promise<string> {
  return requiredText(await api.request('GET', `/lives/${encodeURIComponent(liveId)}/invitation`), 'url');
}
