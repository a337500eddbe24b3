import { useCallback, useRef } from 'react';
import { keyboardInset } from '../../../toolkit/keyboard.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { PkStatusPanel } from '../../battles/views/invitation_and_result.tsx';
import { LiveChatComposer } from '../../chat/live_chat_composer.tsx';
import { LiveChatHistory } from '../../chat/live_chat_history.tsx';
import { FestivalsAndChestsRow } from '../../gifts/festivals_and_chests_row.tsx';
import { SoloHeader } from '../header/phone_header.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { ConnectionNotice } from '../stage/connection_notice.tsx';
import { DevicesOff } from '../stage/devices_off.tsx';
import styles from './phone_controls.module.css';

interface PhoneControlsProps {
  page: LiveRoomPage;
  /** See `LayoutParts`. Meanwhile, there is only the close button. */
  awaitsPicture: boolean;
}

/** All controls over a picture that fills the page. */
export function PhoneControls({ page, awaitsPicture }: PhoneControlsProps) {
  const shown = useSelect(page, (page) => page.showControls);
  const typing = useSelect(keyboardInset, (inset) => inset.value > 0);
  const chat = useRef<HTMLDivElement>(null);
  // Above an open keyboard only the newest line fits. Set as a CSS variable, to avoid rendering the chat again.
  const onNewestHeight = useCallback((height: number) => {
    chat.current?.style.setProperty('--newest-line', `${height}px`);
  }, []);
  return (
    <div className={styles.controls} data-typing={typing} data-hidden={!shown || undefined}>
      <div className={styles.header} ref={page.anchors.mark('header')} inert={!shown}>
        <SoloHeader page={page} awaitsPicture={awaitsPicture} />
        {!awaitsPicture && (
          <div className={styles.events}>
            <FestivalsAndChestsRow page={page} />
            {!typing && <PkStatusPanel controller={page.controller} onOpen={page.actions.openBattle} />}
          </div>
        )}
      </div>
      {/* Visible even when the controls are hidden: hosts must know when viewers don't hear or see them. */}
      <DevicesOff controller={page.controller} />
      {!awaitsPicture && (
        <div className={styles.lower} inert={!shown}>
          <ConnectionNotice controller={page.controller} />
          <div ref={chat} className={styles.chat}>
            <LiveChatHistory page={page} compact onNewestHeight={onNewestHeight} />
          </div>
          <div className={styles.composer} ref={page.anchors.mark('composer')}>
            <LiveChatComposer page={page} form="phone" />
          </div>
        </div>
      )}
    </div>
  );
}
