import Check from '@mui/icons-material/CheckRounded';
import PhonelinkLock from '@mui/icons-material/PhonelinkLockRounded';
import Shield from '@mui/icons-material/VerifiedUserOutlined';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { IconTile } from '../../widgets/cards_and_notices.tsx';
import { showOrvikModalBottomSheet } from '../../widgets/modals.tsx';
import styles from './access_question.module.css';

/** Resolves to the user's answer, or to undefined if the sheet was dismissed. */
export function askForAccess(navigator: PageNavigator, serviceName: string): Promise<boolean | undefined> {
  return showOrvikModalBottomSheet<boolean>(
    navigator,
    (route) => <AccessQuestion serviceName={serviceName} onAnswer={(approve) => route.close(approve)} />,
    { safeArea: true, tall: true },
  );
}

interface AccessQuestionProps {
  serviceName: string;
  onAnswer: (approve: boolean) => void;
}

function AccessQuestion({ serviceName, onAnswer }: AccessQuestionProps) {
  const tr = useTr();
  return (
    <div className={styles.question}>
      <IconTile icon={PhonelinkLock} size={64} radius={20} iconSize={32} />
      <h2 className={styles.title}>{tr('Conectar sua conta ao {0}?', [serviceName])}</h2>
      <p className={styles.reason}>{tr('Autorize para continuar sua recarga no navegador que você abriu.')}</p>
      <p className={styles.limits}>
        <Shield className={styles.shield} />
        {tr('Esta autorização não realiza uma compra. O acesso é temporário e permite somente recargas na sua conta.')}
      </p>
      <Button variant="contained" fullWidth startIcon={<Check />} onClick={() => onAnswer(true)}>
        {tr('Autorizar acesso')}
      </Button>
      <Button onClick={() => onAnswer(false)}>{tr('Cancelar')}</Button>
    </div>
  );
}
