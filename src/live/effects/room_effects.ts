import type { LiveMediaTransport } from '../../media/media_transport.ts';
import type { StillCurrent } from '../room/live_core.ts';

/** What the host's camera shows over the face. */
export interface RoomEffects {
  /** An effect is being put on or taken off: the camera has to stay as it is. */
  readonly changing: boolean;
  /** The camera has opened: puts the chosen effect on and gives the stream to show and to send. Never fails. */
  attach(camera: MediaStream, current: StillCurrent): Promise<MediaStream>;
  /** Takes at most two seconds; never fails. */
  release(stream: MediaStream): Promise<void>;
  /** A vendor's transport that captures the camera itself puts the effects on itself. */
  configure(transport: LiveMediaTransport): void;
}
