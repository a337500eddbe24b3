import { type JsonMap, jsonMap } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import type { OrvikNotice } from './orvik_notice.ts';

/**
 * What the button of a notification opens: a page of the app, or an area of the agency portal. A tapped push opens the
 * list itself: see `openNotifications` in app_state.ts, and public/push-worker.js for when the app is closed.
 */
interface NotificationAction {
  label: string;
  route?: string;
  /** The part of the page to show. */
  section?: string;
  portalArea?: string;
}

const liveId = /^[a-f0-9]{8}(?:-[a-f0-9]{4}){3}-[a-f0-9]{12}$/i;

/** Returns the button's label for a page, or `undefined` if notifications can't open it. */
export type PageLabel = (route: string) => string | undefined;

export function notificationAction(notification: OrvikNotice, pageLabel: PageLabel): NotificationAction | undefined {
  const data = jsonMap(notification.json.data);
  // The card of an approved agency has its own button to the portal.
  if (notification.agencyApproved) return undefined;
  const activity = activityAction(notification.json.type, data);
  if (activity) return activity;
  if (data.appPath === '/notificacoes') return undefined;
  if (typeof data.ticketId === 'string') return { label: tr('Ver chamado'), route: `/suporte/${data.ticketId}` };
  // Ranking rewards may come without `appPath`.
  const route = String(data.appPath ?? (notification.json.type === 'ranking.reward' ? '/ranking' : ''));
  const label =
    notification.json.type === 'gift.granted' && route === '/carteira' ? tr('Ver meus presentes') : pageLabel(route);
  return label === undefined ? agencyAction(data) : { label, route };
}

function activityAction(type: unknown, data: JsonMap): NotificationAction | undefined {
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

function agencyAction({ appPath, section }: JsonMap): NotificationAction {
  const isJourney = appPath === '/agencia/jornada';
  const label = isJourney ? tr('Ver acompanhamento') : tr('Ver solicitação');
  if (section === 'team') return { label, portalArea: 'followup' };
  if (!isJourney) return { label, route: '/agencia' };
  return { label, route: '/agencia/jornada', ...(typeof section === 'string' && { section }) };
}
