const megabyte = 1024 * 1024;

/** The maximum sizes of a gift's files in bytes. Larger files aren't played. */
export const maxSvgaSize = 16 * megabyte;
export const maxWebpSize = 32 * megabyte;
export const maxSoundSize = 3 * megabyte;
