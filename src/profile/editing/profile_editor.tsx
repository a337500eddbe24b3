import Edit from '@mui/icons-material/EditOutlined';
import PersonPin from '@mui/icons-material/PersonPinOutlined';
import { InputAdornment } from '@mui/material';
import { useEffect, useRef, useState } from 'react';
import { profileNameLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { PhotoChoice } from '../../people/photo/photo_choice.tsx';
import { pickProfilePhoto } from '../../people/photo/pick_profile_photo.tsx';
import { useDrafts, useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { OutcomeNotice } from '../../widgets/cards_and_notices.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import { EditorLayout } from './editor_layout.tsx';
import { FixedValue } from './fixed_value.tsx';
import { showProfileCardEditor } from './open_editors.tsx';
import { ProfileEditing } from './profile_editing.ts';
import styles from './profile_editor.module.css';

interface ProfileEditorProps {
  fullPage: boolean;
  /** Opens the device's photo picker at once. */
  photo: boolean;
}

/** The editor for the user's name and photo, with a link to the public card. */
export function ProfileEditor({ fullPage, photo }: ProfileEditorProps) {
  const tr = useTr();
  const session = useSession();
  const drafts = useDrafts();
  const navigator = useNavigator();
  const [editing] = useState(() => new ProfileEditing(session, drafts));
  useEffect(() => () => editing.close(), [editing]);
  const busy = useSelect(editing, (editing) => editing.busy);
  const isChanged = useSelect(editing, (editing) => editing.isChanged);
  const error = useSelect(editing, (editing) => editing.error);
  const publicId = useSelect(session, (session) => session.user?.publicId ?? '');
  return (
    <EditorLayout
      fullPage={fullPage}
      testId="profile-editor"
      title={tr('Editar perfil')}
      busy={busy !== undefined}
      saving={busy !== undefined}
      canSave={busy === undefined}
      isChanged={isChanged}
      onDiscard={() => editing.discard()}
      onSave={() => editing.save()}
    >
      <p className={styles.intro}>{tr('Seu nome e sua foto, do seu jeito.')}</p>
      <Photo editing={editing} opensAtOnce={photo} />
      <NameField editing={editing} />
      <Button
        className={styles.more}
        startIcon={<PersonPin />}
        disabled={busy !== undefined}
        onClick={() => void showProfileCardEditor(navigator, session, { section: 'publicInformation' })}
      >
        {tr('Informações públicas')}
      </Button>
      <FixedValue value={tr('ID {0}', [publicId])} hint={tr('Seu ID é único e não pode ser alterado.')} />
      {fullPage && (
        <p className={styles.hint}>
          {tr('A foto e a moldura são independentes. Trocar sua foto mantém a moldura selecionada.')}
        </p>
      )}
      {error !== undefined && <OutcomeNotice text={error} error />}
    </EditorLayout>
  );
}

function Photo({ editing, opensAtOnce }: { editing: ProfileEditing; opensAtOnce: boolean }) {
  const tr = useTr();
  const session = useSession();
  const navigator = useNavigator();
  const route = useRoute();
  const chosen = useSelect(editing, (editing) => editing.photo);
  const busy = useSelect(editing, (editing) => editing.busy);
  const known = useSelect(session, ({ user, api }) => user?.avatarUrl && api.mediaUrl(user.avatarUrl));
  const choose = () => void editing.choosePhoto((canContinue) => pickProfilePhoto({ navigator, route }, canContinue));

  const first = useRef(opensAtOnce ? choose : undefined);
  useEffect(() => {
    // Browsers silently refuse to open the picker if the tap was too long ago.
    if (window.navigator.userActivation.isActive) first.current?.();
    first.current = undefined;
  }, []);

  return (
    <div className={styles.photo}>
      <PhotoChoice
        photo={chosen ?? known}
        cameraLabel={tr('Trocar foto')}
        label={tr('Trocar foto')}
        busy={busy === 'photo'}
        disabled={busy !== undefined}
        onChoose={choose}
      />
      <p className={styles.hint}>{tr('JPG, PNG ou WebP, até 12 MB. Ajuste o enquadramento antes de salvar.')}</p>
    </div>
  );
}

function NameField({ editing }: { editing: ProfileEditing }) {
  const tr = useTr();
  const name = useSelect(editing, (editing) => editing.name);
  const problem = useSelect(editing, (editing) => editing.nameProblem);
  const busy = useSelect(editing, (editing) => editing.busy !== undefined);
  return (
    <CountedField
      name="name"
      label={tr('Nome de exibição')}
      value={name}
      limit={profileNameLength.max}
      problem={problem}
      onEdit={(text) => editing.editName(text)}
      disabled={busy}
      slotProps={{
        input: {
          startAdornment: (
            <InputAdornment position="start">
              <Edit />
            </InputAdornment>
          ),
        },
        htmlInput: { dir: 'auto', autoComplete: 'name', autoCapitalize: 'words', enterKeyHint: 'done' },
      }}
    />
  );
}
