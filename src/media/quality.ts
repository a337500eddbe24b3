/**
 * The quality of pictures and sound. Only Agora's sound quality is set elsewhere, because its client has named levels:
 * `high_quality` in agora_channel.ts.
 */

/** For lives. A phone held upright rotates the picture itself: 1280 by 720 becomes 720 by 1280. */
export const liveCamera = { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 30, max: 30 } };

export const callCamera = { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 24, max: 30 } };

export const sharedScreen = { width: 1280, height: 720, frameRate: 30 };

/** For our own relay, and for shared screens over LiveKit: what a phone can encode and a weak device can decode. */
export const uploadLimits = { maxBitrate: 3_000_000, maxFramerate: 30, scaleResolutionDownBy: 1 } as const;

/**
 * A second, smaller picture for viewers of a live with slow connections. With the sound, it fits into 500 kbit/s, and
 * both pictures of a battle into 1 Mbit/s.
 */
export const smallUploadLimits = { maxBitrate: 350_000, maxFramerate: 30, scaleResolutionDownBy: 2 } as const;

/** Browsers' default is only good enough for speech. */
export const musicLimits = { maxBitrate: 128_000 } as const;

/** For a game's sound over our own relay. With more, the small picture wouldn't fit into 500 kbit/s. */
export const gameSoundLimits = { maxBitrate: 64_000 } as const;

/** For ZEGO, in kbit/s. */
export const zegoBitrate = 2500;
export const zegoMusicBitrate = musicLimits.maxBitrate / 1000;
