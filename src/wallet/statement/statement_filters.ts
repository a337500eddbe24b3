/** Types of movements to filter by. Source texts. */
export const kinds: Record<string, string> = {
  all: 'Todos os tipos',
  recharge: 'Recargas',
  chargeback: 'Estornos',
  movement: 'Movimentações',
  earnings: 'Ganhos',
  conversion: 'Conversões',
  withdrawal: 'Saques',
  refund: 'Devoluções',
};
export const periods = [
  { days: 'all', label: 'Todo o período' },
  { days: '7', label: 'Últimos 7 dias' },
  { days: '30', label: 'Últimos 30 dias' },
  { days: '90', label: 'Últimos 90 dias' },
];
