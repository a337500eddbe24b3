/** How the team names the state of a ticket; the same in every language. */
export const ticketStatusLabels: Readonly<Partial<Record<string, string>>> = {
  open: 'Aberto',
  waiting_user: 'Aguardando sua resposta',
  waiting_team: 'Em análise pela equipe',
  resolved: 'Resolvido',
  closed: 'Encerrado',
};
