import { failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { Latest } from '../../toolkit/latest.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { type PayoutMethod, type PayoutSnapshot, readPayouts } from './payout_answer.ts';
import { checkLimits, coinAmount, InputProblem, isMoreThan, recipientOf, withdrawalCents } from './payout_rules.ts';
import { type Payout, signatureOf } from './same_payout.ts';
import { PayoutKeys } from './unanswered_payouts.ts';

export type PayoutTab = 'convert' | 'withdraw' | 'history';

const emptyFields = { coins: '', dollars: '', name: '', key: '' };
export type PayoutFields = typeof emptyFields;

/** The earnings of whoever is signed in, and how they become dollars and money. */
export class Payouts extends Notifier {
  snapshot: PayoutSnapshot | undefined;
  /** What went wrong last, ready to be shown. */
  error: string | undefined;
  /** Something is loaded or sent. */
  busy: boolean;
  tab: PayoutTab = 'convert';
  /** The amount that was chosen, in cents, while it is said where it goes. */
  chosenCents: string | undefined;
  method: PayoutMethod = 'pix';
  fields: Readonly<PayoutFields> = emptyFields;

  private owner: string | undefined;
  private keys: PayoutKeys | undefined;
  /** The payout that failed last, as long as it stands in the fields. */
  private failed: Payout | undefined;
  private asking = false;
  private disposed = false;
  private readonly work = new Latest();
  private stopFollowing: (() => void) | undefined;

  constructor(
    private readonly session: SessionController,
    private readonly keysOf = (userId: string) => new PayoutKeys(session.api.base, userId),
  ) {
    super();
    this.busy = session.owner !== undefined;
  }

  start(): void {
    this.stopFollowing = this.session.addListener(() => this.follow());
    this.follow();
  }

  async load(): Promise<void> {
    await this.run(async (isCurrent) => {
      const snapshot = await this.readNewest();
      if (!isCurrent()) return;
      this.take(snapshot);
      const arrived = this.keys?.settleListed(snapshot).map(signatureOf) ?? [];
      if (this.failed && arrived.includes(signatureOf(this.failed))) this.finish(this.failed);
    });
  }

  show(tab: PayoutTab): void {
    this.tab = tab;
    this.chosenCents = undefined;
    this.error = undefined;
    this.notify();
  }

  edit(field: keyof PayoutFields, text: string): void {
    this.fields = { ...this.fields, [field]: text };
    this.failed = undefined;
    this.notify();
  }

  /** More was typed than the service has said that there is: nothing goes on with that, and its field says so. */
  isTooMuch(field: 'coins' | 'dollars'): boolean {
    const { coins, available } = this.snapshot ?? {};
    return isMoreThan(field === 'coins' ? coins : available, this.fields[field]);
  }

  chooseMethod(method: PayoutMethod): void {
    this.method = method;
    this.notify();
  }

  /** Goes on from the amount to whom it is for. */
  chooseAmount(): void {
    if (this.isTooMuch('dollars')) return;
    this.chosenCents = this.checked((snapshot) => {
      const cents = withdrawalCents(this.fields.dollars);
      checkLimits(cents, snapshot);
      return cents;
    });
    if (this.chosenCents !== undefined) this.error = undefined;
    this.notify();
  }

  changeAmount(): void {
    this.chosenCents = undefined;
    this.notify();
  }

  /** Sends what stands in the fields, once the person has agreed to exactly that. */
  async submit(kind: Payout['kind'], ask: (payout: Payout) => Promise<boolean | undefined>): Promise<void> {
    if (this.busy || this.asking || !this.snapshot || (kind === 'conversion' && this.isTooMuch('coins'))) return;
    const payout = this.checked((snapshot) => this.payoutOf(kind, snapshot));
    this.notify();
    if (!payout) return;
    const { owner } = this.session;
    this.asking = true;
    const agreed = await ask(payout).finally(() => {
      this.asking = false;
    });
    if (agreed === true && !this.disposed && this.session.owner === owner) await this.send(payout);
  }

  dispose(): void {
    this.disposed = true;
    this.stopFollowing?.();
    this.work.end();
    this.clearListeners();
  }

  /** Nothing of one person stays for the next. */
  private follow(): void {
    const { owner, user } = this.session;
    if (owner === this.owner) return;
    this.owner = owner;
    this.work.end();
    this.keys = user && this.keysOf(user.id);
    this.snapshot = undefined;
    this.error = undefined;
    this.chosenCents = undefined;
    this.method = 'pix';
    this.fields = emptyFields;
    this.failed = undefined;
    this.busy = false;
    this.notify();
    if (owner !== undefined) void this.load();
  }

  private async readNewest(): Promise<PayoutSnapshot> {
    return readPayouts(await this.session.api.request('GET', '/wallet/withdrawals'));
  }

  private async send(payout: Payout): Promise<void> {
    const { keys, session } = this;
    if (!keys) return;
    this.failed = payout;
    await this.run(async (isCurrent) => {
      const requestKey = await keys.keyFor(payout, () => this.readNewest());
      if (!isCurrent()) return;
      const answer = await session.api.request('POST', payout.path, { body: { ...payout.body, requestKey } });
      // Whoever left before may be back, see the balance from before and ask again: that is the same one until it is listed.
      if (!isCurrent()) return;
      void keys.settle(payout);
      this.take(readPayouts(answer));
      this.finish(payout);
    });
  }

  /** One piece of work at a time shows its outcome: a newer one, or a newer session, outdates it. */
  private async run(work: (isCurrent: () => boolean) => Promise<void>): Promise<void> {
    const { api } = this.session;
    const { sessionGeneration } = api;
    const isLatest = this.work.begin();
    const isCurrent = () => isLatest() && api.sessionGeneration === sessionGeneration;
    this.busy = true;
    this.error = undefined;
    this.notify();
    try {
      await work(isCurrent);
    } catch (error) {
      if (isCurrent()) this.error = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
    }
    if (!isCurrent()) return;
    this.busy = false;
    this.notify();
  }

  private take(snapshot: PayoutSnapshot): void {
    this.snapshot = snapshot;
    const [first] = snapshot.methods;
    if (first && !snapshot.methods.includes(this.method)) this.method = first;
  }

  /** The payout is done, and said to be: its fields are empty, and what came of it is in sight. */
  private finish({ kind }: Payout): void {
    this.failed = undefined;
    this.chosenCents = undefined;
    if (kind === 'conversion') {
      showSnackBar(tr('Conversão concluída.'));
      this.fields = { ...this.fields, coins: '' };
      this.tab = 'withdraw';
    } else {
      showSnackBar(tr('Saque solicitado.'));
      this.fields = { ...this.fields, name: '', key: '' };
      this.tab = 'history';
    }
  }

  private payoutOf(kind: Payout['kind'], { revision }: PayoutSnapshot): Payout {
    const { coins, dollars } = this.fields;
    if (kind === 'conversion') return { kind, path: '/wallet/convert', body: { amount: coinAmount(coins) } };
    const amountCents = withdrawalCents(dollars);
    const recipient = recipientOf(this.fields, this.method);
    return { kind, path: '/wallet/withdrawals', body: { amountCents, method: this.method, recipient, revision } };
  }

  /** Gives nothing where what was typed can't be used, and says why. */
  private checked<T>(read: (snapshot: PayoutSnapshot) => T): T | undefined {
    if (!this.snapshot) return undefined;
    try {
      return read(this.snapshot);
    } catch (error) {
      this.error = error instanceof InputProblem ? error.message : tr('Confira o valor informado.');
      return undefined;
    }
  }
}
