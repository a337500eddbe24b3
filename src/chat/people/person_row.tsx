import type { ReactNode } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { ChatAvatar } from '../chat_avatar.tsx';
import { ChatName } from '../chat_name.tsx';
import type { ChatPerson } from '../conversation_types.ts';
import styles from './people.module.css';

interface PersonRowProps {
  person: ChatPerson;
  onOpen: () => void;
  /** A button or icon at the end of the row. */
  action?: ReactNode;
}

export function PersonRow({ person, onOpen, action }: PersonRowProps) {
  const tr = useTr();
  return (
    <li className={styles.row}>
      <PressArea className={styles.person} onClick={onOpen}>
        <ChatAvatar person={person} radius={24} />
        <span className={styles.texts}>
          <ChatName person={person} className={styles.name} />
          <span className={styles.id}>{tr('ID {0}', [person.publicId])}</span>
        </span>
      </PressArea>
      {action}
    </li>
  );
}
