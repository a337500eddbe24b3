// How long users' texts can be: the app's fields show these limits, and the back-end refuses other texts. In UTF-16 code
// units, as `text.length` counts, unless stated otherwise.

export const passwordLength = { min: 8, max: 128 };
export const profileNameLength = { min: 2, max: 80 };
/** In code points, so that an emoji counts once. */
export const maxCardLengths = { bio: 256, city: 80 };

/** In visible characters (grapheme clusters). */
export const maxLiveChatLength = 56;
export const liveTitleLength = { min: 3, max: 100 };
export const gameNameLength = { min: 2, max: 80 };
export const moderationReasonLength = { min: 5, max: 1000 };
export const maxReportLength = 3000;

export const maxChatMessageLength = 4000;
export const minPeopleQueryLength = 2;

export const ticketSubjectLength = { min: 5, max: 160 };
export const ticketTextLength = { min: 10, max: 5000 };
export const maxTicketReplyLength = 5000;
export const accessMessageLength = { min: 10, max: 2000 };

export const agencyNameLength = { min: 2, max: 100 };
export const agencyDescriptionLength = { min: 20, max: 2000 };
export const maxPlatformNameLength = 80;
export const maxMigrationPlanLength = 2000;
export const introductionLength = { min: 5, max: 500 };
export const agencyTicketSubjectLength = { min: 5, max: 150 };
export const agencyTicketTextLength = { min: 5, max: 3000 };
export const agencyTicketReplyLength = { min: 3, max: 3000 };
