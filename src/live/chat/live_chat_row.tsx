import { memo, type ReactNode, useRef } from 'react';
import { jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { hasOwnBubble, OwnChatBubble } from '../../svip/chat_bubble.tsx';
import { useSvipDecoration } from '../../svip/decoration.ts';
import { SvipChatText } from '../../svip/svip_chat_text.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { GiftPicture } from '../gifts/gift_picture.tsx';
import { LiveGift } from '../gifts/live_gift.ts';
import { LiveLikeHostNotice } from '../likes/like_host_notice.tsx';
import { LiveLikeSystemMessage } from '../likes/like_system_message.ts';
import type { RoomPage } from '../page/room_page.ts';
import type { LiveMessage } from '../room/live_models.ts';
import { LiveAvatar } from './live_avatar.tsx';
import styles from './live_chat_row.module.css';
import { liveChatTextSpan } from './live_chat_text.tsx';

interface LiveChatRowProps {
  room: RoomPage;
  message: LiveMessage;
  compact: boolean;
}

/** One line of the chat. Lines never change, so that a row is drawn once. */
export const LiveChatRow = memo(function LiveChatRow({ room, message, compact }: LiveChatRowProps) {
  return (
    <li className={compact ? styles.overPicture : styles.inPanel} data-type={message.type}>
      {message instanceof LiveLikeSystemMessage ? (
        <LiveLikeHostNotice message={message} compact={compact} />
      ) : (
        <SaidLine room={room} message={message} compact={compact} />
      )}
    </li>
  );
});

function SaidLine({ room, message, compact }: LiveChatRowProps) {
  useTr();
  const { controller, actions } = room;
  const { user } = message;
  const { openProfile, openSafety } = actions;
  const box = useRef<HTMLDivElement>(null);
  const decoration = useSvipDecoration(controller.api, user.id, box);
  const animate = useSelect(controller, ({ chat }) => chat.canAnimate(message));
  const onPress = openSafety && (() => openSafety({ message }));
  const avatar = (size: number) => (
    <LiveAvatar
      api={controller.api}
      person={user}
      size={size}
      animate={animate}
      onPress={openProfile && (() => openProfile(user.id, user))}
    />
  );
  if (message.type === 'chat' && hasOwnBubble(decoration)) {
    const { name } = user;
    return (
      <div ref={box} className={styles.ownBubble}>
        <OwnChatBubble
          {...{ decoration, name, compact, animate, onPress }}
          text={message.displayText}
          avatar={avatar(compact ? 30 : 48)}
        />
      </div>
    );
  }
  return (
    <div ref={box} className={styles.line}>
      {avatar(compact ? 32 : 36)}
      <Said onPress={onPress}>
        {message.isGift && compact ? (
          <GivenGift room={room} message={message} />
        ) : (
          <SvipChatText decoration={decoration} name={user.name} text={message.displayText} nameClass={styles.name} />
        )}
      </Said>
    </div>
  );
}

/** A name in another direction turns neither the line nor the gap after it around. */
function Name({ text }: { text: string }) {
  return (
    <span className={styles.name}>
      <bdi>{liveChatTextSpan(text)}</bdi>
    </span>
  );
}

/** What was said leads to reporting it, once there is a way. */
function Said({ onPress, children }: { onPress?: () => void; children: ReactNode }) {
  if (!onPress) return <p className={styles.text}>{children}</p>;
  return (
    <button type="button" className={styles.text} onClick={onPress}>
      {children}
    </button>
  );
}

function GivenGift({ room, message }: { room: RoomPage; message: LiveMessage }) {
  const tr = useTr();
  const gift = new LiveGift(message.gift);
  const quantity = jsonText(message.gift.quantity) ?? '1';
  const { name } = message.user;
  return (
    <span className={styles.gift} role="img" aria-label={tr('{0} enviou {1} × {2}', [name, gift.name, quantity])}>
      <Name text={name} />
      <GiftPicture gift={gift} api={room.controller.api} size={22} />
      <b>× {quantity}</b>
    </span>
  );
}
