import ContentCopy from '@mui/icons-material/ContentCopyRounded';
import { copyText } from '../host/clipboard.ts';
import { useTr } from '../i18n/locale.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import type { OrvikUser } from '../people/orvik_user.ts';
import { useApi } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import styles from './profile_identity_card.module.css';

/** Who is signed in: picture in its frame, name and public ID. */
export function ProfileIdentityCard({ user }: { user: OrvikUser }) {
  const tr = useTr();
  const api = useApi();
  const copy = async () => {
    const copied = await copyText(user.publicId);
    showSnackBar(copied ? tr('ID copiado.') : tr('Não foi possível copiar. Tente novamente.'));
  };
  return (
    <section className={styles.card}>
      <svg className={styles.orbits} viewBox="0 0 200 140" aria-hidden>
        {[0, 1, 2].map((ring) => (
          <ellipse
            key={ring}
            cx={185}
            cy={9}
            rx={100 + 17 * ring}
            ry={68 + 14 * ring}
            transform="rotate(-17.2 185 9)"
          />
        ))}
      </svg>
      <div className={styles.person}>
        <FramedAvatar
          api={api}
          size={72}
          name={user.displayName}
          userId={user.id}
          avatarUrl={user.avatarUrl}
          resolveFrame
        />
        <div className={styles.names}>
          <h2 className={styles.name}>{user.displayName}</h2>
          <span className={styles.publicId}>{tr('ID {0}', [user.publicId])}</span>
        </div>
      </div>
      <Button className={styles.copy} size="small" startIcon={<ContentCopy />} onClick={() => void copy()}>
        {tr('Copiar meu ID')}
      </Button>
    </section>
  );
}
