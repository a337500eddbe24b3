import { mediumDate } from '../i18n/format.ts';
import { useTr } from '../i18n/locale.ts';
import { SvipPortrait } from '../svip/svip_portrait.tsx';
import { useOnScreen } from '../toolkit/on_screen.ts';
import { diamondLabel } from '../widgets/money.ts';
import styles from './member_header.module.css';
import { OwnFace } from './own_face.tsx';
import type { SvipState } from './svip_state.ts';

/** The user's membership. Non-members see themselves with the frame of the previewed level. */
export function MemberHeader({ svip, explored }: { svip: SvipState; explored: number }) {
  const tr = useTr();
  const animate = useOnScreen();
  const { activeLevel: level, expiresAt, afterwards } = svip;
  return (
    <header className={styles.header}>
      <div className={styles.words}>
        <p className={styles.eyebrow}>{tr('SEU SVIP')}</p>
        <h2 className={styles.title}>{level < 1 ? tr('Comece sua jornada') : `SVIP ${level}`}</h2>
        {level >= 1 && <p>{tr('Privilégios até {0}', [mediumDate(expiresAt) || '—'])}</p>}
        {level >= 1 && afterwards && (
          <p>{tr('Depois, o SVIP {0} continua até {1}', [afterwards.level, mediumDate(afterwards.expiresAt)])}</p>
        )}
        {svip.mode === 'recharge' && (
          <>
            <p>{tr('Pontos neste mês: {0}', [diamondLabel(svip.points)])}</p>
            <p>{tr('1 diamante de recarga válida = 1 ponto SVIP.')}</p>
            <p className={styles.small}>{tr('Apuração mensal em UTC. Cada nível conquistado vale por 30 dias.')}</p>
          </>
        )}
      </div>
      <SvipPortrait level={level < 1 ? explored : Math.min(level, 10)} size={112} animate={animate}>
        <OwnFace />
      </SvipPortrait>
    </header>
  );
}
