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
import { noticeAction, type PageLabel } from './notice_action.ts';
import styles from './notice_card.module.css';
import type { NotificationList } from './notification_list.ts';
import type { OrvikNotice } from './orvik_notice.ts';

interface NoticeCardProps {
  notice: OrvikNotice;
  list: NotificationList;
  pageLabel: PageLabel;
}

export const NoticeCard = memo(function NoticeCard({ notice, list, pageLabel }: NoticeCardProps) {
  const tr = useTr();
  const api = useApi();
  const navigator = useNavigator();
  const route = useRoute();
  const isMarking = useSelect(list, (list) => list.marking.has(notice.id));
  const action = noticeAction(notice, pageLabel);
  const open = () => {
    // Load frames again, because the user has just received the one in the notification.
    if (action?.route === '/molduras') OutfitCache.invalidate();
    if (action?.route) void navigator.open(action.route, action.section);
    else void openAgencyPortal(api, route, action?.portalArea);
  };
  return (
    <SurfaceCard className={styles.card}>
      <IconTile icon={notice.agencyApproved ? Verified : Notifications} size={44} radius={14} iconSize={23} />
      <article className={styles.text}>
        <div className={styles.heading}>
          <h2 className={styles.title} dir="auto">
            {notice.title}
          </h2>
          {!notice.isRead && <Tag label="NOVA" />}
        </div>
        {notice.body && (
          <p className={styles.body}>
            <bdi>{notice.body}</bdi>
          </p>
        )}
        <time className={styles.date} dateTime={notice.date?.toISOString()}>
          {shortDate(notice.date)}
        </time>
        <div className={styles.actions}>
          {notice.agencyApproved && (
            <Button
              className={styles.portal}
              variant="outlined"
              startIcon={<OpenInNew className={styles.small} />}
              onClick={open}
            >
              {tr('Portal da agência')}
            </Button>
          )}
          {!notice.isRead && (
            <Button disabled={isMarking} onClick={() => void list.markRead(notice.id)}>
              {tr('Marcar como lida')}
            </Button>
          )}
          {action && <Button onClick={open}>{action.label}</Button>}
        </div>
      </article>
    </SurfaceCard>
  );
});
