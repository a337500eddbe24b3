import Close from '@mui/icons-material/CloseRounded';
import { DialogActions, DialogContent, DialogTitle, Tooltip } from '@mui/material';
import { type FormEvent, type ReactNode, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useRoute } from '../../toolkit/navigator.tsx';
import { BarPage } from '../../widgets/bar_page.tsx';
import styles from './editor_layout.module.css';
import { type Editing, useLeaving } from './unsaved_changes.tsx';

interface EditorLayoutProps extends Editing {
  /** Shows the editor as a page instead of a dialog. */
  fullPage: boolean;
  /** The test ID of the page and its scrolling column. */
  testId?: string;
  title: string;
  /** Shows a spinner in the save button. */
  saving: boolean;
  canSave: boolean;
  /** Returns whether it was saved. Then the editor closes. */
  onSave: () => Promise<boolean>;
  children: ReactNode;
}

/** The layout of all profile editors: title, form and buttons. The route closes with true if something was saved. */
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
    <Button type="submit" variant="contained" busy={saving} busyLabel={tr('Salvar alterações')} disabled={!canSave}>
      {tr('Salvar alterações')}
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
