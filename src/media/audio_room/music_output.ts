/** What is known of the music that plays into a room. */
export interface MusicStatus {
  /** It came to its end. */
  readonly completed?: boolean;
  /** Why it can't go on. */
  readonly error?: string;
}

/** Where a host's music goes: into what the room hears of them. Volumes go from 0 to 1; a voice at 0 is switched off. */
export interface AudioMusicOutput {
  /** Begins a piece; fails when it can't be played. */
  startMusic(address: string, voiceVolume: number, musicVolume: number): Promise<void>;
  /** Nothing plays afterwards; it is no fault when nothing did. */
  stopMusic(): Promise<void>;
  musicStatus(): Promise<MusicStatus>;
  musicVolumes(voiceVolume: number, musicVolume: number): Promise<void>;
}

/** Vendors that have the microphone play the music, too. */
export function playsMusic(transport: object): transport is AudioMusicOutput {
  return 'startMusic' in transport;
}
