/*
 * Fills a screen with an icon, a fixed notice, a title and a button that runs the handler from
 * `useOrvikBack`.
 */
import RocketLaunch from '@mui/icons-material/RocketLaunchRounded';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import styles from './coming_soon.module.css';
import { IconTile } from './common.tsx';
import { useOrvikBack } from './layout.tsx';

/** Stands where a screen is still to come. */
export function ComingSoonScreen({ title }: { title: string }) {
  // `title` is a source text, because it is translated here. Callers pass it untranslated.
  const tr = useTr();
  const back = useOrvikBack();
  return (
    <div className={styles.screen}>
      <IconTile icon={RocketLaunch} size={64} radius={22} iconSize={30} />
      <p className={styles.soon}>{tr('Em breve')}</p>
      <h1 className={styles.title}>{tr(title)}</h1>
      <Button variant="outlined" className={styles.back} onClick={back}>
        {tr('Voltar')}
      </Button>
    </div>
  );
}
