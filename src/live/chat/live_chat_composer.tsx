import { MutedNotice } from '../safety/muted_notice.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import { PhoneComposer } from './phone_composer.tsx';
import { WideComposer } from './wide_composer.tsx';

interface LiveChatComposerProps {
  page: RoomPage;
  /**
   * 'phone': over the picture, with buttons for gifts, sharing and more. 'wide': in the panel of the wide layout.
   * 'duo': below the two pictures, with a button for gifts.
   */
  form: 'phone' | 'wide' | 'duo';
  /** Set when there is little space above the field. */
  tight?: boolean;
  /** Leaves out the "more" button, because the page has another one. */
  withoutMore?: boolean;
}

/** The chat field of a live and the buttons beside it. */
export function LiveChatComposer({ page, form, tight, withoutMore }: LiveChatComposerProps) {
  return (
    <>
      <MutedNotice controller={page.controller} />
      {form === 'phone' ? (
        <PhoneComposer page={page} withoutMore={withoutMore} />
      ) : (
        <WideComposer page={page} overPicture={form === 'duo'} tight={tight} />
      )}
    </>
  );
}
