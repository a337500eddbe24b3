import { FestivalSheet } from '../../gifts/festivals/festival_sheet.tsx';
import type { GiftFestivalController } from '../../gifts/festivals/gift_festival_controller.ts';
import type { OrvikUser } from '../../people/orvik_user.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';

/** Opens a festival in a sheet over the live, with a button that leads to the gifts. */
export async function openFestival(
  page: RoomPage,
  festivals: GiftFestivalController,
  id: string,
  user: OrvikUser,
): Promise<void> {
  const { controller, actions } = page;
  const { openGifts, openRecharge } = actions;
  const recharge = async () => {
    const count = () => void festivals.load();
    await openRecharge?.({ onCredited: count });
    count();
  };
  // A host can only send gifts to a partner in a duo.
  const canGive = !controller.isHosting || controller.features.battles.inDuo;
  await page.openSheet(
    (route) => (
      <FestivalSheet
        festivals={festivals}
        id={id}
        api={controller.api}
        user={user}
        onTakePart={{
          gifts: canGive ? () => lead(route, openGifts) : undefined,
          recharge: openRecharge ? () => lead(route, () => void recharge()) : undefined,
        }}
        onClose={() => route.close()}
      />
    ),
    { compact: true, pictureFirst: true },
  );
  // Claimed rewards may have changed the balance.
  if (controller.isOpen) void controller.sync.refresh();
}

function lead(festival: StackRoute, open: () => void): void {
  festival.close();
  open();
}
