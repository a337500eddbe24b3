import { useChat } from '../scopes.tsx';
import { SvipName } from '../svip/svip_name.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import type { ChatPerson } from './conversation_types.ts';

interface ChatNameProps {
  person: ChatPerson;
  /** Wraps a long name instead of cutting it, for headings. */
  whole?: boolean;
  className?: string;
}

/** A user's name with their SVIP decoration. People in a demo have none. */
export function ChatName({ person: { id, displayName }, ...look }: ChatNameProps) {
  const chat = useChat();
  const isReadOnly = useSelect(chat, (chat) => chat.demoReadOnly);
  return <SvipName api={chat.api} userId={isReadOnly ? '' : id} name={displayName} {...look} />;
}
