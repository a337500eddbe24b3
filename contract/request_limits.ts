// What the app sends, and the back-end accepts, besides the lengths of texts. Sizes are in bytes.

export const maxCoverSize = 3 * 1024 * 1024;
export const maxPresencePhotoSize = 200 * 1024;
/** Sent in Base64, which is a third larger. If you raise this, also raise the limit for proxies in README.md. */
export const maxIntroductionVideoSize = 12 * 1024 * 1024;
export const voiceNoteSeconds = { min: 0.5, max: 120 };

/** The reasons for a report. Their texts and order are in `src/people/report_reasons.ts`. */
export const reportReasons = ['harassment', 'hate', 'sexual', 'violence', 'scam', 'spam', 'other'] as const;
export type ReportReason = (typeof reportReasons)[number];

/** How long a user can be muted in a live, in seconds. */
export const muteDurations = [300, 900, 3600];
/** The seats of an audio room, including the host's. */
export const seatCount = 4;
export const maxLikesPerRequest = 10;
export const maxOutfitsPerRequest = 50;
export const maxAgencyReferences = 10;

/** How many gifts of one kind can be sent at once in a chat, unless the catalog allows fewer. */
export const maxChatGiftQuantity = 999;
/** Gifts that cost more diamonds than `price`, or that bring a chest, can only be sent in small numbers at once. */
export const expensiveGift = { price: 10_000n, maxQuantity: 5 };

/** The lengths of a battle's round in seconds. The texts in `host_sheet.tsx` and `battle_routes.ts` also contain them. */
export const pkDurations = [180, 300, 600] as const;
export type PkDuration = (typeof pkDurations)[number];
