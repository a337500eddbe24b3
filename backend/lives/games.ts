/** What is offered to whoever goes live with a game. They may write any other name. */
export const games = [
  'Neon Race',
  'Bolhas Mágicas',
  'Cidade Blocos',
  'Futebol de Rua',
  'Ilha dos Dragões',
  'Xadrez Relâmpago',
  'Outro jogo',
];
