/*
 * Shows the form in which a new user picks a photo and a name, or a notice where a demonstration
 * doesn't allow that. All state lives in the shared `ProfileSetup` and the session; the components
 * select values from them and hand typing, photo choice and submission back to `ProfileSetup`.
 * Completing the profile changes the session's user, and nothing here navigates away afterwards.
 */
import BadgeOutlined from '@mui/icons-material/BadgeOutlined';
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import Fingerprint from '@mui/icons-material/FingerprintRounded';
import { InputAdornment, TextField } from '@mui/material';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { profileNameLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { PhotoChoice } from '../../people/photo/photo_choice.tsx';
import { pickProfilePhoto } from '../../people/photo/pick_profile_photo.tsx';
import { useDrafts, useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { OrvikBrand, OutcomeNotice, Tag } from '../../widgets/cards_and_notices.tsx';
import { AdaptiveGap, useCompactLayout } from '../../widgets/page_parts.tsx';
import { DemoReadOnlyScreen } from '../demo_notices.tsx';
import { AuthFrame } from '../sign_in/auth_frame.tsx';
import { ProfileSetup } from './profile_setup.ts';
import styles from './profile_setup_screen.module.css';

/** Asks a new user for a photo and a name. The session gate shows it until both are saved. */
export function ProfileSetupScreen() {
  const session = useSession();
  const drafts = useDrafts();
  // `of` returns the same instance for the same session, so every page of the stack that renders
  // this screen edits one name and one photo.
  const [setup] = useState(() => ProfileSetup.of(session, drafts));
  // `open` returns its own closing function, which React calls as the cleanup on unmount. Each
  // mounted screen thus counts as one open form, and the photo is dropped only with the last.
  useEffect(() => setup.open(), [setup]);
  const hasUser = useSelect(session, (session) => session.user !== undefined);
  const demo = useSelect(session, (session) => session.api.effectiveDemo);
  // The early returns must stay below the hooks, because React needs the same hooks in the same
  // order on each render.
  if (!hasUser) return null;
  // `save` returns silently in this case, so the form would have a button without any effect.
  if (demo.enabled && !demo.canCompleteProfile) {
    return (
      <DemoReadOnlyScreen message="Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados." />
    );
  }
  return (
    <AuthFrame>
      <SetupForm setup={setup} isDemo={demo.enabled} />
    </AuthFrame>
  );
}

/**
 * Lays out the form and handles its submission. The photo, the problem and the name field are
 * components of their own that select what they need from `setup`.
 */
function SetupForm({ setup, isDemo }: { setup: ProfileSetup; isDemo: boolean }) {
  const tr = useTr();
  const session = useSession();
  const compact = useCompactLayout();
  const form = useRef<HTMLFormElement>(null);
  const busy = useSelect(setup, (setup) => setup.busy !== undefined);
  const publicId = useSelect(session, (session) => session.user?.publicId);

  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page again.
    event.preventDefault();
    // Taking the focus away closes the on-screen keyboard, so it doesn't cover a message. This
    // must come before the focus call below, which it would undo.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    void setup.save();
    // `save` checks the name before its first `await`, so `nameProblem` is already set here
    // although the promise is still pending. With the name ` B `, for example, the focus returns
    // to the field at once. A missing photo is found later and appears in `Problem` instead.
    if (setup.nameProblem !== undefined) form.current?.querySelector('input')?.focus();
  };

  // `noValidate` leaves the checks to `save`, so its own translated texts appear rather than the
  // browser's. Leaving the account is disabled while an action runs, so a sign-out from this form
  // can't cut off a photo or a save.
  return (
    <form ref={form} className={styles.form} onSubmit={submit} noValidate aria-busy={busy}>
      <OrvikBrand size={compact ? 30 : 38} wordMark />
      {isDemo && (
        <>
          <AdaptiveGap size={16} />
          <p className={styles.text}>
            {tr(
              'Escolha seu nome e sua foto agora. Depois de concluir, o perfil desta demonstração não poderá ser alterado.',
            )}
          </p>
        </>
      )}
      <AdaptiveGap size={26} />
      <Tag label="SEU PRIMEIRO CAPÍTULO" />
      <AdaptiveGap size={14} />
      <h1 className={styles.title}>{tr('Agora, deixe\ncom a sua cara.')}</h1>
      <AdaptiveGap size={12} />
      <p className={styles.text}>{tr('Uma foto e seu nome. É assim que a comunidade vai conhecer você.')}</p>
      <AdaptiveGap size={24} />
      <Photo setup={setup} />
      <AdaptiveGap size={12} />
      <Problem setup={setup} />
      <NameField setup={setup} />
      <AdaptiveGap size={16} />
      <div className={styles.identity}>
        <Fingerprint className={styles.fingerprint} />
        <div className={styles.id}>
          <span className={styles.idCaption}>{tr('SEU ID ORVIK')}</span>
          <span className={styles.idNumber}>{publicId}</span>
        </div>
        <CheckCircle className={styles.check} />
      </div>
      <AdaptiveGap size={22} />
      <Button type="submit" variant="contained" fullWidth busy={busy} busyLabel={tr('Tudo pronto. Vamos entrar')}>
        {tr('Tudo pronto. Vamos entrar')}
      </Button>
      <AdaptiveGap size={8} />
      <Button className={styles.leave} disabled={busy} onClick={() => void session.signOut()}>
        {tr('Sair desta conta')}
      </Button>
    </form>
  );
}

/**
 * Shows the newly chosen photo, or else the one that the user already has, and starts the picker.
 */
function Photo({ setup }: { setup: ProfileSetup }) {
  const tr = useTr();
  const session = useSession();
  const navigator = useNavigator();
  const route = useRoute();
  const chosen = useSelect(setup, (setup) => setup.photo);
  // Keeps the kind of action, because the two cases look different: `photo` shows progress here,
  // while `save` merely disables the control.
  const busy = useSelect(setup, (setup) => setup.busy);
  const known = useSelect(session, ({ user, api }) => user?.avatarUrl && api.mediaUrl(user.avatarUrl));
  // The chosen photo is a data URL in memory and wins over the stored one, so the user sees what
  // the next save will send.
  const photo = chosen ?? known;
  // The picker gets `canContinue` so that it can tell when the form was closed or the session
  // changed while it was open. `choosePhoto` checks the same condition again before it keeps the
  // result.
  const choose = () => void setup.choosePhoto((canContinue) => pickProfilePhoto({ navigator, route }, canContinue));
  return (
    <PhotoChoice
      photo={photo}
      cameraLabel={tr('Escolher foto')}
      label={photo ? tr('Trocar foto') : tr('Adicionar foto')}
      busy={busy === 'photo'}
      disabled={busy !== undefined}
      onChoose={choose}
    />
  );
}

/** The form's error, or else the session's message, for example about a failed sign-out. */
function Problem({ setup }: { setup: ProfileSetup }) {
  const own = useSelect(setup, (setup) => setup.error);
  const ofSession = useSelect(useSession(), (session) => session.message);
  // Starting an action clears the form's own error, and a message of the session can then show
  // through.
  const text = own ?? ofSession;
  if (!text) return null;
  return (
    <>
      <OutcomeNotice text={text} error />
      <AdaptiveGap size={20} />
    </>
  );
}

/**
 * The field is controlled by the draft: a keystroke goes to `editName`, which writes the draft and
 * notifies, and the new text comes back through `setup.name`. Editing also clears `nameProblem`,
 * so the error disappears with the first change.
 */
function NameField({ setup }: { setup: ProfileSetup }) {
  const tr = useTr();
  const name = useSelect(setup, (setup) => setup.name);
  const problem = useSelect(setup, (setup) => setup.nameProblem);
  const busy = useSelect(setup, (setup) => setup.busy !== undefined);
  // `shrink` keeps the label above the field, where it doesn't cover the placeholder while the
  // name is empty. `maxLength` limits only typing and pasting; a name that is too short is
  // reported by `save`.
  return (
    <TextField
      name="name"
      label={tr('Como quer ser chamado?')}
      placeholder={tr('Seu nome')}
      value={name}
      onChange={(event) => setup.editName(event.target.value)}
      error={problem !== undefined}
      helperText={problem}
      disabled={busy}
      slotProps={{
        inputLabel: { shrink: true },
        input: {
          startAdornment: (
            <InputAdornment position="start">
              <BadgeOutlined />
            </InputAdornment>
          ),
        },
        htmlInput: {
          autoComplete: 'name',
          autoCapitalize: 'words',
          maxLength: profileNameLength.max,
          enterKeyHint: 'done',
        },
      }}
    />
  );
}
