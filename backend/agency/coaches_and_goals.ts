import { type Phrase, phrase } from '../i18n/phrases.ts';
import { sampleId } from '../people/sample_people.ts';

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

/** By the agency's code. An agency that somebody has founded here has nobody: its members hear from its owner. */
const teams: Record<string, Team> = {
  482015: {
    coachId: sampleId(19),
    goal: {
      minutes: 600,
      days: 8,
      diamonds: 5000,
      guidance: phrase('Prefira três noites fixas na semana: quem gosta de você aprende quando voltar.'),
    },
  },
  730118: {
    coachId: sampleId(24),
    goal: {
      minutes: 180,
      days: 4,
      diamonds: 0,
      guidance: phrase('Neste começo conta aparecer. Lives curtas valem tanto quanto as longas.'),
    },
  },
  905533: {
    coachId: sampleId(22),
    goal: {
      minutes: 0,
      days: 0,
      diamonds: 0,
      guidance: phrase('Teste um jogo novo por semana e conte ao time como foi.'),
    },
  },
};

export function teamOf({ code }: { code: string }): Team | undefined {
  return Object.hasOwn(teams, code) ? teams[code] : undefined;
}

/** How long a team takes to welcome somebody, and to come back to them. */
export const timeToWelcome = 20_000;
