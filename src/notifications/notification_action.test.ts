import { expect, test } from 'vitest';
import { notificationLabel } from '../shell/route_table.tsx';
import { notificationAction } from './notification_action.ts';
import { OrvikNotice } from './orvik_notice.ts';

const liveId = '3f2b8c1e-0a4d-4e6f-9b7a-5c1d2e3f4a5b';

test.each<[string, string, Record<string, unknown> | undefined, Record<string, string> | undefined]>([
  [
    'a live that can be named',
    'live.following_started',
    { liveId },
    { label: 'Assistir à live', route: `/live/${liveId}` },
  ],
  ['a live with a broken id', 'live.following_started', { liveId: '../screens/x' }, { label: 'Ao vivo', route: '/' }],
  [
    'a ticket before any page',
    'support.reply',
    { ticketId: 't-1', appPath: '/carteira' },
    { label: 'Ver chamado', route: '/suporte/t-1' },
  ],
  ['a gift', 'gift.granted', { appPath: '/carteira' }, { label: 'Ver meus presentes', route: '/carteira' }],
  ['a prize of the hour', 'ranking.reward', { rank: 1 }, { label: 'Ver ranking', route: '/ranking' }],
  ['money', 'wallet.refund', { appPath: '/carteira' }, { label: 'Ver minha carteira', route: '/carteira' }],
  ['news without a place', 'account.welcome', { appPath: '/notificacoes' }, undefined],
  [
    'messages, whatever the path says',
    'inbox.activity',
    { appPath: '/notificacoes' },
    { label: 'Mensagens', route: '/mensagens' },
  ],
  ['an approved agency, which has its portal', 'agency_changed', { status: 'approved' }, undefined],
  ['the team of an agency', 'agency.team', { section: 'team' }, { label: 'Ver solicitação', portalArea: 'followup' }],
  [
    'an appointment with an agency',
    'agency_agenda',
    { appPath: '/agencia/jornada', section: 'agenda' },
    { label: 'Ver acompanhamento', route: '/agencia/jornada', section: 'agenda' },
  ],
  ['no data at all', 'agency_changes', undefined, { label: 'Ver solicitação', route: '/agencia' }],
])('the button for %s', (_, type, data, action) => {
  expect(notificationAction(new OrvikNotice({ id: '1', type, data }), notificationLabel)).toEqual(action);
});
