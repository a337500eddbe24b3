import type { OrvikApi } from '../../data/api.ts';
import { connectionFailure, failureText } from '../../data/api_failure.ts';
import { ServerState } from '../../data/server_state.ts';
import { tr } from '../../i18n/locale.ts';
import { isShownOnPage, outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { type AgendaItem, type Invitation, readWorkSummary, type WorkSummary } from './journey_response.ts';

/** The user's invitations, appointments, goals and tickets with agencies, and the requests to answer them. */
export class AgencyWork extends ServerState<WorkSummary> {
  /** A request is in flight. Only one runs at a time. */
  busy = false;
  protected override readonly keepsFailure = true;
  private readonly showOutcome: ReturnType<typeof outcomeSnackBar>;

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível concluir. Tente novamente.'));
    this.showOutcome = outcomeSnackBar(api);
  }

  get summary(): WorkSummary | undefined {
    return this.value;
  }

  async respond({ id, version }: AgendaItem, status: 'accepted' | 'declined' | 'completed'): Promise<void> {
    await this.act(`/agency/agenda/${encodeURIComponent(id)}/respond`, { status, version }, ({ agenda }) =>
      agenda.some((item) => item.id === id && item.status === status),
    );
  }

  /** Accepting sends the consent that the user has given in the dialog. */
  async decide({ id, version, agency }: Invitation, decision: 'accept' | 'decline'): Promise<void> {
    const consent = decision === 'accept' ? { consent: true } : {};
    const showOutcome = outcomeSnackBar(this.api, this);
    const done = await this.act(
      `/agency/invitations/${encodeURIComponent(id)}/respond`,
      { decision, version, ...consent },
      ({ invitations, membership }) => {
        const hasJoined = membership?.agency === agency;
        return decision === 'accept'
          ? hasJoined
          : !hasJoined && !invitations.some((invitation) => invitation.id === id);
      },
    );
    if (done && decision === 'accept') showOutcome(`${agency}: ${tr('Na equipe')}`);
  }

  /**
   * Opens a ticket with the agency. Returns whether it exists. For a retry, `before` has the IDs of the tickets before
   * the first attempt, so that an unconfirmed ticket isn't opened twice.
   */
  openTicket(
    agencyId: string,
    { subject, text }: { subject: string; text: string },
    before?: readonly string[],
  ): Promise<boolean> {
    const known = new Set(before ?? this.summary?.tickets.map(({ id }) => id));
    return this.act(
      '/agency/support',
      { agencyId, subject, text },
      ({ tickets }) => tickets.some((ticket) => ticket.subject === subject && !known.has(ticket.id)),
      { isRepeated: before !== undefined },
    );
  }

  /**
   * Sends a change and loads again. Returns whether it took effect. Cancels a running load, whose response would be
   * stale.
   */
  private async act(
    path: string,
    body: object,
    isDone: (summary: WorkSummary) => boolean,
    { isRepeated = false } = {},
  ): Promise<boolean> {
    if (this.busy) return false;
    this.busy = true;
    this.cancelLoad();
    this.notify();
    let done = true;
    try {
      const isThere = isRepeated && isDone(await this.read());
      // Another user may have signed in during `read()`.
      if (!isThere && this.isSameSession()) await this.api.request('POST', path, { body: { ...body } });
      await this.load();
    } catch (error) {
      done = await this.checkOutcome(error, isDone);
    }
    this.busy = false;
    this.notify();
    return done;
  }

  /**
   * Checks whether a failed request took effect all the same, because a retry would then be refused. Keeps the cards if
   * the check fails too.
   */
  private async checkOutcome(error: unknown, isDone: (summary: WorkSummary) => boolean): Promise<boolean> {
    const summary = this.isSameSession() ? await this.read().catch(() => undefined) : undefined;
    if (summary && this.isSameSession()) this.accept(summary);
    const done = summary !== undefined && isDone(summary);
    if (!done) this.showFailure(error);
    return done;
  }

  private showFailure(error: unknown): void {
    const failure = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
    this.showOutcome(isShownOnPage(this) ? failure : `${tr('Minha jornada na agência')}: ${failure}`);
  }

  protected async read(): Promise<WorkSummary> {
    return readWorkSummary(await this.api.request('GET', '/agency/my-work'));
  }
}
