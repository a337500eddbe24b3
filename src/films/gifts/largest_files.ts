const megabyte = 1024 * 1024;

/** What the film and the sound of a gift may weigh, in bytes. Larger ones aren't played. */
export const largestSvga = 16 * megabyte;
export const largestWebp = 32 * megabyte;
export const largestSound = 3 * megabyte;
