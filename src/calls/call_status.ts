import { lookUp } from '../data/look_up.ts';
import { minutesAndSeconds } from '../i18n/clock_time.ts';
import { tr } from '../i18n/locale.ts';
import type { ChatCallController } from './call_controller.ts';

const endReasonTexts: Record<string, string> = {
  rejected: 'Chamada recusada',
  cancelled: 'Chamada cancelada',
  missed: 'Chamada não atendida',
  timeout: 'Chamada não atendida',
  no_answer: 'Chamada não atendida',
  blocked: 'Chamada indisponível',
};

/** The duration with at least two digits for the minutes, as in "03:07". */
export function callDuration({ duration }: ChatCallController): string {
  return minutesAndSeconds(duration / 1000).padStart(5, '0');
}

export function callStatus(calls: ChatCallController): string {
  const { call, incoming, needsResume, media } = calls;
  if (!call) return '';
  if (call.isEnded) return tr(lookUp(endReasonTexts, call.endedReason) ?? 'Chamada encerrada');
  if (incoming) return call.video ? tr('Está chamando por vídeo') : tr('Está chamando por áudio');
  if (call.status === 'ringing') return tr('Chamando…');
  if (needsResume) return tr('Chamada em andamento');
  return media?.connected ? callDuration(calls) : tr('Conectando com segurança…');
}

/** The status for screen readers. It leaves out the running time, which would be announced every second. */
export function spokenCallStatus(calls: ChatCallController): string {
  const isTalking = calls.call?.status === 'active' && !calls.needsResume && calls.media?.connected;
  return isTalking ? tr('Chamada conectada') : callStatus(calls);
}
