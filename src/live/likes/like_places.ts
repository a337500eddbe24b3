import type { RoomAnchor } from '../shared/room_anchors.ts';

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface LikePlaces {
  effects: Box;
  action: Box;
}

const buttonSize = 48;

function overlaps(box: Box | undefined, stage: Box): box is Box {
  return (
    box !== undefined &&
    box.left < stage.right &&
    box.right > stage.left &&
    box.top < stage.bottom &&
    box.bottom > stage.top
  );
}

/**
 * Finds the part of the picture that no control covers, for the hearts, and a place for the like button. All boxes are
 * relative to the page. Returns undefined when the picture isn't visible.
 */
export function layOutLikes(
  page: { width: number; height: number },
  anchors: Partial<Record<RoomAnchor, Box>>,
): LikePlaces | undefined {
  const stage = visiblePart(anchors.stage, page);
  if (!stage) return undefined;
  return { effects: freePart(stage, anchors), action: actionPlace(stage, page, anchors) };
}

function visiblePart(stage: Box | undefined, { width, height }: { width: number; height: number }): Box | undefined {
  if (!stage) return undefined;
  const left = Math.max(0, stage.left);
  const top = Math.max(0, stage.top);
  const right = Math.min(width, stage.right);
  const bottom = Math.min(height, stage.bottom);
  return left < right && top < bottom ? { left, top, right, bottom } : undefined;
}

function freePart(stage: Box, { header, composer, controlsRow }: Partial<Record<RoomAnchor, Box>>): Box {
  const top = overlaps(header, stage) ? Math.min(stage.bottom, header.bottom) : stage.top;
  let bottom = overlaps(composer, stage) ? Math.min(stage.bottom, composer.top) : stage.bottom;
  if (overlaps(controlsRow, stage)) bottom = Math.min(bottom, controlsRow.top - 2);
  const aside = Math.min(8, (stage.right - stage.left) / 2);
  const above = Math.min(8, Math.max(0, bottom - top) / 12);
  return {
    left: stage.left + aside,
    top: top + above,
    right: stage.right - aside,
    bottom: Math.max(top + above, bottom - above),
  };
}

function actionPlace(
  stage: Box,
  { width, height }: { width: number; height: number },
  { header, composer, controlsRow, likeSlot }: Partial<Record<RoomAnchor, Box>>,
): Box {
  if (likeSlot && holdsCentre(stage, likeSlot)) return likeSlot;
  let lowest = composer ? Math.min(height - 8, composer.top - 8) : stage.bottom - 8;
  if (overlaps(controlsRow, stage)) lowest = Math.min(lowest, controlsRow.top - 10);
  const lowestTop = lowest - buttonSize;
  const highestTop = overlaps(header, stage) ? Math.min(header.bottom + 4, lowestTop) : stage.top + 8;
  const wantedTop = Math.min(lowestTop, Math.max(highestTop, stage.bottom - 60));
  const ownWidth = Math.min(buttonSize, width);
  // The picture can fill the whole screen, but the header stays clear of a phone's notch.
  const edge = overlaps(header, stage) ? Math.min(stage.right, header.right) : stage.right;
  const left = Math.max(0, Math.min(width - ownWidth, edge - ownWidth - 8));
  const top = Math.min(Math.max(0, height - buttonSize), Math.max(0, wantedTop));
  return { left, top, right: left + ownWidth, bottom: top + buttonSize };
}

function holdsCentre(stage: Box, box: Box): boolean {
  const x = (box.left + box.right) / 2;
  const y = (box.top + box.bottom) / 2;
  return x >= stage.left && x < stage.right && y >= stage.top && y < stage.bottom;
}
