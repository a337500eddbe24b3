/** The lengths of a round, in seconds. The back-end has them too, and texts in host_sheet.tsx name them. */
export const pkDurations = [180, 300, 600] as const;
export type PkDuration = (typeof pkDurations)[number];
