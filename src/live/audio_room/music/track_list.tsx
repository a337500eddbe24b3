import Close from '@mui/icons-material/CloseRounded';
import GraphicEq from '@mui/icons-material/GraphicEqRounded';
import { useState } from 'react';
import { minutesAndSeconds } from '../../../i18n/clock_time.ts';
import { useTr } from '../../../i18n/locale.ts';
import { IconButton } from '../../../toolkit/button.tsx';
import type { AudioMusicTrack } from './music_track.ts';
import styles from './track_list.module.css';

const rowHeight = 48;
/** Rows rendered above and below the visible ones, so that scrolling never shows a gap. */
const spareRows = 8;

interface TrackListProps {
  tracks: readonly AudioMusicTrack[];
  /** The selected tracks by their `key`. Undefined in the playlist, whose rows have a button to remove them instead. */
  ticked: ReadonlyMap<string, AudioMusicTrack> | undefined;
  disabled: boolean;
  playing: boolean;
  onTick: (track: AudioMusicTrack) => void;
  onRemove: (index: number) => void;
}

/** Renders only the visible rows, because a device can hold thousands of tracks. */
export function TrackList({ tracks, ticked, disabled, playing, onTick, onRemove }: TrackListProps) {
  const tr = useTr();
  const [top, setTop] = useState(0);
  if (tracks.length === 0) return null;
  const first = Math.max(0, Math.floor(top / rowHeight) - spareRows);
  const rows = tracks.slice(first, first + Math.ceil(innerHeight / rowHeight) + 2 * spareRows);
  return (
    <ul className={styles.list} onScroll={(event) => setTop(event.currentTarget.scrollTop)}>
      <li style={{ height: first * rowHeight }} aria-hidden />
      {rows.map((track, offset) => {
        const index = first + offset;
        return (
          <li
            key={ticked ? track.key : `${index}/${track.key}`}
            className={styles.track}
            aria-setsize={tracks.length}
            aria-posinset={index + 1}
          >
            {ticked ? (
              <label className={styles.choice}>
                <input
                  type="checkbox"
                  checked={ticked.has(track.key)}
                  disabled={disabled}
                  onChange={() => onTick(track)}
                />
                <bdi className={styles.title}>{track.title}</bdi>
              </label>
            ) : (
              <>
                <span className={styles.position}>{index + 1}</span>
                <bdi className={styles.title}>{track.title}</bdi>
                {index === 0 && playing && <GraphicEq className={styles.playing} />}
              </>
            )}
            <span className={styles.duration}>{minutesAndSeconds(Math.max(track.durationSeconds, 0))}</span>
            {!ticked && (
              <IconButton
                title={tr('Remover da playlist')}
                aria-label={`${tr('Remover da playlist')}: ${track.title}`}
                onClick={() => onRemove(index)}
              >
                <Close />
              </IconButton>
            )}
          </li>
        );
      })}
      <li style={{ height: (tracks.length - first - rows.length) * rowHeight }} aria-hidden />
    </ul>
  );
}
