/** The support departments with their labels, not yet translated. */
export const departments = [
  { id: 'support', label: 'Ajuda com minha conta' },
  { id: 'finance', label: 'Carteira e diamantes' },
  { id: 'developer', label: 'Problema no aplicativo' },
];
