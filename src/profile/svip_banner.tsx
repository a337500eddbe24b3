import NorthEast from '@mui/icons-material/NorthEastRounded';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { ProfileArt } from './profile_art.tsx';
import styles from './svip_banner.module.css';

/** The banner that leads to the SVIP page. */
export function SvipBanner({ onExplore }: { onExplore: () => void }) {
  const tr = useTr();
  return (
    <section className={styles.card}>
      <div className={styles.room}>
        <div className={styles.content}>
          <div className={styles.texts}>
            <h2 className={styles.title}>{tr('Universo SVIP')}</h2>
            <p className={styles.body}>{tr('Um universo de possibilidades. Descubra o seu próximo destaque.')}</p>
            <Button className={styles.explore} endIcon={<NorthEast />} onClick={onExplore}>
              {tr('Explorar SVIP')}
            </Button>
          </div>
          <ProfileArt name="universe" className={styles.art} />
        </div>
      </div>
    </section>
  );
}
