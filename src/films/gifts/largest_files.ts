const megabyte = 1024 * 1024;

/** The maximum sizes of a gift's files in bytes. Larger files aren't played. */
export const largestSvga = 16 * megabyte;
export const largestWebp = 32 * megabyte;
export const largestSound = 3 * megabyte;
