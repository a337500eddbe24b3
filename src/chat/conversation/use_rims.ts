import type { CSSProperties } from 'react';
import { useSvipDecoration } from '../../svip/decoration.ts';
import { rimOf } from '../../svip/svip_surface.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { WritingAndRecording } from './writing_and_recording.ts';

/**
 * The coloured borders of SVIP members' bubbles. They are set once on the list instead of on every bubble. People in a
 * demo have none.
 */
export function useRims({ chat, controller }: WritingAndRecording) {
  const isReadOnly = useSelect(chat, (chat) => chat.demoReadOnly);
  const other = useSelect(controller, ({ conversation }) => conversation?.user.id ?? '');
  const own = chat.session.user?.id ?? '';
  const ownRim = rimOf(useSvipDecoration(chat.api, isReadOnly ? '' : own), 'privateBubble');
  const otherRim = rimOf(useSvipDecoration(chat.api, isReadOnly ? '' : other), 'privateBubble');
  return {
    'data-own-rim': ownRim && true,
    'data-other-rim': otherRim && true,
    style: { '--own-rim': ownRim, '--other-rim': otherRim } as CSSProperties,
  };
}
