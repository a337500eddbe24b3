import AddPhoto from '@mui/icons-material/AddPhotoAlternateRounded';
import Close from '@mui/icons-material/CloseRounded';
import { useTr } from '../../i18n/locale.ts';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { GlassButton } from '../shared/glass_button.tsx';
import styles from './cover_tile.module.css';
import type { GamePreparation } from './game_preparation.ts';

/** Lets the host choose a cover for the lists of lives. It is optional. */
export function CoverTile({ preparation, disabled }: { preparation: GamePreparation; disabled: boolean }) {
  const tr = useTr();
  const cover = useSelect(preparation, (preparation) => preparation.cover);
  const picking = useSelect(preparation, (preparation) => preparation.pickingCover);
  return (
    <div className={styles.tile}>
      <button
        type="button"
        className={styles.pick}
        disabled={disabled}
        onClick={() => void preparation.pickCover()}
        aria-label={cover && tr('Adicionar capa')}
      >
        {cover ? (
          <img className={styles.picture} src={`data:${cover.mimeType};base64,${cover.dataBase64}`} alt="" />
        ) : (
          <>
            {picking ? <Spinner size={26} /> : <AddPhoto className={styles.icon} />}
            <span className={styles.label}>{tr('Adicionar capa')}</span>
            <span className={styles.optional}>{tr('Opcional')}</span>
          </>
        )}
      </button>
      {cover && (
        <span className={styles.remove}>
          <GlassButton
            icon={Close}
            label={tr('Remover capa')}
            onPress={disabled ? undefined : () => preparation.removeCover()}
          />
        </span>
      )}
    </div>
  );
}
