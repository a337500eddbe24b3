import { type JsonMap, jsonMap } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';
import { levelArt } from '../../profile/card_in_lives/card_colors_and_art.ts';
import { LiveProfileCardController } from '../../profile/card_in_lives/live_profile_card_controller.ts';
import { SvipProfileCard } from '../../profile/card_in_lives/svip_profile_card.tsx';
import { prepareCountryNames } from '../../profile/country_names.ts';
import { showProfileCardEditor } from '../../profile/editing/open_editors.tsx';
import { useSession } from '../../scopes.tsx';
import { SessionOnly } from '../../session/session_only.tsx';
import { type StackRoute, useNavigator } from '../../toolkit/navigator.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';

/** At this width, the card is less than 560 pixels wide. */
const narrowCard = matchMedia('(width < 616px)');

interface TappedPerson {
  liveId: string;
  userId: string;
  /** The response of the back-end about this person. */
  response: JsonMap;
  /** False once the user has left the live or opened something else. */
  isStillHere: () => boolean;
}

/**
 * Shows the card of a member. After it is closed, runs the action that was chosen there. Resolves with false if the
 * person has no card.
 */
export async function showPersonCard(page: RoomPage, tapped: TappedPerson): Promise<boolean> {
  const { liveId, userId, response, isStillHere } = tapped;
  const { controller } = page;
  const { api } = controller;
  const isSameSession = api.watchSession();
  const isActive = () => controller.isRunning && isSameSession();
  const card = new LiveProfileCardController({ api, liveId, targetId: userId, isActive }, response);
  if (!card.eligible) return false;
  // These load while the card is being drawn.
  void card.loadGifts();
  void prepareCountryNames();
  new Image().src = levelArt(card.data.level, narrowCard.matches);
  const person = new LivePerson(jsonMap(response.user));
  const goOn = await page.openDialog<() => void>(
    (route) => <PersonCard page={page} route={route} card={card} person={person} />,
    { bare: true },
  );
  card.dispose();
  // The card may have changed whether the user follows the host, which the live's own button shows too.
  if (userId === controller.room?.host.id) void controller.social.refresh({ force: true });
  if (isStillHere()) goOn?.();
  return true;
}

interface PersonCardProps {
  page: RoomPage;
  route: StackRoute;
  card: LiveProfileCardController;
  person: LivePerson;
}

/** Each action closes the card first. */
function PersonCard({ page, route, card, person }: PersonCardProps) {
  const navigator = useNavigator();
  const session = useSession();
  const { openSafety } = page.actions;
  const moderates = page.controller.chat.canModerate && card.targetId !== page.controller.userId;
  const goTo = (address: string) => route.close(() => page.openPage(address));
  return (
    <SessionOnly>
      <SvipProfileCard
        controller={card}
        onOpenConversation={(id) => goTo(`/conversa/${encodeURIComponent(id)}`)}
        onOpenProfile={() => goTo(`/pessoa/${encodeURIComponent(card.targetId)}`)}
        onEditCard={() => route.close(() => void showProfileCardEditor(navigator, session))}
        onModerate={moderates ? () => route.close(() => openSafety({ person })) : undefined}
      />
    </SessionOnly>
  );
}
