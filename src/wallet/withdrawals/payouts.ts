import { failureText } from '../../data/api_failure.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { tr } from '../../i18n/locale.ts';
import { isShownOnPage, outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { Notifier, ValueNotifier } from '../../toolkit/notifier.ts';
import { pause } from '../../toolkit/pause.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure } from '../../toolkit/step_log.ts';
import { isRepeated, markInFlight, maxTransitTime, pollInterval } from '../idempotency_keys.ts';
import { isListed, PayoutKeys, type StoredPayout } from './payout_keys.ts';
import { type PayoutMethod, type PayoutSnapshot, readPayouts } from './payout_response.ts';
import { checkLimits, coinAmount, InputProblem, isMoreThan, recipientOf, withdrawalCents } from './payout_rules.ts';
import { type Payout, signatureOf } from './same_payout.ts';

export type PayoutTab = 'convert' | 'withdraw' | 'history';

const emptyFields = { coins: '', dollars: '', name: '', key: '' };
export type PayoutFields = typeof emptyFields;

/** Source texts. */
const successes = { conversion: 'Conversão concluída.', withdrawal: 'Saque solicitado.' };
/** Prefixes for messages that appear on another page. */
const names = { conversion: 'Conversões', withdrawal: 'Saques' };
const failure = 'Não foi possível concluir. Tente novamente.';

/** Changes when a payout ends after its page was left. An open withdrawals page then reloads. */
const endedUnseen = new ValueNotifier(0);

/** The signed-in user's earnings, and the form that converts and withdraws them. */
export class Payouts extends Notifier {
  snapshot: PayoutSnapshot | undefined;
  /** The last error, translated. */
  error: string | undefined;
  /** Something is being loaded or sent. */
  busy: boolean;
  tab: PayoutTab = 'convert';
  /** The chosen amount in cents, while the user enters the recipient. */
  chosenCents: string | undefined;
  method: PayoutMethod = 'pix';
  fields: Readonly<PayoutFields> = emptyFields;

  private owner: string | undefined;
  private keys: PayoutKeys | undefined;
  /** The payout that was sent last, until it succeeds or a field changes. */
  private failed: Payout | undefined;
  /** True from the confirmation dialog until the payout has ended. */
  private submitting = false;
  private disposed = false;
  private readonly work = new StaleGuard();
  private cleanups: ReadonlyArray<() => void> = [];

  constructor(
    private readonly session: SessionController,
    private readonly keysOf = (userId: string) => new PayoutKeys(session.api.base, userId),
  ) {
    super();
    this.busy = session.owner !== undefined;
  }

  start(): void {
    this.cleanups = [
      this.session.subscribe(() => this.follow()),
      endedUnseen.subscribe(() => {
        if (!this.submitting) void this.load();
      }),
    ];
    this.follow();
  }

  async load(): Promise<void> {
    await this.run(async (isCurrent) => {
      const snapshot = await this.readNewest();
      if (isCurrent()) this.showSnapshot(snapshot);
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

  /** The typed amount exceeds the known balance. The field shows an error, and the form can't be submitted. */
  isTooMuch(field: 'coins' | 'dollars'): boolean {
    const { coins, available, mayRequest } = this.snapshot ?? {};
    // After a withdrawal, the field keeps its amount, but the form is disabled until the next period.
    if (field === 'dollars' && !mayRequest) return false;
    return isMoreThan(field === 'coins' ? coins : available, this.fields[field]);
  }

  chooseMethod(method: PayoutMethod): void {
    this.method = method;
    this.notify();
  }

  /** Continues from the amount to the recipient. */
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

  /** Sends what the fields contain, after the user has confirmed exactly that. */
  async submit(kind: Payout['kind'], ask: (payout: Payout) => Promise<boolean | undefined>): Promise<void> {
    if (this.busy || this.submitting || !this.snapshot || (kind === 'conversion' && this.isTooMuch('coins'))) return;
    const payout = this.checked((snapshot) => this.payoutOf(kind, snapshot));
    this.notify();
    if (!payout) return;
    const { owner } = this.session;
    const ended = endedUnseen.value;
    this.submitting = true;
    try {
      const agreed = await ask(payout);
      if (this.disposed || this.session.owner !== owner) return;
      if (agreed === true) await this.send(payout);
      else if (endedUnseen.value !== ended) void this.load();
    } finally {
      this.submitting = false;
    }
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.cleanups) end();
    this.work.end();
    this.clearListeners();
  }

  /** Resets everything when another user signs in. */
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
    const { keys } = this;
    if (!keys || owner === undefined) return;
    // Read first, because loading deletes the keys of payouts that have taken effect.
    Promise.all([keys.findOrphaned(), this.load()])
      .then(([left]) => this.pollOrphaned(keys, left))
      .catch(logFailure('payouts: stored requests not read'));
  }

  /**
   * A payout that was sent just before a reload may only take effect now. Polls for it, reports it and updates the
   * balance.
   */
  private async pollOrphaned(keys: PayoutKeys, sentBefore: readonly StoredPayout[]): Promise<void> {
    /** False after the page is closed, and after every change of the session. */
    const isCurrent = () => !this.disposed && this.keys === keys;
    let left = sentBefore;
    while (isCurrent()) {
      left = left.filter((key) => !isRepeated(key) && Date.now() - key.at < maxTransitTime);
      const arrived = left.filter(isListed(this.snapshot));
      for (const { payout } of arrived) showSnackBar(tr(successes[payout.kind]));
      left = left.filter((key) => !arrived.includes(key));
      if (left.length === 0) return;
      await pause(pollInterval);
      if (isCurrent() && !this.busy && !this.submitting) await this.refresh();
    }
  }

  /** For polling: the form stays enabled meanwhile, and errors aren't shown. */
  private async refresh(): Promise<void> {
    const isCurrent = this.work.watch();
    const snapshot = await this.readNewest().catch(() => undefined);
    if (!snapshot || !isCurrent()) return;
    this.showSnapshot(snapshot);
    this.notify();
  }

  private showSnapshot(snapshot: PayoutSnapshot): void {
    this.acceptSnapshot(snapshot);
    const arrived = this.keys?.settleListed(snapshot) ?? [];
    if (this.failed && arrived.includes(signatureOf(this.failed))) this.finish(this.failed);
  }

  private async readNewest(): Promise<PayoutSnapshot> {
    return readPayouts(await this.session.api.request('GET', '/wallet/withdrawals'));
  }

  /** Continues when the page is left, because the user has confirmed the payout. */
  private async send(payout: Payout): Promise<void> {
    const { keys, session } = this;
    if (!keys) return;
    const { owner } = session;
    const showOutcome = outcomeSnackBar(session.api);
    this.failed = payout;
    await this.run(async (isCurrent) => {
      let snapshot: PayoutSnapshot;
      let requestKey = '';
      try {
        requestKey = await keys.keyFor(payout, () => this.readNewest());
        if (session.owner !== owner) return;
        const body = { ...payout.body, requestKey };
        snapshot = readPayouts(
          await markInFlight(requestKey, () => session.api.request('POST', payout.path, { body })),
        );
      } catch (error) {
        // Only the response may have been lost.
        const isLost = !isFinalRefusal(error) && session.owner === owner;
        const listed = isLost ? await this.readNewest().catch(() => undefined) : undefined;
        if (!listed || !keys.settleListed(listed).includes(signatureOf(payout))) {
          if (!isShownOnPage(this)) showOutcome(`${tr(names[payout.kind])}: ${failureText(error, tr(failure))}`);
          throw error;
        }
        snapshot = listed;
      }
      if (isCurrent()) {
        keys.settle(requestKey);
        this.acceptSnapshot(snapshot);
        this.finish(payout);
      } else {
        // The key is kept: if the user returns, still sees the old balance and repeats the payout, it must not be
        // executed twice.
        showOutcome(tr(successes[payout.kind]));
        if (session.owner === owner) void keys.markReported(requestKey);
        endedUnseen.value++;
      }
    });
  }

  /** Only the latest call updates the state, and only in the same session. */
  private async run(work: (isCurrent: () => boolean) => Promise<void>): Promise<void> {
    const isSameSession = this.session.api.watchSession();
    const isLatest = this.work.begin();
    const isCurrent = () => isLatest() && isSameSession();
    this.busy = true;
    this.error = undefined;
    this.notify();
    try {
      await work(isCurrent);
    } catch (error) {
      if (isCurrent()) this.error = failureText(error, tr(failure));
    }
    if (!isCurrent()) return;
    this.busy = false;
    this.notify();
  }

  private acceptSnapshot(snapshot: PayoutSnapshot): void {
    this.snapshot = snapshot;
    const [first] = snapshot.methods;
    if (first && !snapshot.methods.includes(this.method)) this.method = first;
  }

  /** Clears the fields of a completed payout, and shows its result. */
  private finish({ kind }: Payout): void {
    this.failed = undefined;
    this.chosenCents = undefined;
    showSnackBar(tr(successes[kind]));
    if (kind === 'conversion') {
      this.fields = { ...this.fields, coins: '' };
      this.tab = 'withdraw';
    } else {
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

  /** Returns undefined if the typed values are invalid, and sets `error`. */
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
