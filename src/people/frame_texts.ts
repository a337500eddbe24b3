// Names, sources and requirements of frames. The back-end decides which frames exist.

/**
 * The catalog's own names, which are translated. A frame that was renamed on the back-end keeps its new name. Source
 * texts.
 */
export const builtInNames: Readonly<Record<string, string>> = {
  essential: 'Essencial',
  'first-light': 'Primeira luz',
  'on-air': 'No ar',
  constellation: 'Constelação',
  spotlight: 'Holofote',
  'kind-heart': 'Coração gentil',
  patron: 'Mecenas',
  'generous-soul': 'Alma generosa',
  'bronze-laurel': 'Laurel de bronze',
  'silver-wings': 'Asas de prata',
  'gold-crown': 'Coroa de ouro',
  'royal-legend': 'Lenda real',
  aurora: 'Aurora',
  sakura: 'Jardim de cerejeiras',
  ocean: 'Reino dos mares',
  phoenix: 'Fênix imperial',
  dragon: 'Dragão de jade',
  lion: 'Leão soberano',
  'rank-four': 'Quartzo real • Top 4',
  'rank-five': 'Safira nobre • Top 5',
  'donor-emperor': 'Imperador de diamantes • Top 1',
  'donor-tycoon': 'Magnata de platina • Top 2',
  'donor-magnate': 'Barão do ouro • Top 3',
  'donor-vault': 'Cofre esmeralda • Top 4',
  'donor-jewel': 'Joia do império • Top 5',
};

export const sourceLabels: Readonly<Record<string, string>> = {
  shop: 'Loja',
  rank: 'Ranking',
  task: 'Transmissões',
  gift: 'Apoio',
};

/** Requirements that the back-end sends only as text, with the criterion that each stands for. */
export const requirementPatterns: ReadonlyArray<[RegExp, string]> = [
  [/^(\d+) minutos de transmissão válida$/, 'liveMinutes'],
  [/^(\d+) dias com pelo menos 5 minutos de transmissão$/, 'liveDays'],
  [/^(\d+) diamantes enviados em presentes de live$/, 'giftDiamonds'],
  [/^(\d+)º lugar no ranking de doadores encerrado$/, 'supporterRankPlace'],
  [/^(\d+)º lugar em um ranking encerrado$/, 'rankPlace'],
  [/^Top (\d+) de um ranking encerrado$/, 'rank'],
  [/^Disponível para todas as contas$/, 'free'],
  [/^1º lugar no ranking mensal$/, 'monthlyRank'],
  [/^Disponível na loja$/, 'shop'],
];

export const plainRequirements: Readonly<Record<string, string>> = {
  free: 'Disponível para todas as contas',
  shop: 'Disponível na loja',
  monthlyRank: '1º lugar no ranking mensal',
};

export const countedRequirements: Readonly<Record<string, string>> = {
  liveMinutes: '{0} minutos de transmissão válida',
  liveDays: '{0} dias com pelo menos 5 minutos de transmissão',
  giftDiamonds: '{0} diamantes enviados em presentes de live',
  supporterRankPlace: 'Posição {0} no ranking de doadores encerrado',
  rankPlace: 'Posição {0} em um ranking encerrado',
  rank: 'Top {0} de um ranking encerrado',
  svipLevel: 'Privilégio SVIP {0}',
};
