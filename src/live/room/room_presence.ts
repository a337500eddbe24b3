/** Answers the back-end's question whether a host is still there. */
export interface RoomPresence {
  /** `safety` has changed. */
  sync(): void;
  stop(): void;
}
