import type { CSSProperties } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { jsonInt, jsonMap } from '../data/json.ts';
import { useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_audio_background.module.css';

/** The background of an audio room, in the colour of the host's level if their benefits include it. */
export function SvipAudioBackground({ api, userId }: { api: OrvikApi; userId: string }) {
  const { styleLevel, benefits } = useSvipDecoration(api, userId);
  const level = jsonInt(styleLevel);
  const hasOwnLight = level > 0 && jsonMap(benefits).audioTheme === true;
  const style = hasOwnLight ? ({ '--light': `${levelLook(level).color}47` } as CSSProperties) : undefined;
  return <div className={styles.background} style={style} aria-hidden />;
}
