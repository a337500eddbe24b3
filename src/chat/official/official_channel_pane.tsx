import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import Lock from '@mui/icons-material/LockOutlineRounded';
import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { useEffect, useRef, useState } from 'react';
import { readDate } from '../../data/instant.ts';
import { type JsonMap, jsonText } from '../../data/json.ts';
import { dayAndTime } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { useChat } from '../../scopes.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useOnScreen, usePolling } from '../../toolkit/on_screen.ts';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { OfficialAvatar } from './official_avatar.tsx';
import { OfficialChannel } from './official_channel.ts';
import styles from './official_channel_pane.module.css';
import { VerifiedName } from './official_channel_tile.tsx';

interface OfficialChannelPaneProps {
  /** Set a `key` too: a pane can't change its channel. */
  channel: JsonMap;
  /** Shows a back button, for a pane that fills the page. */
  onBack?: () => void;
}

/** The messages of an official channel. Users can't reply. */
export function OfficialChannelPane({ channel: given, onBack }: OfficialChannelPaneProps) {
  const tr = useTr();
  const chat = useChat();
  const onScreen = useOnScreen();
  const isOnScreen = useRef(onScreen);
  isOnScreen.current = onScreen;
  const id = jsonText(given.id) ?? '';
  const [messages] = useState(() => new OfficialChannel(chat, id, () => isOnScreen.current));
  const channel = useSelect(chat, ({ channels }) => channels.find((one) => jsonText(one.id) === id)) ?? given;
  const isLoading = useSelect(messages, (messages) => messages.loading);
  const error = useSelect(messages, (messages) => messages.error);
  const isCurrent = useSelect(chat, () => messages.isCurrent);
  useEffect(() => () => messages.dispose(), [messages]);
  usePolling(() => messages.refresh(), 15_000);

  if (!isCurrent) return <p className={styles.over}>{tr('Entre novamente para abrir este canal.')}</p>;
  return (
    <section className={styles.pane} aria-label={jsonText(channel.name)}>
      <header className={styles.header}>
        {onBack && (
          <IconButton aria-label={tr('Voltar')} title={tr('Voltar')} onClick={onBack}>
            <ArrowBack />
          </IconButton>
        )}
        <OfficialAvatar channel={channel} />
        <span className={styles.names}>
          <VerifiedName channel={channel} />
          <span className={styles.kind}>{tr('Canal oficial')}</span>
        </span>
        <IconButton
          aria-label={tr('Atualizar canal')}
          title={tr('Atualizar canal')}
          disabled={isLoading}
          onClick={() => void messages.load()}
        >
          <Refresh />
        </IconButton>
      </header>
      <div className={styles.progress}>{isLoading && <LineProgress aria-label={tr('Carregando')} />}</div>
      {error !== undefined && (
        <p className={styles.error} role="status">
          <Retranslated text={error} />
        </p>
      )}
      <Messages channel={messages} />
      <footer className={styles.footer}>
        <Lock />
        {tr('Este canal não recebe respostas.')}
      </footer>
    </section>
  );
}

function Messages({ channel }: { channel: OfficialChannel }) {
  const tr = useTr();
  const messages = useSelect(channel, (channel) => channel.messages);
  const hasOlder = useSelect(channel, (channel) => channel.hasOlder);
  const isLoading = useSelect(channel, (channel) => channel.loading);
  if (messages.length === 0) {
    return <p className={styles.empty}>{!isLoading && tr('Os avisos deste canal aparecerão aqui.')}</p>;
  }
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: focusable, so that the arrow keys scroll it
    <div className={styles.scroller} tabIndex={0}>
      <div className={styles.messages} role="log">
        {hasOlder && (
          <Button className={styles.older} disabled={isLoading} onClick={() => void channel.load({ older: true })}>
            {tr('Carregar anteriores')}
          </Button>
        )}
        {messages.map((message) => (
          <MessageCard key={jsonText(message.id)} message={message} />
        ))}
      </div>
    </div>
  );
}

function MessageCard({ message }: { message: JsonMap }) {
  const tr = useTr();
  const navigator = useNavigator();
  const { ticketId } = message;
  return (
    <article className={styles.card}>
      <h3 className={styles.title} dir="auto">
        {jsonText(message.title)}
      </h3>
      <p className={styles.body}>
        <bdi>{jsonText(message.body)}</bdi>
      </p>
      {(message.expiresAt ?? null) !== null && (
        <p className={styles.detail}>
          {message.expired === true ? tr('Código expirado') : tr('Código de uso único · válido por 5 minutos')}
        </p>
      )}
      {typeof ticketId === 'string' && (
        <Button
          size="small"
          startIcon={<OpenInNew />}
          onClick={() => void navigator.open(`/suporte/${encodeURIComponent(ticketId)}`)}
        >
          {tr('Abrir chamado|existing')}
        </Button>
      )}
      <p className={styles.detail}>{dayAndTime(readDate(message.createdAt))}</p>
    </article>
  );
}
