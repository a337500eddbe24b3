import NotificationsNone from '@mui/icons-material/NotificationsNoneRounded';
import { useEffect, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useApi, usePush, useSession } from '../scopes.tsx';
import { usePolling } from '../toolkit/on_screen.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { EmptyPanel, InfoNotice } from '../widgets/cards_and_notices.tsx';
import { ListHeading } from '../widgets/list_heading.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import type { PageLabel } from './notification_action.ts';
import { NotificationCard } from './notification_card.tsx';
import { NotificationList } from './notification_list.ts';
import styles from './notifications_screen.module.css';
import { PushPermissionCard } from './push_permission_card.tsx';

interface NotificationsProps {
  pageLabel: PageLabel;
}

export function NotificationsScreen(props: NotificationsProps) {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  return <Notifications key={userId} {...props} />;
}

function Notifications({ pageLabel }: NotificationsProps) {
  const tr = useTr();
  const api = useApi();
  const push = usePush();
  const [list] = useState(() => new NotificationList(api));
  const notifications = useSelect(list, (list) => list.value);
  const loading = useSelect(list, (list) => list.loading);
  const error = useSelect(list, (list) => list.error);
  const receivedPushes = useSelect(push, (push) => push.receivedPushes);
  usePolling(() => void list.load({ quiet: true }), 20_000, receivedPushes);
  useEffect(() => () => list.dispose(), [list]);

  return (
    <div className={styles.screen}>
      <ListHeading
        eyebrow="NOTIFICAÇÕES"
        title="O que acontece por aqui."
        body="Acompanhe as novidades da sua conta e de sua agência."
        refresh={{ label: tr('Atualizar notificações'), busy: loading, onRefresh: () => void list.load() }}
      />
      <PushPermissionCard push={push} />
      {!notifications && error === undefined && <LoadingSpinner />}
      {error !== undefined && <InfoNotice text={error} error />}
      {error === undefined && notifications?.length === 0 && (
        <EmptyPanel
          icon={NotificationsNone}
          title="Tudo em dia por aqui."
          body={tr('Quando houver uma atualização na sua conta ou solicitação de agência, ela aparecerá aqui.')}
        />
      )}
      {notifications && notifications.length > 0 && (
        <ul className={styles.list}>
          {notifications.map((notification) => (
            <li key={notification.id}>
              <NotificationCard notification={notification} list={list} pageLabel={pageLabel} />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
