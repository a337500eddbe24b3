/*
 * Shows a side sheet with a headline count above one row per participant. The two come from
 * different places in the controller, the rows from facts.participants and the number from
 * room.viewerCount, so they need not agree. Pressing a row closes the sheet and hands the person
 * to the page's safety action.
 */
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import type { LivePerson } from '../../people/live_person.ts';
import { SvipName } from '../../svip/svip_name.tsx';
import { PressArea } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { RoomAvatar } from '../shared/room_avatar.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import { SideSheet } from '../shared/side_sheet.tsx';
import styles from './viewers_sheet.module.css';

/** Lists the people in the live, and updates when they come and go. */
export function ViewersSheet({ page, route }: { page: RoomPage; route: StackRoute }) {
  const tr = useTr();
  const { openSafety } = page.actions;
  const people = useSelect(page.controller, (controller) => controller.facts.participants);
  // Closes this sheet before openSafety runs, so the list isn't left open beneath whatever that
  // action shows.
  const lead = (person: LivePerson) => {
    route.close();
    openSafety({ person });
  };
  return (
    <SideSheet route={route} title={tr('Estamos aqui.')}>
      <Count page={page} />
      {people.length === 0 && <p className={styles.nobody}>{tr('Sua próxima companhia está chegando.')}</p>}
      <ul className={styles.people}>
        {people.map((person, index) => (
          <li key={person.id || `hidden-${index}`}>
            <Viewer page={page} person={person} onOpen={person.id ? () => lead(person) : undefined} />
          </li>
        ))}
      </ul>
    </SideSheet>
  );
}

function Count({ page }: { page: RoomPage }) {
  const tr = useTr();
  // Counts as 0 while the controller has no room, which selects the plural text.
  const count = useSelect(page.controller, (controller) => controller.room?.viewerCount ?? 0);
  return (
    <p className={styles.count}>
      {count === 1
        ? tr('1 pessoa acompanhando este encontro')
        : tr('{0} pessoas acompanhando este encontro', [localizedInteger(String(count))])}
    </p>
  );
}

interface ViewerProps {
  page: RoomPage;
  person: LivePerson;
  /**
   * Undefined for a person without an id, which makes the row a plain div that can't be pressed.
   */
  onOpen: (() => void) | undefined;
}

function Viewer({ page, person, onOpen }: ViewerProps) {
  const tr = useTr();
  const content = (
    <>
      {/* Hidden from screen readers, which would read frame and name before the name itself. */}
      <span className={styles.face} aria-hidden>
        <RoomAvatar page={page} person={person} size={56} />
        <span className={styles.online} />
      </span>
      <span className={styles.texts}>
        <SvipName api={page.controller.api} userId={person.id} name={person.name} className={styles.name} />
        {person.publicId && <span className={styles.id}>{tr('ID {0}', [person.publicId])}</span>}
      </span>
    </>
  );
  return onOpen ? (
    <PressArea className={styles.person} onClick={onOpen}>
      {content}
    </PressArea>
  ) : (
    <div className={styles.person}>{content}</div>
  );
}
