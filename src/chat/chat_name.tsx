import { useChat } from '../scopes.tsx';
import { SvipName } from '../svip/svip_name.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import type { ChatPerson } from './conversation_types.ts';

interface ChatNameProps {
  person: ChatPerson;
  /** As a heading it takes the lines that it needs. */
  whole?: boolean;
  className?: string;
}

/** Somebody's name with what their membership gives it. The people of a demonstration are only examples. */
export function ChatName({ person: { id, displayName }, ...look }: ChatNameProps) {
  const chat = useChat();
  const isReadOnly = useSelect(chat, (chat) => chat.demoReadOnly);
  return <SvipName api={chat.api} userId={isReadOnly ? '' : id} name={displayName} {...look} />;
}
