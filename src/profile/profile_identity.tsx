import ContentCopy from '@mui/icons-material/ContentCopyRounded';
import Edit from '@mui/icons-material/EditRounded';
import PhotoCamera from '@mui/icons-material/PhotoCameraRounded';
import { Tooltip } from '@mui/material';
import { useRef } from 'react';
import { copyText } from '../device/clipboard.ts';
import { useTr } from '../i18n/locale.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import type { OrvikUser } from '../people/orvik_user.ts';
import { useApi } from '../scopes.tsx';
import { useSvipDecoration } from '../svip/decoration.ts';
import { SvipLiveBadge } from '../svip/svip_live_badge.tsx';
import { SvipLiveName } from '../svip/svip_live_name.tsx';
import { Button, PressArea } from '../toolkit/button.tsx';
import { useRoute } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { useWideEnough } from '../toolkit/use_wide_enough.ts';
import styles from './profile_identity.module.css';

interface IdentityCardProps {
  user: OrvikUser;
  /** Actions are `undefined` if the user can't change this part. */
  onEdit?: () => void;
  onPhoto?: () => void;
  onFrames?: () => void;
}

/** The signed-in user: framed picture, name, membership and public ID. */
export function IdentityCard({ user, onEdit, onPhoto, onFrames }: IdentityCardProps) {
  const tr = useTr();
  const room = useRef<HTMLDivElement>(null);
  const isNarrow = !useWideEnough(room, 300);
  const isWide = useWideEnough(room, 640);
  return (
    <section className={styles.card} data-testid="mobile-profile-identity">
      <Backdrop />
      <div ref={room} className={styles.room}>
        <div className={styles.content}>
          <div className={styles.person}>
            <Portrait user={user} size={isWide ? 104 : isNarrow ? 68 : 72} onPhoto={onPhoto} onFrames={onFrames} />
            <Names user={user} />
          </div>
          <div className={styles.buttons}>
            {onEdit && (
              <Button
                className={styles.edit}
                variant="outlined"
                startIcon={<Edit />}
                data-testid="mobile-profile-edit"
                onClick={onEdit}
              >
                {tr('Editar perfil')}
              </Button>
            )}
            <CopyButton publicId={user.publicId} />
          </div>
        </div>
      </div>
    </section>
  );
}

/** A light in the corner where the text starts, and orbits in the other one. */
function Backdrop() {
  return (
    <div className={styles.backdrop}>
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
    </div>
  );
}

function Portrait({ user, size, onPhoto, onFrames }: Omit<IdentityCardProps, 'onEdit'> & { size: number }) {
  const tr = useTr();
  const api = useApi();
  const picture = (
    <FramedAvatar
      api={api}
      size={size}
      name={user.displayName}
      userId={user.id}
      avatarUrl={user.avatarUrl}
      animate
      resolveFrame
    />
  );
  return (
    <div className={styles.portrait} style={{ width: size + 4, height: size + 8 }}>
      {onFrames ? (
        <Tooltip title={tr('Molduras')}>
          <PressArea className={styles.frames} onClick={onFrames}>
            {picture}
          </PressArea>
        </Tooltip>
      ) : (
        picture
      )}
      {onPhoto && (
        <Tooltip title={tr('Alterar foto de perfil')}>
          <PressArea className={styles.photo} data-testid="mobile-profile-photo" onClick={onPhoto}>
            <span className={styles.camera}>
              <PhotoCamera />
            </span>
          </PressArea>
        </Tooltip>
      )}
    </div>
  );
}

function Names({ user }: { user: OrvikUser }) {
  const tr = useTr();
  const decoration = useSvipDecoration(useApi(), user.id);
  return (
    <div className={styles.names}>
      <h2 className={styles.name}>
        <SvipLiveName decoration={decoration} name={user.displayName} />
      </h2>
      <div className={styles.marks}>
        <SvipLiveBadge decoration={decoration} />
        <span className={styles.publicId} data-testid="mobile-profile-id">
          {tr('ID {0}', [user.publicId])}
        </span>
      </div>
    </div>
  );
}

function CopyButton({ publicId }: { publicId: string }) {
  const tr = useTr();
  const route = useRoute();
  const copy = async () => {
    const copied = await copyText(publicId);
    if (route.isActive) showSnackBar(copied ? tr('ID copiado.') : tr('Não foi possível copiar. Tente novamente.'));
  };
  return (
    <Button
      className={styles.copy}
      startIcon={<ContentCopy />}
      data-testid="mobile-profile-copy"
      onClick={() => void copy()}
    >
      {tr('Copiar meu ID')}
    </Button>
  );
}
