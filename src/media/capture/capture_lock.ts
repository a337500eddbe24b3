/** A speaker of an audio room, who holds the microphone. */
export interface SeatHolder {
  /**
   * Leaves the seat when the user needs the microphone for something else. Undefined for hosts, because leaving would
   * end their room.
   */
  leaveSeat?: () => Promise<void>;
}

/**
 * Decides which feature may use camera and microphone. Each feature asks before it opens a device, and is refused while
 * a conflicting one holds the lock. A lock is never taken away from its holder.
 *
 * The microphone of an audio room excludes everything else. A shared screen excludes calls and other shared screens.
 * All other combinations are allowed.
 */
export class CaptureLock {
  private readonly cameras = new Set<object>();
  private readonly calls = new Set<object>();
  private screen: object | undefined;
  private audioRoom: SeatHolder | undefined;

  /** The shared screen that holds the lock. Calls check it before they ring. */
  get screenOwner(): object | undefined {
    return this.screen;
  }

  /** The speaker who holds the lock. */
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

  /** Does nothing when another capture holds the lock by now. */
  releaseScreen(owner: object): void {
    if (this.screen === owner) this.screen = undefined;
  }

  releaseAudioRoom(owner: object): void {
    if (this.audioRoom === owner) this.audioRoom = undefined;
  }
}

/** Shared by lives, audio rooms, screen sharing and calls. */
export const MediaCaptureLock = new CaptureLock();
