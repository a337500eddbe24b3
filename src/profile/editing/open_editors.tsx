import type { ReactNode } from 'react';
import { tr } from '../../i18n/locale.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { SessionOnly } from '../../session/session_only.tsx';
import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import type { ProfileCardEditorSection } from './card_editing.ts';

const ProfileEditor = lazyComponent(() => import('./profile_editor.tsx').then((file) => file.ProfileEditor));
const CardEditor = lazyComponent(() => import('./card_editor.tsx').then((file) => file.CardEditor));

/** Phones in portrait or landscape, where a dialog would leave too little space for the form. */
const phone = matchMedia('(width < 600px), (height < 480px)');

/**
 * Opens the editor for name and photo. `photo` opens the device's picker at once, which browsers only allow in a click
 * handler. Returns whether something was saved.
 */
export async function showProfileEditor(
  navigator: PageNavigator,
  session: SessionController,
  { photo = false }: { photo?: boolean } = {},
): Promise<boolean> {
  return showEditor(navigator, session, {
    label: tr('Editar perfil'),
    width: 468,
    render: (fullPage) => <ProfileEditor fullPage={fullPage} photo={photo} />,
  });
}

/** Opens the editor for a section of the user's public card. Returns whether something was saved. */
export async function showProfileCardEditor(
  navigator: PageNavigator,
  session: SessionController,
  { section = 'badges' }: { section?: ProfileCardEditorSection } = {},
): Promise<boolean> {
  return showEditor(navigator, session, {
    label: section === 'badges' ? tr('Editar meu card') : tr('Informações públicas'),
    width: 528,
    render: (fullPage) => <CardEditor fullPage={fullPage} section={section} />,
  });
}

interface Editor {
  label: string;
  width: number;
  render: (fullPage: boolean) => ReactNode;
}

async function showEditor(
  navigator: PageNavigator,
  session: SessionController,
  { label, width, render }: Editor,
): Promise<boolean> {
  if (!session.owner || session.api.effectiveDemo.enabled) return false;
  const fullPage = phone.matches;
  const draw = () => <SessionOnly>{render(fullPage)}</SessionOnly>;
  const saved = fullPage
    ? await navigator.push<boolean>({ render: draw })
    : await showOrvikDialog<boolean>(navigator, draw, { dismissible: 'byKey', label, width });
  return saved === true;
}
