import { FullscreenGift } from '../../../gifts/playing/gift_overlay.tsx';
import { GiftsAndArrivals } from '../stage/gifts_and_arrivals.tsx';
import { StageLikes } from '../stage/stage_likes.tsx';
import { PhoneControls } from './phone_controls.tsx';
import styles from './phone_layout.module.css';
import type { LayoutParts, Surroundings } from './stage_frame.tsx';

/** The picture fills the page, and the controls lie over it. */
export function phoneLayout({ page, awaitsPicture, gifts }: LayoutParts): Surroundings {
  return {
    form: 'phone',
    // Below the controls, so that the chat stays usable.
    onStage: gifts && <FullscreenGift show={gifts} />,
    over: (
      <>
        <PhoneControls page={page} awaitsPicture={awaitsPicture} />
        {/* Above the dark shades of the controls. */}
        <GiftsAndArrivals page={page} awaitsPicture={awaitsPicture} gifts={gifts} className={styles.shows} />
        {!awaitsPicture && <StageLikes page={page} />}
      </>
    ),
  };
}
