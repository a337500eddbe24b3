import AddAPhoto from '@mui/icons-material/AddAPhotoRounded';
import PersonOutline from '@mui/icons-material/PersonOutlineRounded';
import { Avatar, Tooltip } from '@mui/material';
import { Button, IconButton } from '../../toolkit/button.tsx';
import styles from './photo_choice.module.css';

interface PhotoChoiceProps {
  photo: string | undefined;
  /** Names the camera on the photo. */
  cameraLabel: string;
  /** Stands below the photo. */
  label: string;
  /** A photo is being chosen. */
  busy: boolean;
  disabled: boolean;
  onChoose: () => void;
}

/** One's own photo, to be pressed for another one. `--photo-radius` sets its size, `--photo-ground` is what it stands on. */
export function PhotoChoice({ photo, cameraLabel, label, busy, disabled, onChoose }: PhotoChoiceProps) {
  return (
    <div className={styles.photo}>
      <div className={styles.ring} data-busy={busy || undefined}>
        <Avatar src={photo} alt="" className={styles.picture}>
          <PersonOutline className={styles.person} />
        </Avatar>
        <Tooltip title={cameraLabel}>
          <span className={styles.camera}>
            <IconButton aria-label={cameraLabel} disabled={disabled} onClick={onChoose}>
              <AddAPhoto />
            </IconButton>
          </span>
        </Tooltip>
      </div>
      <Button disabled={disabled} onClick={onChoose}>
        {label}
      </Button>
    </div>
  );
}
