/*
 * Shows one conversation, from loading to the open message list with its composer. The outer
 * component creates the `WritingAndRecording` object that everything below shares, and ties its
 * reading, recording and disposal to the life of the page. It checks first whether chat is enabled
 * and then whether the conversation has loaded, and mounts the open view only when both hold. In
 * that view, sending and retrying both end by scrolling the list to its newest message, and a
 * reply started in the list moves the focus to the composer's field.
 */
import Block from '@mui/icons-material/BlockRounded';
import CloudOff from '@mui/icons-material/CloudOffRounded';
import { useCallback, useEffect, useRef, useState } from 'react';
import { GiftStage } from '../../gifts/playing/gift_overlay.tsx';
import { useGiftShow } from '../../gifts/playing/use_gift_show.ts';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { useCalls, useChat, useDrafts } from '../../scopes.tsx';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { useKeepMounted, useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { useOnScreen } from '../../toolkit/on_screen.ts';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { ChatEmpty, ChatRefreshFailed, ChatUnavailable } from '../chat_empty.tsx';
import { confirmChatBlock } from '../confirm_chat_block.tsx';
import type { ChatConversation, ChatMessage } from '../conversation_types.ts';
import { Composer } from './composer.tsx';
import { BackButton, ConversationHeader } from './conversation_header.tsx';
import styles from './conversation_pane.module.css';
import { MessageList, type MessageListHandle } from './message_list.tsx';
import { RequestActions } from './request_actions.tsx';
import { WritingAndRecording } from './writing_and_recording.ts';

interface ChatConversationPaneProps {
  /** Set a `key` too: a pane can't change its conversation. */
  conversationId: string;
  /** Shows a back button, for a pane that fills the page. */
  standalone: boolean;
}

export function ChatConversationPane({ conversationId, standalone }: ChatConversationPaneProps) {
  const tr = useTr();
  const chat = useChat();
  const calls = useCalls();
  const drafts = useDrafts();
  // The initializer runs on the first render only, so a later change of `conversationId` would be
  // ignored. That is why callers must set a `key`.
  const [pane] = useState(() => new WritingAndRecording(chat, calls, drafts, conversationId));
  const { controller } = pane;
  const isEnabled = useSelect(chat, (chat) => chat.settings.enabled);
  // Settings can't be judged until chat has loaded or failed. With `loaded` false and no error
  // this is true, which keeps the "unavailable" view below from showing while the answer is still
  // on its way.
  const isWaiting = useSelect(chat, (chat) => !chat.loaded && chat.error === undefined);
  // An error counts here only if chat has never loaded. Once `loaded` is true, a failed refresh
  // doesn't replace the conversation.
  const refusal = useSelect(chat, (chat) => (chat.loaded ? undefined : chat.error));
  const conversation = useSelect(controller, (controller) => controller.conversation);
  const isLoading = useSelect(controller, (controller) => controller.loading);
  const error = useSelect(controller, (controller) => controller.error);
  const onScreen = useOnScreen();
  const { isCovered } = useRoute();
  // All hooks stand above the early returns, since React needs the same hooks in the same order on
  // every render.
  useKeepMounted(useSelect(pane, (pane) => pane.isOccupied));
  // The inner arrow is the effect's cleanup: `dispose()` runs when the pane unmounts, not when it
  // mounts.
  useEffect(() => () => pane.dispose(), [pane]);
  useEffect(() => pane.setRead(onScreen), [pane, onScreen]);
  useEffect(() => {
    // Ends a recording once another route covers this one, as its controls are then out of reach.
    if (isCovered) void pane.finishRecording();
  }, [pane, isCovered]);

  // The early returns below don't render `ConversationHeader`, so they need their own way back.
  // When not standalone this is `false`, which React renders as nothing.
  const back = standalone && (
    <div className={styles.bar}>
      <BackButton />
    </div>
  );
  if (!isEnabled && !isWaiting) {
    return (
      <section className={styles.pane}>
        {back}
        {refusal === undefined ? (
          <ChatUnavailable onRetry={() => void chat.refresh()} />
        ) : (
          <ChatRefreshFailed message={refusal} onRetry={() => void chat.refresh()} />
        )}
      </section>
    );
  }
  // Reached while chat is enabled or still waiting. `!isEnabled` therefore means waiting here, and
  // shows the spinner even if the controller itself isn't loading.
  if (!conversation) {
    return (
      <section className={styles.pane} aria-busy={isLoading}>
        {back}
        {isLoading || !isEnabled ? (
          <LoadingSpinner />
        ) : (
          <ChatEmpty
            icon={CloudOff}
            title={tr('Conversa indisponível')}
            message={error ?? tr('Tente novamente em instantes.')}
            action={
              <Button variant="contained" onClick={() => void controller.refresh()}>
                {tr('Tentar novamente')}
              </Button>
            }
          />
        )}
      </section>
    );
  }
  // With a conversation at hand, an error becomes a notice above the messages instead of replacing
  // them.
  return <OpenConversation pane={pane} conversation={conversation} standalone={standalone} error={error} />;
}

interface OpenConversationProps {
  pane: WritingAndRecording;
  conversation: ChatConversation;
  standalone: boolean;
  error: string | undefined;
}

function OpenConversation({ pane, conversation, standalone, error }: OpenConversationProps) {
  // Called in this component, not in its parent, so that it applies only while the messages and
  // `OutboxErrors` are rendered. The outbox asks `isShownOnPage` before it reports a failure in a
  // snack bar.
  useShownOnPage(pane.controller);
  const list = useRef<MessageListHandle>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  // A stable function, so that the memoized bubbles don't render again.
  const reply = useRef((message: ChatMessage) => {
    // The field is missing while `Bottom` shows something other than the composer, hence the
    // optional call.
    if (pane.beginReply(message)) field.current?.focus();
  }).current;
  // Waits for the next frame, so that a message just added can be rendered before the list
  // scrolls. After a retry this runs whether or not the message got through.
  const showNewest = () => requestAnimationFrame(() => list.current?.showNewest());
  const gifts = useGiftShow(
    useCallback(
      () => ({
        api: pane.chat.api,
        queue: pane.controller.giftPlayback,
        source: pane,
        // Passed as functions, so that each call reads the pane's current value. The callback is
        // memoized on `pane`, and plain values would stay as they were when it ran.
        showsGifts: () => pane.showsGifts,
        hearsGifts: () => pane.hearsGifts,
      }),
      [pane],
    ),
  );
  return (
    <section className={styles.pane} aria-label={conversation.user.displayName}>
      <ConversationHeader pane={pane} conversation={conversation} standalone={standalone} />
      {error !== undefined && (
        <div className={styles.notice}>
          <InfoNotice text={error} error />
        </div>
      )}
      <div className={styles.messages}>
        <MessageList ref={list} pane={pane} onReply={reply} />
        {gifts && <GiftStage show={gifts} />}
      </div>
      <OutboxErrors pane={pane} onRetried={showNewest} />
      <Bottom pane={pane} conversation={conversation} field={field} onSent={showNewest} />
    </section>
  );
}

/** Progress of a retry, and errors of sending, playing and recording. */
function OutboxErrors({ pane, onRetried }: { pane: WritingAndRecording; onRetried: () => void }) {
  const tr = useTr();
  const sendError = useSelect(pane, ({ controller }) => controller.outbox.sendError);
  // `pending` is already set during a first attempt, but `sendError` is cleared then, so no resend
  // button appears. A final refusal clears `pending` and leaves the text without a button; a lost
  // response leaves both, and the button shows.
  const isUnconfirmed = useSelect(pane, ({ controller }) => controller.outbox.pending !== undefined);
  const { isTop } = useRoute();
  // The send button shows the progress of first attempts, and the gift sheet that of gifts while it is open.
  const isOnItsWay = useSelect(pane, ({ controller: { outbox } }) => {
    // A first attempt at a text gives false, because `isRetry` is false and the type isn't a gift.
    // The same text sent through `retry()` gives true. A first attempt at a gift gives true only
    // while this route is on top.
    const { sending, isRetry, pending } = outbox;
    return sending && pending !== undefined && (isRetry || (isTop && pending.type === 'gift'));
  });
  // Playback and recorder are observed directly, apart from the outbox, so their errors can show
  // next to a send error.
  const playError = useSelect(pane.playback, (playback) => playback.error);
  const recordError = useSelect(pane.recorder, (recorder) => recorder.error);
  return (
    <div role="status">
      {isOnItsWay && (
        <p className={styles.sending}>
          <Spinner size={16} />
          {tr('Enviando…')}
        </p>
      )}
      {sendError !== undefined && (
        <p className={styles.trouble}>
          <Retranslated text={sendError} />
          {isUnconfirmed && (
            <Button size="small" onClick={() => void pane.controller.outbox.retry().then(onRetried)}>
              {tr('Reenviar')}
            </Button>
          )}
        </p>
      )}
      {playError !== undefined && (
        <p className={styles.trouble}>
          <Retranslated text={playError} />
        </p>
      )}
      {recordError !== undefined && (
        <p className={styles.trouble}>
          <Retranslated text={recordError} />
        </p>
      )}
    </div>
  );
}

type BottomProps = Parameters<typeof Composer>[0];

function Bottom({ pane, conversation, field, onSent }: BottomProps) {
  const tr = useTr();
  const isReadOnly = useSelect(pane.chat, (chat) => chat.demoReadOnly);
  if (isReadOnly) {
    return (
      <div className={styles.notice}>
        <InfoNotice text={tr('Conversas de exemplo. Entre com sua própria conta para trocar mensagens de texto.')} />
      </div>
    );
  }
  // A block is checked before acceptance, so an accepted conversation that gets blocked loses its
  // composer.
  if (conversation.interactionBlocked) return <Blocked pane={pane} conversation={conversation} />;
  // Only an incoming request that isn't accepted yet falls through to `RequestActions`. With both
  // `isAccepted` and `requestIncoming` false, the composer is still shown.
  if (conversation.isAccepted || !conversation.requestIncoming) {
    return <Composer pane={pane} conversation={conversation} field={field} onSent={onSent} />;
  }
  return <RequestActions pane={pane} conversation={conversation} />;
}

function Blocked({ pane, conversation }: Pick<BottomProps, 'pane' | 'conversation'>) {
  const tr = useTr();
  const navigator = useNavigator();
  const { blockedByMe, user } = conversation;
  // `unblock` can be fixed to true, because the button that calls this is rendered only when
  // `blockedByMe` is set. A block from elsewhere shows the text alone.
  const unblock = () => confirmChatBlock({ chat: pane.chat, navigator, person: user, unblock: true });
  return (
    <div className={styles.blocked}>
      <Block />
      <span>{blockedByMe ? tr('Você bloqueou esta pessoa.') : tr('Interações indisponíveis nesta conversa.')}</span>
      {blockedByMe && <Button onClick={() => void unblock()}>{tr('Desbloquear')}</Button>}
    </div>
  );
}
