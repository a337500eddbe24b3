import type { RoomPage } from '../page/room_page_types.ts';
import { MutedNotice } from '../safety/muted_notice.tsx';
import { PhoneComposer } from './phone_composer.tsx';
import { WideComposer } from './wide_composer.tsx';

interface LiveChatComposerProps {
  room: RoomPage;
  /**
   * 'phone' over the picture, with the tiles for gifts, sharing and more; 'wide' in the panel of the wide layout; 'duo'
   * below two pictures, with the gifts.
   */
  form: 'phone' | 'wide' | 'duo';
  /** There is little room above it. */
  tight?: boolean;
  /** Something else leads to the panel with more. */
  withoutMore?: boolean;
}

/** The chat field of a live with what stands beside it. */
export function LiveChatComposer({ room, form, tight, withoutMore }: LiveChatComposerProps) {
  return (
    <>
      <MutedNotice controller={room.controller} />
      {form === 'phone' ? (
        <PhoneComposer room={room} withoutMore={withoutMore} />
      ) : (
        <WideComposer room={room} overPicture={form === 'duo'} tight={tight} />
      )}
    </>
  );
}
