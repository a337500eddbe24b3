import type { LiveChatComposerProps } from '../page/room_parts.ts';
import { OverlayComposer } from './overlay_composer.tsx';
import { SideComposer } from './side_composer.tsx';

/** The chat field of a live with what stands beside it. */
export function LiveChatComposer({ room, form }: LiveChatComposerProps) {
  return form === 'side' ? <SideComposer room={room} /> : <OverlayComposer room={room} />;
}
