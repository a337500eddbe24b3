import type { CSSProperties } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_audio_background.module.css';

/** The background of an audio room, in the colour of the host's level if their benefits include it. */
export function SvipAudioBackground({ api, userId }: { api: OrvikApi; userId: string }) {
  const { styleLevel = 0, benefits } = useSvipDecoration(api, userId);
  const hasOwnLight = styleLevel > 0 && benefits?.audioTheme;
  const style = hasOwnLight ? ({ '--light': `${levelLook(styleLevel).color}47` } as CSSProperties) : undefined;
  return <div className={styles.background} style={style} aria-hidden />;
}
