import type { ReportReason } from '../../contract/request_limits.ts';
import type { OrvikApi } from '../data/api.ts';

/** The reasons for a report, in the order of the menu. Source texts. */
export const reportReasonTexts: Readonly<Record<ReportReason, string>> = {
  harassment: 'Assédio ou intimidação',
  hate: 'Discurso de ódio',
  sexual: 'Conteúdo sexual',
  violence: 'Violência ou ameaça',
  scam: 'Golpe ou fraude',
  spam: 'Spam',
  other: 'Outro motivo',
};

export const defaultReportReason = 'harassment';

/** Shown in all report forms, before and after sending. Source texts. */
export const reportPromise = 'Sua identidade não será mostrada ao streamer ou à pessoa denunciada.';
export const reportReceived = 'Denúncia recebida. Acompanhe em Perfil → Minhas denúncias.';

export interface LiveReport {
  /** The reason: a key of `reportReasonTexts`. */
  category: string;
  /** May be empty. */
  description: string;
  /** The reported message. */
  eventId?: string;
  /** The reported user. Without `eventId` and `targetId`, the report is about the live. */
  targetId?: string;
}

export async function reportLive(api: OrvikApi, liveId: string, report: LiveReport): Promise<void> {
  const description = report.description.trim();
  await api.request('POST', `/lives/${encodeURIComponent(liveId)}/reports`, { body: { ...report, description } });
}
