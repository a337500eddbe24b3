import type { JsonMap } from '../data/json.ts';

/** A level of a festival as the back-end sends it. Each level needs another hundred diamonds. */
export const levelJson = (level: number, more: JsonMap = {}): JsonMap => ({
  level,
  targetDiamonds: `${level * 100}`,
  reward: { diamonds: '5', giftQuantity: 0 },
  claimed: false,
  claimable: false,
  ...more,
});

export const festivalId = 'fe500000-0000-4000-8001-000000000001';

/** A festival as the back-end sends it, with one level reached and its reward available. */
export const festivalJson = (more: JsonMap = {}): JsonMap => ({
  id: festivalId,
  title: 'Festa da Semana',
  kind: 'gifts',
  rules: 'Envie presentes.',
  phase: 'active',
  color: '#0e8F70',
  endAt: '2026-05-02T12:00:00Z',
  progressDiamonds: '150',
  levels: [levelJson(1, { claimable: true }), levelJson(2), levelJson(3)],
  ...more,
});
