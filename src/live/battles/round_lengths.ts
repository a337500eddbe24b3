/** The lengths of a round in seconds. Keep them in step with the back-end and the texts in `host_sheet.tsx`. */
export const pkDurations = [180, 300, 600] as const;
export type PkDuration = (typeof pkDurations)[number];
