import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import { useTr } from '../../i18n/locale.ts';
import { OrvikBrand, Tag } from '../../widgets/cards_and_notices.tsx';
import styles from './auth_artwork.module.css';

/** The brand's artwork beside the sign-in form. Always dark, and shown only on wide screens. */
export function AuthArtwork() {
  const tr = useTr();
  return (
    <aside className={styles.pane} data-appearance="dark">
      <div className={styles.panel}>
        <div className={styles.inside}>
          <Tag label="FEITO PARA ESTAR PERTO" />
          <div className={styles.medallion}>
            <div className={styles.seal}>
              <OrvikBrand size={142} />
            </div>
          </div>
          <div className={styles.words}>
            <p className={styles.headline}>{tr('A conversa começa.\nO mundo se conecta.')}</p>
            <p className={styles.text}>
              {tr('Um lugar para compartilhar sua presença,\nencontrar sua comunidade e ir além.')}
            </p>
          </div>
          <p className={styles.universe}>
            <AutoAwesome />
            {tr('Seu universo ao vivo')}
          </p>
        </div>
      </div>
    </aside>
  );
}
