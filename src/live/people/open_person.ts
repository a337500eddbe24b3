import type { LivePerson } from '../../people/live_person.ts';
import type { RoomPage } from '../shared/room_page_types.ts';

const loadCard = () => import('./person_card.tsx');

/** Preloads the code of the card while the browser is idle, because people are tapped often. */
export function preparePersonCard(): void {
  requestIdleCallback(() => void loadCard().catch(() => {}));
}

/**
 * Returns a function that opens the card of a tapped person, one at a time. If the user leaves the live or opens
 * something else before the response, it is ignored.
 */
export function personOpener(page: RoomPage): (userId: string, person?: LivePerson) => Promise<void> {
  const { controller } = page;
  let opening = false;
  return async (userId, person) => {
    const liveId = controller.room?.id;
    if (opening || userId === '' || liveId === undefined || !controller.isOpen) return;
    const isStillHere = page.watchPlace();
    opening = true;
    try {
      const coming = Promise.all([
        controller.api.request(
          'GET',
          `/lives/${encodeURIComponent(liveId)}/users/${encodeURIComponent(userId)}/profile-card`,
        ),
        loadCard(),
      ]);
      void page.showWait(coming);
      const [response, { showPersonCard }] = await coming;
      if (isStillHere() && !(await showPersonCard(page, { liveId, userId, response, isStillHere }))) {
        showWithoutCard(page, userId, person);
      }
    } catch (error) {
      if (isStillHere()) page.notice(error);
    }
    opening = false;
  };
}

function showWithoutCard(page: RoomPage, userId: string, person: LivePerson | undefined): void {
  const { controller, actions } = page;
  const moderates = controller.chat.canModerate && userId !== controller.userId;
  if (person && moderates) actions.openSafety({ person });
  else page.openPage(`/pessoa/${encodeURIComponent(userId)}`);
}
