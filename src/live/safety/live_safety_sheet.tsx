/*
 * Draws the sheet for one safety subject: a title, the quoted chat line, the latest error or
 * confirmation, and below them either the menu or the form. Which of the two appears depends only
 * on `safety.form`. The components keep no state of their own: a press calls a method of
 * `LiveSafety`, which changes its fields and notifies, and the selected values bring the result
 * back to the screen.
 */
import AddModerator from '@mui/icons-material/AddModeratorRounded';
import Block from '@mui/icons-material/BlockRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Flag from '@mui/icons-material/FlagRounded';
import LockOpen from '@mui/icons-material/LockOpenRounded';
import Person from '@mui/icons-material/PersonRounded';
import Reviews from '@mui/icons-material/RateReviewRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import RemoveModerator from '@mui/icons-material/RemoveModeratorRounded';
import ChatOff from '@mui/icons-material/SpeakerNotesOffRounded';
import Chat from '@mui/icons-material/SpeakerNotesRounded';
import Timer from '@mui/icons-material/TimerRounded';
import type { ComponentType, ReactNode } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { LiveAvatar } from '../../people/live_avatar.tsx';
import { PressArea } from '../../toolkit/button.tsx';
import { type StackRoute, useNavigator } from '../../toolkit/navigator.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { OutcomeNotice } from '../../widgets/cards_and_notices.tsx';
import type { LiveSafety } from './live_safety.ts';
import styles from './live_safety_sheet.module.css';
import { type ModerationAction, moderationActions } from './moderation_rules.ts';
import { RoomModerationLists } from './room_moderation_lists.tsx';
import { SafetyForm } from './safety_form.tsx';

type IconType = ComponentType<{ className?: string }>;

/**
 * Typed as a full `Record`, so an action added to `moderationActions` without an icon here doesn't
 * compile.
 */
const actionIcons: Record<ModerationAction, IconType> = {
  mute: ChatOff,
  unmute: Chat,
  remove: Timer,
  ban: Block,
  unban: LockOpen,
  promote: AddModerator,
  demote: RemoveModerator,
};

interface LiveSafetySheetProps {
  route: StackRoute;
  safety: LiveSafety;
}

/** A sheet for reports about the live, a chat line or a person, and for moderation by the host and moderators. */
export function LiveSafetySheet({ route, safety }: LiveSafetySheetProps) {
  // `LiveSafety` changes its fields in place and remains the same object, so values that change
  // must be read through `useSelect` to appear on the screen. `message` is read directly because
  // the subject is fixed when `safety` is created.
  const form = useSelect(safety, (safety) => safety.form);
  const error = useSelect(safety, (safety) => safety.error);
  const notice = useSelect(safety, (safety) => safety.notice);
  const loading = useSelect(safety, (safety) => safety.loading);
  const { message } = safety;
  // The chat line is quoted only above the menu. Error and confirmation stand outside the choice
  // between menu and form: a failed submission keeps its form open below the error, while a
  // successful one returns to the menu with the notice above it.
  return (
    <div className={styles.sheet}>
      <Title safety={safety} />
      {!form && message?.type === 'chat' && (
        <blockquote className={styles.message} dir="auto">
          {message.text}
        </blockquote>
      )}
      {error !== undefined && <OutcomeNotice text={error} error />}
      {notice !== undefined && (
        <p className={styles.success} role="status">
          {notice}
        </p>
      )}
      {loading && <LineProgress />}
      {form ? <SafetyForm safety={safety} /> : <Menu safety={safety} route={route} />}
    </div>
  );
}

/** In a form, the name is below the title. The chat moves, so the user may have tapped another line than intended. */
function Title({ safety }: { safety: LiveSafety }) {
  const tr = useTr();
  const form = useSelect(safety, (safety) => safety.form);
  const { controller, message, person } = safety;
  // Without a form, the title is the person's name, or a general heading if the subject is the
  // live. With a form it names the task, and the person moves to the line below.
  const title = () => {
    if (form?.kind === 'report') return message ? tr('Denunciar mensagem') : tr('Denunciar live');
    if (form) return tr(moderationActions[form.action]);
    return person ? person.name : tr('Segurança da live');
  };
  // The target of an action can differ from the subject. In a sheet about the live, `person` is
  // undefined, but an action chosen for an entry of the moderation lists still has a name to show.
  const target = form?.kind === 'action' ? form.target : person;
  return (
    <header className={styles.header}>
      {person && (
        <span aria-hidden>
          <LiveAvatar api={controller.api} person={person} size={44} />
        </span>
      )}
      <div className={styles.heading}>
        <h2 className={styles.title}>
          <bdi>{title()}</bdi>
        </h2>
        {form && target && <bdi className={styles.name}>{target.name}</bdi>}
      </div>
    </header>
  );
}

function Menu({ safety, route }: LiveSafetySheetProps) {
  const tr = useTr();
  const navigator = useNavigator();
  // The getter builds a new array at each read, so a comparison by identity would always see a
  // change. Joined, two lists with the same actions are equal, while `mute,unmute,remove,ban`
  // differs from the same list with `promote` added.
  const commands = useSelect(
    safety,
    (safety) => safety.commands,
    (a, b) => a.join() === b.join(),
  );
  const canReport = useSelect(safety, (safety) => safety.canReport);
  const canModerate = useSelect(safety.controller, ({ chat }) => chat.canModerate);
  const moderation = useSelect(safety, (safety) => safety.moderation);
  // `load()` clears the error before its request, so the retry row disappears as soon as it is
  // pressed and returns only after another failure.
  const failed = useSelect(safety, (safety) => safety.error !== undefined);
  const { message, person } = safety;
  // Returns the handler instead of navigating, since `goTo` is called during rendering. The
  // sheet's route is closed before the page opens.
  const goTo = (name: string) => () => {
    route.close();
    void navigator.open(name);
  };
  // `person!` below holds because `commands` is empty without a person. The moderation lists are
  // for a sheet about the live, and wait until their data has loaded.
  return (
    <div className={styles.menu}>
      {person && safety.isKnown && (
        <MenuRow icon={Person} onPress={goTo(`/pessoa/${encodeURIComponent(person.id)}`)}>
          {tr('Visitar perfil')}
        </MenuRow>
      )}
      {canReport && (
        <MenuRow icon={Flag} onPress={() => safety.report()}>
          {message ? tr('Denunciar mensagem') : tr('Denunciar esta live')}
        </MenuRow>
      )}
      {commands.map((action) => (
        <MenuRow key={action} icon={actionIcons[action]} onPress={() => safety.choose(action, person!)}>
          {tr(moderationActions[action])}
        </MenuRow>
      ))}
      {!person && canModerate && moderation && <RoomModerationLists safety={safety} moderation={moderation} />}
      {failed && canModerate && (
        <MenuRow icon={Refresh} onPress={() => void safety.load()}>
          {tr('Tentar novamente')}
        </MenuRow>
      )}
      <MenuRow icon={Reviews} onPress={goTo('/denuncias')}>
        {tr('Minhas denúncias')}
      </MenuRow>
    </div>
  );
}

interface MenuRowProps {
  icon: IconType;
  onPress: () => void;
  children: ReactNode;
}

/**
 * `icon` is renamed because JSX takes a lowercase tag for an HTML element, not a component.
 */
function MenuRow({ icon: Icon, onPress, children }: MenuRowProps) {
  return (
    <PressArea className={styles.row} onClick={onPress}>
      <Icon className={styles.icon} />
      <span className={styles.label}>{children}</span>
      <ChevronRight className={styles.chevron} />
    </PressArea>
  );
}
