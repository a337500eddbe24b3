import NotificationsActive from '@mui/icons-material/NotificationsActiveOutlined';
import { useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import type { PushController } from '../push/push_controller.ts';
import { Button } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { InfoNotice, SurfaceCard } from '../widgets/cards_and_notices.tsx';
import styles from './push_permission_card.module.css';

/** Offers to enable pushes until the user has decided. If they are blocked, it says where to allow them. */
export function PushPermissionCard({ push }: { push: PushController }) {
  const tr = useTr();
  const phase = useSelect(push, (push) => push.phase);
  const [asking, setAsking] = useState(false);

  if (phase === 'denied') {
    return (
      <InfoNotice
        text={tr(
          'As notificações do Orvik estão bloqueadas neste aparelho. Você pode liberá-las nas permissões do site.',
        )}
      />
    );
  }
  // Keep the card while the permission prompt is open and the device is being registered.
  if (phase !== 'available' && !asking) return null;

  const ask = async () => {
    setAsking(true);
    await push.refresh(true);
    setAsking(false);
  };
  return (
    <SurfaceCard className={styles.card}>
      <NotificationsActive className={styles.icon} />
      <p className={styles.text}>{tr('Receba as notificações da sua conta mesmo com o Orvik fechado.')}</p>
      <Button variant="outlined" disabled={asking} onClick={() => void ask()}>
        {tr('Ativar notificações')}
      </Button>
    </SurfaceCard>
  );
}
