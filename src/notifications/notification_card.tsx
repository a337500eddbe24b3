import Notifications from '@mui/icons-material/NotificationsRounded';
import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import Verified from '@mui/icons-material/VerifiedRounded';
import { memo } from 'react';
import { openAgencyPortal } from '../agency/open_agency_portal.ts';
import { shortDate } from '../i18n/format.ts';
import { useTr } from '../i18n/locale.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { useApi } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useNavigator, useRoute } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { IconTile, SurfaceCard, Tag } from '../widgets/cards_and_notices.tsx';
import { notificationAction, type PageLabel } from './notification_action.ts';
import styles from './notification_card.module.css';
import type { NotificationList } from './notification_list.ts';
import type { OrvikNotice } from './orvik_notice.ts';

interface NotificationCardProps {
  notification: OrvikNotice;
  list: NotificationList;
  pageLabel: PageLabel;
}

export const NotificationCard = memo(function NotificationCard({
  notification,
  list,
  pageLabel,
}: NotificationCardProps) {
  const tr = useTr();
  const api = useApi();
  const navigator = useNavigator();
  const route = useRoute();
  const isMarking = useSelect(list, (list) => list.marking.has(notification.id));
  const action = notificationAction(notification, pageLabel);
  const open = () => {
    // Load frames again, because the user has just received the one in the notification.
    if (action?.route === '/molduras') OutfitCache.invalidate();
    if (action?.route) void navigator.open(action.route, action.section);
    else void openAgencyPortal(api, route, action?.portalArea);
  };
  return (
    <SurfaceCard className={styles.card}>
      <IconTile icon={notification.agencyApproved ? Verified : Notifications} size={44} radius={14} iconSize={23} />
      <article className={styles.text}>
        <div className={styles.heading}>
          <h2 className={styles.title} dir="auto">
            {notification.title}
          </h2>
          {!notification.isRead && <Tag label="NOVA" />}
        </div>
        {notification.body && (
          <p className={styles.body}>
            <bdi>{notification.body}</bdi>
          </p>
        )}
        <time className={styles.date} dateTime={notification.date?.toISOString()}>
          {shortDate(notification.date)}
        </time>
        <div className={styles.actions}>
          {notification.agencyApproved && (
            <Button
              className={styles.portal}
              variant="outlined"
              startIcon={<OpenInNew className={styles.small} />}
              onClick={open}
            >
              {tr('Portal da agência')}
            </Button>
          )}
          {!notification.isRead && (
            <Button disabled={isMarking} onClick={() => void list.markRead(notification.id)}>
              {tr('Marcar como lida')}
            </Button>
          )}
          {action && <Button onClick={open}>{action.label}</Button>}
        </div>
      </article>
    </SurfaceCard>
  );
});
