/**
 * How sharp and smooth pictures are, and how rich the sound. Agora's client has a name of its own for sound as rich as
 * music wants it: `high_quality` in agora_channel.ts.
 */

/** Of a live. A phone held upright turns the picture by itself: 1280 by 720 becomes 720 by 1280. */
export const liveCamera = { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 30, max: 30 } };

export const callCamera = { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 24, max: 30 } };

export const sharedScreen = { width: 1280, height: 720, frameRate: 30 };

/**
 * Over the own relay, and of a shared screen also over LiveKit: a picture that a phone can encode, and that a weak viewer
 * can still decode.
 */
export const uploadLimits = { maxBitrate: 3_000_000, maxFramerate: 30, scaleResolutionDownBy: 1 } as const;

/** Browsers give sound what suffices for speech. */
export const musicLimits = { maxBitrate: 128_000 } as const;

/** Over ZEGO, in thousands of bits a second. */
export const zegoBitrate = 2500;
export const zegoMusicBitrate = musicLimits.maxBitrate / 1000;
