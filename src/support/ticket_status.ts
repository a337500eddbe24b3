/** Labels for the status of a ticket, not yet translated. */
export const ticketStatusLabels: Readonly<Partial<Record<string, string>>> = {
  open: 'Aberto',
  waiting_user: 'Aguardando sua resposta',
  waiting_team: 'Em análise pela equipe',
  resolved: 'Resolvido',
  closed: 'Encerrado',
};
