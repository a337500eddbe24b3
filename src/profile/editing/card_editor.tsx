import Refresh from '@mui/icons-material/RefreshRounded';
import { useEffect, useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useDrafts, useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice, OutcomeNotice } from '../../widgets/cards_and_notices.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { PublicForm } from './about_me_form.tsx';
import { BadgeForm } from './badge_form.tsx';
import { CardEditing, type ProfileCardEditorSection } from './card_editing.ts';
import styles from './card_editor.module.css';
import { EditorLayout } from './editor_layout.tsx';

interface CardEditorProps {
  fullPage: boolean;
  section: ProfileCardEditorSection;
}

/** The editor for one section of the user's public card: the badges, or the text fields. */
export function CardEditor({ fullPage, section }: CardEditorProps) {
  const tr = useTr();
  const session = useSession();
  const drafts = useDrafts();
  const [editing] = useState(() => new CardEditing(session, drafts, section));
  useEffect(() => editing.open(), [editing]);
  const card = useSelect(editing, (editing) => editing.card);
  const loading = useSelect(editing, (editing) => editing.loading);
  const saving = useSelect(editing, (editing) => editing.saving);
  const canSave = useSelect(editing, (editing) => editing.canSave);
  const isChanged = useSelect(editing, (editing) => editing.isChanged);
  return (
    <EditorLayout
      fullPage={fullPage}
      title={section === 'badges' ? tr('Editar meu card') : tr('Informações públicas')}
      busy={saving}
      saving={saving}
      canSave={canSave}
      isChanged={isChanged}
      onDiscard={() => editing.discard()}
      onSave={() => editing.save()}
    >
      {loading && <LoadingSpinner />}
      {!loading && card && section === 'badges' && <BadgeForm editing={editing} card={card} />}
      {!loading && card && section === 'publicInformation' && <PublicForm editing={editing} card={card} />}
      <Outcome editing={editing} />
    </EditorLayout>
  );
}

/** The result of the last load or save, with a button to load again. */
function Outcome({ editing }: { editing: CardEditing }) {
  const tr = useTr();
  const error = useSelect(editing, (editing) => editing.error);
  const stale = useSelect(editing, (editing) => editing.stale);
  const saving = useSelect(editing, (editing) => editing.saving);
  const hasMerged = useSelect(editing, (editing) => editing.hasMerged && !editing.loading);
  const needsLoad = useSelect(editing, (editing) => editing.stale || !editing.card);
  const place = useRef<HTMLDivElement>(null);
  // Scrolls to the message together with its button.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each new error
  useEffect(() => void place.current?.scrollIntoView({ block: 'nearest' }), [error]);
  if (error === undefined) {
    return hasMerged && <OutcomeNotice text={tr('Seu card está atualizado, e o que você mudou aqui foi mantido.')} />;
  }
  return (
    <div ref={place} className={styles.answer}>
      <InfoNotice text={error} error />
      {needsLoad && (
        <Button startIcon={<Refresh />} disabled={saving} onClick={() => void editing.load()}>
          {stale ? tr('Atualizar informações') : tr('Tentar novamente')}
        </Button>
      )}
    </div>
  );
}
