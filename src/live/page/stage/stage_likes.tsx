import { membershipOf, useSvipDecoration } from '../../../svip/decoration.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { LiveLikeAction } from '../../likes/like_button.tsx';
import { LiveLikeStageOverlay } from '../../likes/likes_over_picture.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';

/** The hearts over the picture, and for viewers the button that sends them. */
export function StageLikes({ page }: { page: LiveRoomPage }) {
  const { controller } = page;
  const controlsShown = useSelect(page, (page) => page.showControls);
  const mayLike = useSelect(controller, (controller) => controller.watchesSomebody);
  const action = controlsShown && mayLike ? <LikeButton controller={controller} /> : undefined;
  return <LiveLikeStageOverlay page={page} action={action} />;
}

/** SVIP members have their own heart. */
function LikeButton({ controller }: Pick<LiveRoomPage, 'controller'>) {
  const canLike = useSelect(controller, (controller) => controller.likeSending.canLike);
  const { level } = membershipOf(useSvipDecoration(controller.api, controller.userId));
  return <LiveLikeAction level={level} onPress={canLike ? () => controller.likeSending.send() : undefined} />;
}
