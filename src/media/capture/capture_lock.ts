/** Who speaks in an audio room. */
export interface SeatHolder {
  /** Leaves the seat when its person wants the microphone for something else. A host has no such way: the room would end. */
  leaveSeat?: () => Promise<void>;
}

/**
 * Who holds the device's camera and microphone. Every user asks before it opens anything and is refused when a
 * conflicting one holds them; nothing is ever taken away from a holder.
 *
 * The microphone of an audio room stands alone. A shared screen and calls exclude each other. Everything else may
 * run side by side.
 */
export class CaptureLock {
  private readonly cameras = new Set<object>();
  private readonly calls = new Set<object>();
  private screen: object | undefined;
  private audioRoom: SeatHolder | undefined;

  /** The shared screen that holds the lock: calls ask for it before they ring. */
  get screenOwner(): object | undefined {
    return this.screen;
  }

  /** The same for the microphone of an audio room. */
  get audioRoomOwner(): SeatHolder | undefined {
    return this.audioRoom;
  }

  acquireCamera(owner: object): boolean {
    if (this.audioRoom) return false;
    this.cameras.add(owner);
    return true;
  }

  acquireScreen(owner: object): boolean {
    if (this.audioRoom || this.calls.size > 0 || (this.screen && this.screen !== owner)) return false;
    this.screen = owner;
    return true;
  }

  acquireAudioRoom(owner: SeatHolder): boolean {
    if (this.screen || this.calls.size > 0 || this.cameras.size > 0) return false;
    if (this.audioRoom && this.audioRoom !== owner) return false;
    this.audioRoom = owner;
    return true;
  }

  acquireCall(owner: object): boolean {
    if (this.screen || this.audioRoom) return false;
    this.calls.add(owner);
    return true;
  }

  releaseCamera(owner: object): void {
    this.cameras.delete(owner);
  }

  releaseCall(owner: object): void {
    this.calls.delete(owner);
  }

  /** A capture that finishes its clean-up late must not free the slot of its successor. */
  releaseScreen(owner: object): void {
    if (this.screen === owner) this.screen = undefined;
  }

  releaseAudioRoom(owner: object): void {
    if (this.audioRoom === owner) this.audioRoom = undefined;
  }
}

/** The one lock of the app: lives, audio rooms, screen sharing and calls all ask it. */
export const MediaCaptureLock = new CaptureLock();
