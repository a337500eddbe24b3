/*
 * Shows a button that opens a dialog with the automatic choice and one row for each entry of
 * `languages`. Picking a row passes its code, or undefined for automatic, to
 * `OrvikLocale.instance`, which also supplies the row to mark. The dialog stays open until that
 * call settles, so a slow language can still be replaced by another pick.
 */
import Check from '@mui/icons-material/CheckRounded';
import Language from '@mui/icons-material/LanguageRounded';
import { DialogActions, DialogContent, DialogTitle, Tooltip } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { Button, IconButton, PressArea } from '../toolkit/button.tsx';
import { showDialog } from '../toolkit/dialogs.tsx';
import { type PageNavigator, type StackRoute, useNavigator } from '../toolkit/navigator.tsx';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { useSelect } from '../toolkit/use_select.ts';
import styles from './language_picker.module.css';
import { type LanguageCode, languages } from './languages.ts';
import { OrvikLocale, useTr } from './locale.ts';

/** Opens the dialog for choosing the language. Resolves when it closes. */
export async function showOrvikLanguages(navigator: PageNavigator): Promise<void> {
  await showDialog(navigator, (route) => <LanguagePicker route={route} />);
}

export function LanguageButton() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <Tooltip title={tr('Idioma')}>
      <IconButton aria-label={tr('Idioma')} onClick={() => void showOrvikLanguages(navigator)}>
        <Language style={{ fontSize: 21 }} />
      </IconButton>
    </Tooltip>
  );
}

function LanguagePicker({ route }: { route: StackRoute }) {
  const tr = useTr();
  // Follows `override` and not `code`, because `setPreference` changes it before the table is
  // loaded. The mark therefore moves at once, while the texts still have the old language.
  const override = useSelect(OrvikLocale.instance, (locale) => locale.override);
  // Kept in state because `setPreference` notifies while a pick is pending. With a guard for each
  // render, an earlier pick wouldn't learn of a later one.
  const [choices] = useState(() => new StaleGuard());

  const choose = async (code: LanguageCode | undefined) => {
    // On a slow connection, the user may pick another language before the texts of this one are loaded.
    const isCurrent = choices.begin();
    await OrvikLocale.instance.setPreference(code);
    // After "fr" and then "es", only the pick of "es" may close the dialog. The route may also
    // have been closed by the button during the wait. A table that couldn't be loaded doesn't keep
    // the dialog open, since the locale retries by itself.
    if (isCurrent() && route.isActive) route.close();
  };

  return (
    <>
      <DialogTitle>{tr('Idioma')}</DialogTitle>
      <DialogContent className={styles.choices}>
        <Choice selected={override === undefined} onChoose={() => choose(undefined)}>
          <Language className={styles.icon} />
          {tr('Automático (aparelho ou navegador)')}
        </Choice>
        <hr className={styles.divider} />
        {languages.map(({ code, name }) => (
          <Choice key={code} lang={code} selected={override === code} onChoose={() => choose(code)}>
            {name}
          </Choice>
        ))}
      </DialogContent>
      <DialogActions>
        <Button onClick={() => route.close()}>{tr('Fechar')}</Button>
      </DialogActions>
    </>
  );
}

interface ChoiceProps {
  selected: boolean;
  /**
   * Set for the languages' own names, so that screen readers pronounce each one correctly. The
   * automatic row is in the current language and leaves it out.
   */
  lang?: string;
  onChoose: () => void;
  children: ReactNode;
}

function Choice({ selected, lang, onChoose, children }: ChoiceProps) {
  return (
    <PressArea className={styles.choice} aria-pressed={selected} onClick={onChoose}>
      <span className={styles.name} lang={lang}>
        {children}
      </span>
      {selected && <Check className={styles.check} />}
    </PressArea>
  );
}
