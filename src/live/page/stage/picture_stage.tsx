import type { LiveRoomPage } from '../live_room_page.ts';
import { RoomPicture } from './room_picture.tsx';
import { StageGestures } from './stage_gestures.tsx';

interface PictureStageProps {
  room: LiveRoomPage;
  cover: boolean;
  poster?: string;
}

/** The stage of every live that is watched: its picture, and what a touch on it does. */
export function PictureStage({ room, cover, poster }: PictureStageProps) {
  return (
    <>
      {/* Below the picture, which lets every touch through but those on its sound button. */}
      <StageGestures room={room} />
      <RoomPicture controller={room.controller} cover={cover} poster={poster} />
    </>
  );
}
