import VoiceOff from '@mui/icons-material/SpeakerNotesOffRounded';
import { useEffect } from 'react';
import { minute } from '../../../contract/durations.ts';
import { clockTime } from '../../i18n/clock_time.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { LiveController } from '../room/live_controller.ts';
import styles from './muted_notice.module.css';

/** Tells a muted user when they can write again. It is also shown while they are typing. */
export function MutedNotice({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const until = useSelect(controller, ({ chat }) => chat.mutedUntil);
  useEffect(() => {
    if (until === undefined) return;
    // Removes the notice and enables the send button at the right time, without waiting for the next event.
    const timer = setTimeout(() => controller.notify(), until - controller.serverNow + 50);
    return () => clearTimeout(timer);
  }, [controller, until]);
  // Converted to the time that the device's own clock will show, which may be wrong. Rounded up to the minute.
  const ends = until === undefined ? undefined : Date.now() + until - controller.serverNow;
  return (
    <div role="status">
      {ends !== undefined && (
        <p className={styles.notice}>
          <VoiceOff className={styles.icon} />
          {tr('Chat silenciado até {0}', [clockTime(new Date(Math.ceil(ends / minute) * minute))])}
        </p>
      )}
    </div>
  );
}
