import { type JsonMap, jsonMap } from '../../data/json.ts';
import { LiveProfileCardController } from '../../profile/card/live_profile_card_controller.ts';
import { SvipProfileCard } from '../../profile/card/svip_profile_card.tsx';
import type { RoomPage } from '../page/room_page.ts';
import { LivePerson } from '../room/live_models.ts';

interface TappedPerson {
  liveId: string;
  userId: string;
  /** What the back-end has told of them. */
  answer: JsonMap;
  /** Whether the person who tapped has gone on meanwhile. */
  isStillHere: () => boolean;
}

/** Shows the card of a member and, once it is closed, what was chosen there. Tells whether there is a card. */
export async function showPersonCard(room: RoomPage, tapped: TappedPerson): Promise<boolean> {
  const { liveId, userId, answer, isStillHere } = tapped;
  const { controller, actions } = room;
  const { api } = controller;
  const session = api.sessionGeneration;
  const isActive = () => controller.isOpen && controller.phase !== 'ended' && api.sessionGeneration === session;
  const card = new LiveProfileCardController({ api, liveId, targetId: userId, isActive }, answer);
  if (!card.eligible) return false;

  const { openSafety } = actions;
  const moderates = controller.chat.canModerate && userId !== controller.userId;
  const moderate = () => openSafety?.({ person: new LivePerson(jsonMap(answer.user)) });
  const open = (address: string) => () => room.openPage(address);
  const goOn = await room.openDialog<() => void>(
    (route) => (
      <SvipProfileCard
        controller={card}
        onOpenConversation={(id) => route.close(open(`/conversa/${encodeURIComponent(id)}`))}
        onOpenProfile={() => route.close(open(`/pessoa/${encodeURIComponent(userId)}`))}
        onModerate={moderates && openSafety ? () => route.close(moderate) : undefined}
      />
    ),
    { bare: true },
  );
  card.dispose();
  // The live's own button says the same of its host.
  if (userId === controller.room?.host.id) void controller.social.refresh({ force: true });
  if (isStillHere()) goOn?.();
  return true;
}
