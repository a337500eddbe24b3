import { day, hour } from '../../contract/durations.ts';
import { type Phrase, phrase } from '../i18n/phrases.ts';

export interface Level {
  level: number;
  target: bigint;
  reward: { diamonds: number; gift?: { id: string; quantity: number } };
}

export interface Festival {
  id: string;
  title: string;
  kind: 'gifts' | 'recharge';
  color: string;
  rules: Phrase;
  endAt: string;
  levels: Level[];
}

export const roundLength = 7 * day;
/** The end of a Sunday in São Paulo. Rounds are counted from here. */
export const firstRound = 4 * day + 3 * hour;

type Step = [target: number, diamonds: number, giftId?: string, quantity?: number];

const levels = (...steps: Step[]): Level[] =>
  steps.map(([target, diamonds, id, quantity = 1], index) => ({
    level: index + 1,
    target: BigInt(target),
    reward: { diamonds, ...(id && { gift: { id, quantity } }) },
  }));

const giftLevels = levels(
  [100, 1],
  [500, 10, 'rose'],
  [1_500, 30, 'spark', 5],
  [3_000, 60, 'kiss', 2],
  [6_000, 0, 'bear'],
  [12_000, 240, 'heart'],
  [25_000, 500, 'microphone', 2],
  [50_000, 1_000, 'trophy', 2],
);
const rechargeLevels = levels([300, 15], [1_000, 50, 'coffee', 3], [5_000, 250, 'ball', 3], [20_000, 1_000, 'ring']);

/** The current festivals. They restart every week with a new id, so that earlier progress doesn't count. */
export function festivals(now: number): Festival[] {
  const round = Math.floor((now - firstRound) / roundLength);
  const endAt = new Date(firstRound + (round + 1) * roundLength).toISOString();
  const id = (number: number) => `fe500000-0000-4000-800${number}-${round.toString(16).padStart(12, '0')}`;
  return [
    {
      id: id(1),
      title: 'Festival de Presentes',
      kind: 'gifts',
      color: '#0e8f70',
      rules: phrase(
        'Envie presentes em qualquer live durante a semana e suba de nível. Cada nível alcançado libera uma recompensa, que pode ser resgatada uma única vez até o fim do evento.',
      ),
      endAt,
      levels: giftLevels,
    },
    {
      id: id(2),
      title: 'Festival de Recarga',
      kind: 'recharge',
      color: '#6a45c9',
      rules: phrase('Recarregue diamantes durante a semana e resgate a recompensa de cada nível alcançado.'),
      endAt,
      levels: rechargeLevels,
    },
  ];
}
