/** The state of the music that a host plays into a room. */
export interface MusicStatus {
  /** The song has ended. */
  readonly completed?: boolean;
  /** Why the song can't go on. */
  readonly error?: string;
}

/** Mixes the host's music into what the room hears. Volumes go from 0 to 1. A voice at 0 is muted. */
export interface AudioMusicOutput {
  /** Starts a song. Rejects when it can't be played. */
  startMusic(address: string, voiceVolume: number, musicVolume: number): Promise<void>;
  /** Resolves also when nothing was playing. */
  stopMusic(): Promise<void>;
  musicStatus(): Promise<MusicStatus>;
  musicVolumes(voiceVolume: number, musicVolume: number): Promise<void>;
}

/** Vendors that open the microphone themselves also play the music. */
export function playsMusic(transport: object): transport is AudioMusicOutput {
  return 'startMusic' in transport;
}
