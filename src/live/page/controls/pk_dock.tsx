import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { FoldingControls } from '../layout/folding_controls.tsx';
import { DockButtons } from './dock_buttons.tsx';
import { LiveControlsDock } from './dock_strip.tsx';

/** The controls of a duo, below the pictures or above them after the user dragged them there. */
export function PkDock({ page, className }: { page: RoomPage; className?: string }) {
  const isOnTop = useSelect(page, ({ isDockOnTop }) => isDockOnTop);
  return (
    // Moved with `order`, so that React keeps the element and its state.
    <FoldingControls page={page} className={className} style={{ order: isOnTop ? -1 : undefined }}>
      <LiveControlsDock
        controls={<DockButtons page={page} />}
        onMove={(up) => page.moveDock(up)}
        onOpen={() => void page.dismissChatFocus()}
      />
    </FoldingControls>
  );
}
