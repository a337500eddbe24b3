/** Returns the source text of a document's title. */
export function legalTitle(kind: string): string {
  if (kind === 'privacy') return 'Política de Privacidade';
  if (kind === 'deletion') return 'Exclusão de conta';
  return 'Termos de Uso';
}
