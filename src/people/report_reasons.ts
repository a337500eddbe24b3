import type { OrvikApi } from '../data/api.ts';

/** Why something can be reported, in the order in which it is offered. Source texts. */
export const reportCategories: Readonly<Record<string, string>> = {
  harassment: 'Assédio ou intimidação',
  hate: 'Discurso de ódio',
  sexual: 'Conteúdo sexual',
  violence: 'Violência ou ameaça',
  scam: 'Golpe ou fraude',
  spam: 'Spam',
  other: 'Outro motivo',
};

export const firstReportCategory = 'harassment';

/** Shown wherever somebody reports, before and after. Source texts. */
export const reportPromise = 'Sua identidade não será mostrada ao streamer ou à pessoa denunciada.';
export const reportReceived = 'Denúncia recebida. Acompanhe em Perfil → Minhas denúncias.';

export interface LiveReport {
  /** A key of `reportCategories`. */
  category: string;
  /** May be empty. */
  description: string;
  /** The line that it is about. */
  eventId?: string;
  /** The person that it is about. Without either it is about the live itself. */
  targetId?: string;
}

export async function reportLive(api: OrvikApi, liveId: string, report: LiveReport): Promise<void> {
  const description = report.description.trim();
  await api.request('POST', `/lives/${encodeURIComponent(liveId)}/reports`, { body: { ...report, description } });
}
