import Close from '@mui/icons-material/CloseRounded';
import { DialogActions, DialogContent, DialogContentText, DialogTitle, Tooltip } from '@mui/material';
import { type FormEvent, type ReactNode, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useNavigator, usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { BarPage } from '../../widgets/bar_page.tsx';
import { BusyLabel } from '../../widgets/cards_and_notices.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import styles from './editor_layout.module.css';

interface EditorLayoutProps {
  /** A page with a way back, or a dialog. */
  fullPage: boolean;
  /** Names the page and its scrolling column for tests. */
  testId?: string;
  title: string;
  /** Nothing can be pressed. */
  busy: boolean;
  /** Shown at the save button. */
  saving: boolean;
  canSave: boolean;
  /** Leaving would lose something, and asks first. */
  isChanged: boolean;
  onDiscard: () => void;
  /** Tells whether it was saved; then the editor closes. */
  onSave: () => Promise<boolean>;
  children: ReactNode;
}

/** What every editor of one's own profile has around its form. Its route closes with whether something was saved. */
export function EditorLayout({
  fullPage,
  testId,
  title,
  busy,
  saving,
  canSave,
  onSave,
  children,
  ...unsaved
}: EditorLayoutProps) {
  const tr = useTr();
  const route = useRoute();
  const form = useRef<HTMLFormElement>(null);
  const leave = useLeaving({ busy, ...unsaved });
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!canSave) return;
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    if (await onSave()) route.close(true);
    else form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  };
  const formProps = { ref: form, onSubmit: (event: FormEvent) => void submit(event), noValidate: true };
  const save = (
    <Button type="submit" variant="contained" disabled={!canSave}>
      <BusyLabel label="Salvar alterações" busy={saving} />
    </Button>
  );

  if (fullPage) {
    return (
      <div className={styles.whole} data-testid={testId && `${testId}-mobile`}>
        <BarPage title={title} locked={busy}>
          <form {...formProps} className={styles.page} aria-busy={busy} data-testid={testId && `${testId}-scroll`}>
            {children}
            {save}
          </form>
        </BarPage>
      </div>
    );
  }
  return (
    <form {...formProps} className={styles.dialog} aria-busy={busy}>
      <div className={styles.heading}>
        <DialogTitle className={styles.title}>{title}</DialogTitle>
        <Tooltip title={tr('Fechar')}>
          <span>
            <IconButton aria-label={tr('Fechar')} disabled={busy} onClick={leave}>
              <Close />
            </IconButton>
          </span>
        </Tooltip>
      </div>
      <DialogContent className={styles.content}>{children}</DialogContent>
      <DialogActions>
        <Button disabled={busy} onClick={leave}>
          {tr('Cancelar')}
        </Button>
        {save}
      </DialogActions>
    </form>
  );
}

/** Gives what closes the editor: Back, the close button and "Cancelar" ask before they lose anything. */
function useLeaving({
  busy,
  isChanged,
  onDiscard,
}: Pick<EditorLayoutProps, 'busy' | 'isChanged' | 'onDiscard'>): () => void {
  const navigator = useNavigator();
  const route = useRoute();
  const ask = async () => {
    const isSure = await showOrvikDialog<boolean>(navigator, (question) => (
      <LossQuestion onAnswer={(answer) => question.close(answer)} />
    ));
    if (!isSure) return;
    onDiscard();
    route.close(false);
  };
  usePopGuard(!busy && !isChanged, () => {
    if (!busy) void ask();
  });
  return () => {
    if (route.agreesToClose()) route.close(false);
  };
}

function LossQuestion({ onAnswer }: { onAnswer: (isSure: boolean) => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Descartar as alterações?')}</DialogTitle>
      <DialogContent>
        <DialogContentText>{tr('O que você mudou ainda não foi salvo.')}</DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(true)}>{tr('Descartar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(false)}>
          {tr('Continuar editando')}
        </Button>
      </DialogActions>
    </>
  );
}
