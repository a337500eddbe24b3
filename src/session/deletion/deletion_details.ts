/*
 * Turns the codes in deletion receipts and statuses into Portuguese source texts, which the caller
 * still has to translate with `tr`.
 */
import { lookUp } from '../../data/look_up.ts';

const details: Record<string, string> = {
  pseudonymous_identity: 'Identificador substituto mantido para preservar a integridade dos registros.',
  financial_receipts_and_balances: 'Comprovantes e saldos financeiros retidos, sem acesso pela conta excluída.',
  security_audit_and_moderation_receipts: 'Registros mínimos de segurança e moderação.',
  legal_acceptance_proofs: 'Comprovantes de aceite dos documentos.',
  live_room: 'Encerramento de transmissões em andamento.',
  live_peer: 'Desconexão das salas ao vivo.',
  chat_call: 'Encerramento de chamadas em andamento.',
};

/** Returns the source text for a code of retained data or of a pending task. */
export function deletionDetail(code: string): string {
  // A code without an entry gets the general sentence, so a new back-end code never shows up raw:
  // `chat_call` finds its own text, `other` the general one.
  return lookUp(details, code) ?? 'Tratamento de dados conforme a política de exclusão.';
}
