import { type JsonMap, jsonMap } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import type { OrvikNotice } from './orvik_notice.ts';

/** Where a notification leads: to a page of the app, or to an area of the agencies' web site. */
interface NoticeAction {
  label: string;
  route?: string;
  portalArea?: string;
}

const liveId = /^[a-f0-9]{8}(?:-[a-f0-9]{4}){3}-[a-f0-9]{12}$/i;
const openedPages = new Set<unknown>(['/denuncias', '/pay-acesso', '/ranking', '/molduras', '/carteira']);

export function noticeAction(notice: OrvikNotice): NoticeAction | undefined {
  const data = jsonMap(notice.json.data);
  // An approved agency has its portal.
  if (notice.agencyApproved) return undefined;
  const activity = activityAction(notice.json.type, data);
  if (activity) return activity;
  if (data.appPath === '/notificacoes') return undefined;
  return { label: openLabel(notice.json.type, data), ...destination(data) };
}

function activityAction(type: unknown, data: JsonMap): NoticeAction | undefined {
  switch (type) {
    case 'inbox.activity':
      return { label: tr('Mensagens'), route: '/mensagens' };
    case 'live.following_started':
      if (typeof data.liveId === 'string' && liveId.test(data.liveId)) {
        return { label: tr('Assistir à live'), route: `/live/${data.liveId}` };
      }
      return { label: tr('Ao vivo'), route: '/' };
    case 'festival.started':
      return { label: tr('Ao vivo'), route: '/' };
    default:
      return undefined;
  }
}

function openLabel(type: unknown, { ticketId, appPath }: JsonMap): string {
  if (typeof ticketId === 'string') return tr('Ver chamado');
  switch (appPath) {
    case '/molduras':
      return tr('Ver molduras');
    case '/carteira':
      return type === 'gift.granted' ? tr('Ver meus presentes') : tr('Ver minha carteira');
    case '/ranking':
      return tr('Ver ranking');
    case '/denuncias':
      return tr('Ver denúncias');
    case '/agencia/jornada':
      return tr('Ver acompanhamento');
    default:
      return tr('Ver solicitação');
  }
}

function destination({ ticketId, appPath, section }: JsonMap): Omit<NoticeAction, 'label'> {
  if (typeof ticketId === 'string') return { route: `/suporte/${ticketId}` };
  if (openedPages.has(appPath)) return { route: String(appPath) };
  if (section === 'team') return { portalArea: 'followup' };
  return { route: appPath === '/agencia/jornada' ? '/agencia/jornada' : '/agencia' };
}
