import type { Phrase } from '../i18n/phrases.ts';
import { sampleTeams } from './sample_agencies.ts';

export interface MonthlyGoal {
  minutes: number;
  days: number;
  diamonds: number;
  guidance: Phrase;
}

/** Those who look after the members of an agency. */
export interface Team {
  coachId: string;
  goal: MonthlyGoal;
}

export function teamOf({ code }: { code: string }): Team | undefined {
  return Object.hasOwn(sampleTeams, code) ? sampleTeams[code] : undefined;
}

/** How long a team takes to welcome somebody, and to come back to them. */
export const timeToWelcome = 20_000;
