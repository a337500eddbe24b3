import AddAPhoto from '@mui/icons-material/AddAPhotoRounded';
import PersonOutline from '@mui/icons-material/PersonOutlineRounded';
import { Avatar, Tooltip } from '@mui/material';
import { Button, IconButton } from '../../toolkit/button.tsx';
import styles from './photo_choice.module.css';

interface PhotoChoiceProps {
  photo: string | undefined;
  /** The accessible name of the camera button on the photo. */
  cameraLabel: string;
  /** The text of the button below the photo. */
  label: string;
  /** A photo is being chosen. */
  busy: boolean;
  disabled: boolean;
  onChoose: () => void;
}

/**
 * The user's own photo with buttons to replace it. `--photo-radius` sets its size, `--photo-ground` is the colour of
 * the background.
 */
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
