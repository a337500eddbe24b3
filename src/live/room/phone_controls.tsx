/*
 * Lays the header, connection notice, chat and composer over the picture. Room and keyboard state
 * reach the layer as attributes, while the height of the newest chat line goes from the history
 * straight into a CSS variable, without rendering again.
 */
import { type CSSProperties, useCallback, useRef } from 'react';
import { keyboardInset } from '../../toolkit/keyboard.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { LiveChatComposer } from '../chat/live_chat_composer.tsx';
import { LiveChatHistory } from '../chat/live_chat_history.tsx';
import { ConnectionNotice } from './connection_notice.tsx';
import type { LiveRoomPage } from './live_room_page.ts';
import styles from './phone_controls.module.css';
import { SoloHeader } from './solo_header.tsx';

/** Everything that lies over a picture that fills the page. */
export function PhoneControls({ room }: { room: LiveRoomPage }) {
  // Hidden controls stay mounted and become `inert`, so they take neither focus nor taps.
  const shown = useSelect(room, (room) => room.showControls);
  const typing = useSelect(keyboardInset, (inset) => inset.value > 0);
  const layer = useRef<HTMLDivElement>(null);
  // Above an open keyboard there is room for the newest line only. Told to the style sheet, not to React.
  const onNewestHeight = useCallback((height: number) => {
    layer.current?.style.setProperty('--newest-line', `${height}px`);
  }, []);
  return (
    <div ref={layer} className={styles.controls} data-typing={typing} inert={!shown} style={noLine}>
      <div className={styles.header} ref={room.anchors.mark('header')}>
        <SoloHeader room={room} />
      </div>
      <ConnectionNotice controller={room.controller} />
      <div className={styles.chat}>
        <LiveChatHistory room={room} compact onNewestHeight={onNewestHeight} />
      </div>
      <div className={styles.composer} ref={room.anchors.mark('composer')}>
        <LiveChatComposer room={room} form="overlay" />
      </div>
    </div>
  );
}

/**
 * React sets this start value once. As it doesn't change between renders, a height written later
 * by `onNewestHeight` is kept.
 */
const noLine = { '--newest-line': '0px' } as CSSProperties;
