/*
 * Renders the bottom row of a conversation, where the user writes, records or gives. `Composer`
 * switches between the text field and the voice composer, with a hint above them until the contact
 * request is accepted and a preview of the message being answered. Text, reply, recorder and
 * outbox live in the `pane`; the components select what they need from it and call its methods,
 * and `onSent` tells the parent that an attempt is over.
 */
import ArrowUpward from '@mui/icons-material/ArrowUpwardRounded';
import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import Close from '@mui/icons-material/CloseRounded';
import InfoOutlined from '@mui/icons-material/InfoOutlineRounded';
import Mic from '@mui/icons-material/MicRounded';
import { type ClipboardEvent, type KeyboardEvent, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { maxChatMessageLength } from '../../../contract/text_lengths.ts';
import { prepareGiftPanel } from '../../gifts/choosing/gift_panel.tsx';
import { isImpatientTap } from '../../gifts/choosing/impatient_taps.ts';
import { localizedInteger } from '../../i18n/format.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { SvipEmojiPicker } from '../../svip/svip_emoji_picker.tsx';
import { IconButton } from '../../toolkit/button.tsx';
import { fitHeight } from '../../toolkit/field_height.ts';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { ChatConversation } from '../conversation_types.ts';
import { giveInChat } from '../gifts/chat_gift_picker.tsx';
import styles from './composer.module.css';
import { MessageQuote } from './message_quote.tsx';
import { VoiceComposer } from './voice_composer.tsx';
import type { WritingAndRecording } from './writing_and_recording.ts';

interface ComposerProps {
  pane: WritingAndRecording;
  conversation: ChatConversation;
  /**
   * Belongs to the parent. It is empty while the voice composer replaces the text field.
   */
  field: RefObject<HTMLTextAreaElement | null>;
  /** Called after every attempt to send, even a failed one. */
  onSent: () => void;
}

export function Composer({ pane, conversation, field, onSent }: ComposerProps) {
  // A finished recording still counts: as long as its `waveBytes` are there, the voice composer
  // stays.
  const isRecording = useSelect(pane.recorder, (recorder) => recorder.recording || recorder.waveBytes !== undefined);
  return (
    <div className={styles.composer}>
      {!conversation.isAccepted && <RequestHint conversation={conversation} />}
      <ReplyPreview pane={pane} />
      {isRecording ? (
        <VoiceComposer pane={pane} onSent={onSent} />
      ) : (
        <TextComposer pane={pane} conversation={conversation} field={field} onSent={onSent} />
      )}
    </div>
  );
}

/**
 * A declined request comes first, even if an introduction was sent. Rendered only while the
 * conversation isn't accepted.
 */
function RequestHint({ conversation }: { conversation: ChatConversation }) {
  const tr = useTr();
  return (
    <p className={styles.hint}>
      <InfoOutlined />
      {conversation.requestStatus === 'declined'
        ? tr('Solicitação recusada.')
        : conversation.requestMessageSent
          ? tr('Apresentação enviada. Aguarde a pessoa aceitar.')
          : tr('Envie uma apresentação para começar a conversa.')}
    </p>
  );
}

function ReplyPreview({ pane }: { pane: WritingAndRecording }) {
  const tr = useTr();
  const replyTo = useSelect(pane, (pane) => pane.replyTo);
  const isSending = useSelect(pane, ({ controller }) => controller.outbox.sending);
  if (!replyTo) return null;
  return (
    <div className={styles.reply}>
      <MessageQuote message={replyTo} />
      <IconButton
        aria-label={tr('Cancelar resposta')}
        title={tr('Cancelar resposta')}
        disabled={isSending}
        onClick={() => pane.cancelReply()}
      >
        <Close />
      </IconButton>
    </div>
  );
}

function TextComposer({ pane, conversation, field, onSent }: ComposerProps) {
  const tr = useTr();
  const { chat } = pane;
  const text = useSelect(pane, (pane) => pane.text);
  // Kept apart from `text`: this one enables sending and hides the busy state, while `text` fills
  // the field and helps to choose the button.
  const hasUnsent = useSelect(pane, (pane) => pane.unsentText.trim() !== '');
  const canAct = useSelect(pane, (pane) => pane.canAct);
  const isSending = useSelect(pane, ({ controller }) => controller.outbox.sending);
  const isOpening = useSelect(pane.recorder, (recorder) => recorder.busy);
  // Chooses between the send button and the microphone. An empty field in an accepted conversation
  // with voice messages enabled gives the microphone, and one typed letter brings the send button.
  // Before acceptance it is always the send button, because media can't be sent yet.
  const sendsText = useSelect(
    pane,
    ({ text, chat }) => text.trim() !== '' || !chat.settings.voiceMessages || !conversation.isAccepted,
  );
  // Without a dependency list this runs after every render and before painting, so the height also
  // follows text that changed without typing, such as an added emoji or a cleared field.
  useLayoutEffect(() => fitHeight(field.current!));
  // True while an input method is composing, when Enter confirms a candidate and must not send. A
  // ref is enough, since nothing rendered depends on it.
  const isComposing = useRef(false);
  const hint = conversation.isAccepted ? tr('Escreva uma mensagem') : tr('Sua apresentação');
  const send = () => {
    void pane.sendText().then(onSent);
    field.current?.focus();
  };
  // Appends at the end of the text, not at the caret. The browser applies `maxLength` only to the
  // user's own edits, so the limit is checked here, and an emoji that doesn't fit is dropped whole
  // rather than cut in two.
  const add = (emoji: string) => {
    const longer = pane.text + emoji;
    if (longer.length <= maxChatMessageLength) pane.write(longer);
  };
  /** Enter sends the message. On touch screens it starts a new line. */
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || isComposing.current || matchMedia('(pointer: coarse)').matches)
      return;
    // Comes before the check below, so that Enter adds no line even when nothing can be sent.
    // Shift and Enter have returned above and still start a new line.
    event.preventDefault();
    if (canAct && hasUnsent) send();
  };
  return (
    <div className={styles.row}>
      {conversation.isAccepted && <GiftButton pane={pane} onSent={onSent} />}
      <div className={styles.entry}>
        <textarea
          ref={field}
          className={styles.field}
          rows={1}
          maxLength={maxChatMessageLength}
          value={text}
          placeholder={hint}
          aria-label={hint}
          disabled={!canAct && text === ''}
          readOnly={!canAct}
          autoCapitalize="sentences"
          autoComplete="off"
          dir="auto"
          onChange={(event) => pane.write(event.target.value)}
          onPaste={handlePaste}
          onCompositionStart={() => {
            isComposing.current = true;
          }}
          onCompositionEnd={() => {
            isComposing.current = false;
          }}
          onKeyDown={onKeyDown}
        />
        {canAct && <SvipEmojiPicker api={chat.api} userId={chat.session.user?.id ?? ''} onSelected={add} />}
      </div>
      {sendsText ? (
        <IconButton
          className={styles.send}
          aria-label={tr('Enviar mensagem')}
          title={tr('Enviar mensagem')}
          busy={isSending && !hasUnsent}
          disabled={!canAct || !hasUnsent}
          // Keeps the focus in the field, so that a phone's keyboard stays open.
          onPointerDown={(event) => event.preventDefault()}
          // On phones, this button and the next one lie below the one that sends a gift.
          onClick={() => isImpatientTap() || send()}
        >
          <ArrowUpward />
        </IconButton>
      ) : (
        <IconButton
          // Not the element of the send button, so that a double tap on that doesn't start a recording.
          key="record"
          className={styles.send}
          aria-label={tr('Gravar mensagem de voz')}
          title={tr('Gravar mensagem de voz')}
          busy={isOpening}
          disabled={!canAct || isSending}
          onClick={() => isImpatientTap() || void pane.startRecording()}
        >
          <Mic />
        </IconButton>
      )}
    </div>
  );
}

/** `maxLength` cuts pasted text silently, so a snack bar says so. */
function handlePaste({ currentTarget: field, clipboardData }: ClipboardEvent<HTMLTextAreaElement>): void {
  // A text area counts a line break as one character. With Windows line breaks left in, a fitting
  // text could seem too long.
  const pasted = clipboardData.getData('text/plain').replaceAll('\r\n', '\n');
  // The paste replaces the selection, so selected characters don't count. If the limit were 100, a
  // field of 90 with 10 selected would keep 80: pasting 20 fits, and 21 shows the message.
  const kept = field.value.length - (field.selectionEnd - field.selectionStart);
  if (kept + pasted.length <= maxChatMessageLength) return;
  const limit = localizedInteger(String(maxChatMessageLength));
  showSnackBar(tr('Só cabem {0} caracteres em uma mensagem. O final do texto colado ficou de fora.', [limit]));
}

function GiftButton({ pane, onSent }: Pick<ComposerProps, 'pane' | 'onSent'>) {
  const tr = useTr();
  const navigator = useNavigator();
  const isOffered = useSelect(pane.chat, (chat) => chat.settings.gifts);
  // A gift can't be started while the outbox is still sending.
  const isReady = useSelect(pane, ({ canAct, controller }) => canAct && !controller.outbox.sending);
  useEffect(() => {
    if (isOffered) prepareGiftPanel();
  }, [isOffered]);
  if (!isOffered) return null;
  const give = async () => {
    // The reply is read from the pane at the moment of the tap. `onSent` runs only if `giveInChat`
    // reports success.
    if (await giveInChat(navigator, pane.controller, pane.replyTo?.id)) onSent();
  };
  return (
    <IconButton
      className={styles.gift}
      aria-label={tr('Enviar presente')}
      title={tr('Enviar presente')}
      disabled={!isReady}
      onClick={() => void give()}
    >
      <CardGiftcard />
    </IconButton>
  );
}
