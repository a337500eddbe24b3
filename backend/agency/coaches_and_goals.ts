import type { Phrase } from '../i18n/phrases.ts';
import { sampleTeams } from './sample_agencies.ts';

export interface MonthlyGoal {
  minutes: number;
  days: number;
  diamonds: number;
  guidance: Phrase;
}

/** The coach of an agency's members, and their monthly goal. */
export interface Team {
  coachId: string;
  goal: MonthlyGoal;
}

export function teamOf({ code }: { code: string }): Team | undefined {
  return Object.hasOwn(sampleTeams, code) ? sampleTeams[code] : undefined;
}

/** How long a coach takes to welcome a new member, and to propose the next appointment. */
export const timeToWelcome = 20_000;
