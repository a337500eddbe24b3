/*
 * Lays out the chat column: a header with the number of people, a welcome note, the history, the
 * composer and a closing note. The page object is handed to all parts, so they share one draft and
 * one controller. The composer's wrapper is registered as an anchor of the page under the name
 * `composer`.
 */
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import styles from './chat_panel.module.css';
import { LiveChatComposer } from './live_chat_composer.tsx';
import { LiveChatHistory } from './live_chat_history.tsx';

/** The chat beside the picture of the wide layout. */
export function ChatPanel({ page }: { page: RoomPage }) {
  const tr = useTr();
  return (
    <section className={styles.panel} aria-label={tr('Na conversa')}>
      <header className={styles.header}>
        <h2>{tr('Na conversa')}</h2>
        <PeopleCount page={page} />
      </header>
      <p className={styles.note}>{tr('Boas-vindas à sala. Respeite as pessoas e aproveite o encontro.')}</p>
      <div className={styles.lines}>
        <LiveChatHistory page={page} />
      </div>
      <div ref={page.anchors.mark('composer')}>
        <LiveChatComposer page={page} form="wide" />
      </div>
      <p className={styles.note}>{tr('Respeito faz parte da nossa comunidade.')}</p>
    </section>
  );
}

function PeopleCount({ page }: { page: RoomPage }) {
  const tr = useTr();
  // Selects the bare number, so that other changes of the room don't alter the result. Before a
  // room is there, the count is 0.
  const count = useSelect(page.controller, (controller) => controller.room?.viewerCount ?? 0);
  return (
    <span className={styles.count}>
      {count === 1 ? tr('1 pessoa') : tr('{0} pessoas', [localizedInteger(String(count))])}
    </span>
  );
}
