/*
 * Lets users prove who they are, deletes their account and leaves a receipt that works without a
 * session. The client asks which methods the account offers, requests a challenge unless it uses
 * the password, and then sends the proof with a request id and a token that it made itself.
 * Because it knows both beforehand, it can still ask for the receipt if the response is lost. New
 * and restored receipts all pass through `issue`, which also sets the timer that completes them.
 */
import { createHash } from 'node:crypto';
import { Calls } from '../calls/calls.ts';
import type { Caller } from '../dev_hooks/developer_access.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { wrongPasswords } from '../limits/wrong_passwords.ts';
import { Payouts } from '../money/payouts.ts';
import type { Person } from '../people/people.ts';
import { WatchedRecords } from '../restart/records.ts';
import type { Service } from '../service.ts';
import type { Challenges } from './confirmation_codes.ts';
import { passwordMatches } from './passwords.ts';
import type { PublicDemo } from './public_demo.ts';
import { requireFirebaseToken } from './sign_in.ts';
import type { SignInOptions } from './sign_in_options.ts';

interface Receipt {
  /** Only a hash is stored, so that a leaked state gives no access to receipts. */
  token: string;
  /**
   * Sent to the client as it is. `pendingTasks` is empty exactly when the status is `completed`.
   */
  answer: { requestId: string; status: 'pending' | 'completed'; retainedCategories: string[]; pendingTasks: string[] };
}

/**
 * In milliseconds. After a restart the wait begins again in full.
 */
const timeToFinish = 20_000;
const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
/**
 * The length of 32 bytes in unpadded, URL-safe base64.
 */
const receiptToken = /^[\w-]{43}$/;

const retainedCategories = [
  'pseudonymous_identity',
  'financial_receipts_and_balances',
  'security_audit_and_moderation_receipts',
  'legal_acceptance_proofs',
];

/**
 * Deletes accounts permanently: proof of identity, the deletion, and a receipt that can be requested after the session
 * has ended.
 */
export function setUpAccountDeletion(
  service: Service,
  options: SignInOptions,
  challenges: Challenges,
  demo: PublicDemo,
): void {
  const { router, clock } = service;
  const guesses = new AttemptLimiter(clock, wrongPasswords.max, wrongPasswords.within);
  const receipts = new WatchedRecords<Receipt>();

  function issue(issued: Receipt): void {
    const { requestId } = issued.answer;
    // The timer works on what the records return and not on the object passed in, so the change
    // reaches the stored receipt.
    const receipt = receipts.set(requestId, issued).get(requestId)!;
    clock.after(timeToFinish, () => {
      receipt.answer = { ...receipt.answer, status: 'completed', pendingTasks: [] };
    });
  }

  service.persistRecords('receipts', receipts, {
    // Timers don't survive a restart, so each restored receipt is issued again. For one that is
    // already completed this changes nothing.
    restore: (kept) => {
      for (const receipt of kept.values()) issue(receipt);
    },
  });

  function methodsOf(person: Person): string[] {
    // Every provider except Firebase goes by `twilio` here. With `local`, a user with a password
    // and a phone number gets `password` and `twilio`; with `none`, the phone is left out below.
    const sms = options.smsProvider === 'firebase' ? 'firebase' : 'twilio';
    return [
      ...(person.passwordHash ? ['password'] : []),
      ...(person.email ? ['email_code'] : []),
      ...(person.phone && options.smsProvider !== 'none' ? [sms] : []),
    ];
  }

  function requireEligible(person: Person): void {
    if (demo.isPersona(person)) {
      throw new ApiError(403, 'DELETION_UNAVAILABLE', 'Contas de demonstração não podem ser excluídas.');
    }
    // The request would be deleted with the account, and its money neither paid nor returned.
    if (service.get(Payouts).newestUnderReview(person.id)) {
      throw new ApiError(
        409,
        'WITHDRAWAL_UNDER_REVIEW',
        'Seu saque ainda está em análise. Espere o resultado antes de excluir sua conta.',
      );
    }
  }

  async function requireProof(person: Person, proof: Record<string, unknown>, caller: Caller): Promise<void> {
    const method = String(proof.method);
    if (!methodsOf(person).includes(method)) {
      throw new ApiError(422, 'INVALID_PROOF', 'Escolha uma das formas de confirmar sua identidade.');
    }
    if (method === 'password') {
      // Counted before the slow comparison, so guesses sent at once can't all slip through.
      guesses.count(person.id);
      if (!(await passwordMatches(service, proof.password, person))) {
        throw new ApiError(403, 'INVALID_PROOF', 'Senha incorreta. Sua conta não foi excluída.');
      }
      return;
    }
    // With Firebase the code isn't checked here, because the identity token further down is the
    // proof. The challenge still has to be valid and meant for a deletion.
    const subject =
      method === 'firebase'
        ? challenges.subject('deletion', proof.challengeId)
        : challenges.confirm('deletion', proof, caller);
    // The method is part of the subject, so a challenge sent by e-mail can't be presented as proof
    // by phone, nor one user's code for another's account.
    if (subject !== `${person.id} ${method}`) {
      throw new ApiError(403, 'INVALID_PROOF', 'Este código não pertence a esta conta.');
    }
    // The token has to be for the number stored in the account. `methodsOf` offers Firebase only
    // with a number, so the empty string merely satisfies the type.
    if (method === 'firebase') requireFirebaseToken(proof.idToken, person.phone ?? '');
  }

  router.on('GET', '/me/account-deletion', ({ person }) => ({
    eligible: !demo.isPersona(person),
    methods: methodsOf(person),
    retainedCategories,
  }));

  router.on('POST', '/me/account-deletion/challenge', ({ person, body, caller }) => {
    // Checked before sending, so nobody gets a code for a deletion that would be refused.
    requireEligible(person);
    const method = String(body.method);
    if (method === 'password' || !methodsOf(person).includes(method)) {
      throw new ApiError(422, 'INVALID_METHOD', 'Esta confirmação não usa código.');
    }
    // `methodsOf` lists a method only if its address or number exists, which is why `destination`
    // can't be missing below.
    const destination = method === 'email_code' ? person.email : person.phone;
    return challenges.send('deletion', destination!, `${person.id} ${method}`, caller);
  });

  router.on('POST', '/me/account-deletion', ({ person, body, caller }) => {
    const { requestId, receiptToken: token, confirmation, proof } = body;
    const complete = uuid.test(String(requestId)) && receiptToken.test(String(token)) && confirmation === 'DELETE';
    // `typeof null` is `object` too, so null needs its own check.
    if (!complete || typeof proof !== 'object' || proof === null) {
      throw new ApiError(422, 'INVALID_REQUEST', 'Confirme a exclusão para continuar.');
    }
    return service.runPaidOnce(person.id, requestId, ['delete account'], async () => {
      await requireProof(person, proof as Record<string, unknown>, caller);
      // Checked last, because another device may request a withdrawal meanwhile.
      requireEligible(person);
      // Looked up before the deletion, while the user still exists. With a call running, the
      // receipt starts as `pending` with `chat_call` and is completed after 20 seconds.
      const pendingTasks = service.get(Calls).runningOf(person.id) ? ['chat_call'] : [];
      // Nothing is awaited from the last check to the receipt, so no other request can ask for a
      // withdrawal in between.
      service.deleteAccount(person.id);
      const status = pendingTasks.length > 0 ? 'pending' : 'completed';
      const answer: Receipt['answer'] = { requestId: String(requestId), status, retainedCategories, pendingTasks };
      issue({ token: fingerprint(token), answer });
      return answer;
    });
  });

  router.open('POST', '/account-deletion/receipt', ({ body }) => {
    const receipt = receipts.get(String(body.requestId));
    // An unknown request id and a wrong token get the same answer, so guessing ids reveals
    // nothing.
    if (receipt?.token !== fingerprint(body.receiptToken)) {
      throw new ApiError(404, 'RECEIPT_NOT_FOUND', 'Não há exclusão confirmada para esta solicitação.');
    }
    // Without this, a restart could undo a deletion that the receipt has confirmed.
    service.persistedState.requireSaved();
    return receipt.answer;
  });
}

/**
 * Tokens must be hashed here both when stored and when presented, or they would never match.
 */
function fingerprint(token: unknown): string {
  return createHash('sha256').update(String(token)).digest('hex');
}
