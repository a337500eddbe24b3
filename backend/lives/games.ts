/** Suggestions for the name of a streamed game. Hosts can enter any other name. */
export const games = [
  'Neon Race',
  'Bolhas Mágicas',
  'Cidade Blocos',
  'Futebol de Rua',
  'Ilha dos Dragões',
  'Xadrez Relâmpago',
  'Outro jogo',
];
