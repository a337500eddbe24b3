import { frameFiles } from './frame_files.ts';

interface Terms {
  source: 'free' | 'shop' | 'rank' | 'task' | 'gift';
  criterion: string;
  threshold?: number;
  requirement: string;
  price?: string;
  durationDays?: number;
}

const free: Terms = { source: 'free', criterion: 'free', requirement: 'Disponível para todas as contas' };

const minutes = (threshold: number): Terms => ({
  source: 'task',
  criterion: 'liveMinutes',
  threshold,
  requirement: `${threshold} minutos de transmissão válida`,
});

/** Shorter lives don't count as a day. */
export const minMinutesPerDay = 5;

const days = (threshold: number): Terms => ({
  source: 'task',
  criterion: 'liveDays',
  threshold,
  requirement: `${threshold} dias com pelo menos ${minMinutesPerDay} minutos de transmissão`,
});

const given = (threshold: number): Terms => ({
  source: 'gift',
  criterion: 'giftDiamonds',
  threshold,
  requirement: `${threshold} diamantes enviados em presentes de live`,
});

/** Winning the frame again extends it. */
const won = { source: 'rank', durationDays: 30 } as const;

const top = (threshold: number): Terms => ({
  ...won,
  criterion: 'rank',
  threshold,
  requirement: `Top ${threshold} de um ranking encerrado`,
});

const place = (threshold: number): Terms => ({
  ...won,
  criterion: 'rankPlace',
  threshold,
  requirement: `${threshold}º lugar em um ranking encerrado`,
});

const supporter = (threshold: number): Terms => ({
  ...won,
  criterion: 'supporterRankPlace',
  threshold,
  requirement: `${threshold}º lugar no ranking de doadores encerrado`,
});

const month: Terms = { ...won, criterion: 'monthlyRank', requirement: '1º lugar no ranking mensal' };

const sold = (diamonds: number): Terms => ({
  source: 'shop',
  criterion: 'shop',
  requirement: 'Disponível na loja',
  price: `${diamonds}`,
  durationDays: 30,
});

const frame = (id: string, name: string, terms: Terms) => ({
  id,
  name,
  ...frameFiles(id),
  enabled: true,
  expiresAt: null,
  price: '0',
  durationDays: null,
  ...terms,
});

export const frames = [
  frame('essential', 'Essencial', free),
  frame('first-light', 'Primeira luz', minutes(30)),
  frame('on-air', 'No ar', minutes(600)),
  frame('spotlight', 'Holofote', days(7)),
  frame('constellation', 'Constelação', days(30)),
  frame('kind-heart', 'Coração gentil', given(500)),
  frame('generous-soul', 'Alma generosa', given(10_000)),
  frame('patron', 'Mecenas', given(100_000)),
  frame('sakura', 'Jardim de cerejeiras', sold(1200)),
  frame('aurora', 'Aurora', sold(1800)),
  frame('ocean', 'Reino dos mares', sold(2500)),
  frame('lion', 'Leão soberano', sold(6000)),
  frame('phoenix', 'Fênix imperial', sold(9000)),
  frame('dragon', 'Dragão de jade', sold(12_000)),
  frame('bronze-laurel', 'Laurel de bronze', top(10)),
  frame('rank-five', 'Safira nobre • Top 5', place(5)),
  frame('rank-four', 'Quartzo real • Top 4', place(4)),
  frame('silver-wings', 'Asas de prata', top(3)),
  frame('gold-crown', 'Coroa de ouro', place(1)),
  frame('royal-legend', 'Lenda real', month),
  frame('donor-jewel', 'Joia do império • Top 5', supporter(5)),
  frame('donor-vault', 'Cofre esmeralda • Top 4', supporter(4)),
  frame('donor-magnate', 'Barão do ouro • Top 3', supporter(3)),
  frame('donor-tycoon', 'Magnata de platina • Top 2', supporter(2)),
  frame('donor-emperor', 'Imperador de diamantes • Top 1', supporter(1)),
];
