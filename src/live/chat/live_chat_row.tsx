import { memo, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { jsonText } from '../../data/json.ts';
import { GiftIcon } from '../../gifts/gift_icon.tsx';
import { LiveGift } from '../../gifts/live_gift.ts';
import { useTr } from '../../i18n/locale.ts';
import { LiveAvatar } from '../../people/live_avatar.tsx';
import type { LiveMessage } from '../../people/live_message.ts';
import type { LivePerson } from '../../people/live_person.ts';
import { hasOwnBubble, OwnChatBubble } from '../../svip/chat_bubble.tsx';
import { type SvipDecoration, useSvipDecoration } from '../../svip/decoration.ts';
import { SvipChatText } from '../../svip/svip_chat_text.tsx';
import { MemberName } from '../../svip/svip_name.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { LiveLikeSystemMessage } from '../likes/supreme/host_message.ts';
import { LiveLikeHostNotice } from '../likes/supreme/host_notice.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import { leaveToArrows } from './arrow_keys.ts';
import styles from './live_chat_row.module.css';

interface LiveChatRowProps {
  page: RoomPage;
  message: LiveMessage;
  compact: boolean;
}

/** One line of the chat. Lines never change, so `memo` renders each row once. */
export const LiveChatRow = memo(function LiveChatRow({ page, message, compact }: LiveChatRowProps) {
  return (
    <li className={compact ? styles.overPicture : styles.inPanel} data-type={message.type}>
      {message instanceof LiveLikeSystemMessage ? (
        <LiveLikeHostNotice message={message} compact={compact} />
      ) : (
        <SaidLine page={page} message={message} compact={compact} />
      )}
    </li>
  );
});

function SaidLine({ page, message, compact }: LiveChatRowProps) {
  useTr();
  const { controller, actions } = page;
  const { user } = message;
  const box = useRef<HTMLDivElement>(null);
  const decoration = useSvipDecoration(controller.api, user.id, box);
  // Runs after every render, because a new decoration has new buttons.
  useLayoutEffect(() => leaveToArrows(box.current));
  const isOwnBubble = message.type === 'chat' && hasOwnBubble(decoration);
  return (
    <div ref={box} className={isOwnBubble ? styles.ownBubble : styles.line}>
      {isOwnBubble ? (
        <BubbleLine page={page} message={message} compact={compact} decoration={decoration} />
      ) : (
        <>
          <Speaker page={page} person={user} size={28} animate />
          <Said onPress={() => actions.openSafety({ message })}>
            {message.isGift && compact ? (
              <GivenGift page={page} message={message} decoration={decoration} />
            ) : (
              <SvipChatText
                decoration={decoration}
                name={user.name}
                text={message.displayText}
                nameClass={styles.name}
              />
            )}
          </Said>
        </>
      )}
    </div>
  );
}

function Speaker({
  page,
  person,
  size,
  animate,
}: {
  page: RoomPage;
  person: LivePerson;
  size: number;
  animate?: boolean;
}) {
  const { openProfile } = page.actions;
  return (
    <LiveAvatar
      api={page.controller.api}
      person={person}
      size={size}
      animate={animate}
      onPress={() => openProfile(person.id, person)}
    />
  );
}

/** A line in its author's chat bubble. The bubble is animated only while the author is in the room. */
function BubbleLine({ page, message, compact, decoration }: LiveChatRowProps & { decoration: SvipDecoration }) {
  const { user } = message;
  const { openSafety } = page.actions;
  const hasStayed = useHasStayed();
  const animate = useSelect(page.controller, ({ chat }) => chat.canAnimate(message)) && hasStayed;
  return (
    <OwnChatBubble
      decoration={decoration}
      name={user.name}
      text={message.displayText}
      avatar={<Speaker page={page} person={user} size={compact ? 30 : 48} animate={animate} />}
      compact={compact}
      animate={animate}
      hasArt={hasStayed}
      onPress={() => openSafety({ message })}
    />
  );
}

const longEnough = 700;

/** True after a short time. In a busy chat most lines are gone before that, so their bubbles aren't animated. */
function useHasStayed(): boolean {
  const [hasStayed, setHasStayed] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setHasStayed(true), longEnough);
    return () => clearTimeout(timer);
  }, []);
  return hasStayed;
}

/** The text of a line. Pressing it opens the sheet for reports and moderation. */
function Said({ onPress, children }: { onPress: () => void; children: ReactNode }) {
  return (
    <button type="button" className={styles.text} onClick={onPress}>
      {children}
    </button>
  );
}

function GivenGift({ page, message, decoration }: Omit<LiveChatRowProps, 'compact'> & { decoration: SvipDecoration }) {
  const tr = useTr();
  const gift = new LiveGift(message.gift);
  const quantity = jsonText(message.gift.quantity) ?? '1';
  const { name } = message.user;
  return (
    <span className={styles.gift} role="img" aria-label={tr('{0} enviou {1} × {2}', [name, gift.name, quantity])}>
      <MemberName decoration={decoration} name={name} className={styles.name} />
      <GiftIcon gift={gift} api={page.controller.api} size={22} />
      <b>× {quantity}</b>
    </span>
  );
}
