/** The teams that answer, one for each topic. Source texts. */
export const departments = [
  { id: 'support', label: 'Ajuda com minha conta' },
  { id: 'finance', label: 'Carteira e diamantes' },
  { id: 'developer', label: 'Problema no aplicativo' },
];
