/*
 * Draws the centred placeholder that stands in for a chat list, and builds two ready-made cases on
 * it: a failed load and chats being disabled. The two cases translate their own texts with `useTr`
 * and hand finished strings to the shared layout; only the failure message comes from the caller.
 * Nothing here loads data or keeps state of its own. The retry buttons just call `onRetry`, so the
 * parent decides what is loaded again and when the placeholder gives way.
 */
import ChatBubbleOutline from '@mui/icons-material/ChatBubbleOutlineRounded';
import CloudOff from '@mui/icons-material/CloudOffRounded';
import Shield from '@mui/icons-material/ShieldOutlined';
import type { ComponentType, ReactNode } from 'react';
import { useTr } from '../i18n/locale.ts';
import { Retranslated } from '../i18n/retranslated.tsx';
import { Button } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import styles from './chat_empty.module.css';

interface ChatEmptyProps {
  /**
   * The component itself, not an element, because the layout creates it inside the disc.
   */
  icon: ComponentType<{ className?: string }>;
  /** Both texts are already translated. */
  title: string;
  /**
   * Rendered through `Retranslated`, whereas the title is rendered as it stands.
   */
  message: string;
  /**
   * Placed below the message as given. Without it the panel ends with the message.
   */
  action?: ReactNode;
}

/** A centred placeholder for an empty list or an error. */
export function ChatEmpty({ icon: Icon, title, message, action }: ChatEmptyProps) {
  return (
    <div className={styles.place}>
      <div className={styles.panel}>
        <span className={styles.disc}>
          <Icon />
        </span>
        <h2 className={styles.title}>{title}</h2>
        <p className={styles.message}>
          <Retranslated text={message} />
        </p>
        {action}
      </div>
    </div>
  );
}

/** Shown when the first load has failed. */
export function ChatRefreshFailed({ message, onRetry }: { message: string; onRetry: () => void }) {
  const tr = useTr();
  return (
    <ChatEmpty
      icon={CloudOff}
      title={tr('Vamos tentar de novo?')}
      message={message}
      action={
        <Button variant="contained" onClick={onRetry}>
          {tr('Atualizar')}
        </Button>
      }
    />
  );
}

/** Shown while chats are disabled for the user. The list of blocked people stays available. */
export function ChatUnavailable({ onRetry }: { onRetry: () => void }) {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <ChatEmpty
      icon={ChatBubbleOutline}
      title={tr('Temporariamente indisponível')}
      message={tr(
        'As mensagens estarão disponíveis novamente em breve. Suas preferências de privacidade continuam acessíveis.',
      )}
      action={
        <div className={styles.actions}>
          <Button variant="outlined" startIcon={<Shield />} onClick={() => void navigator.open('/bloqueados')}>
            {tr('Pessoas bloqueadas')}
          </Button>
          <Button onClick={onRetry}>{tr('Atualizar')}</Button>
        </div>
      }
    />
  );
}
