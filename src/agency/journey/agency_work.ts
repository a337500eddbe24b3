import type { OrvikApi } from '../../data/api.ts';
import { connectionFailure, failureText } from '../../data/api_failure.ts';
import { ServerState } from '../../data/server_state.ts';
import { tr } from '../../i18n/locale.ts';
import { isShownOnPage, outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { type AgendaItem, type Invitation, readWorkSummary, type WorkSummary } from './journey_answer.ts';

/** What the signed-in person has to do with agencies, and their answers to it. */
export class AgencyWork extends ServerState<WorkSummary> {
  /** An answer is on its way; at most one at a time. */
  busy = false;
  private readonly tell: ReturnType<typeof outcomeSnackBar>;

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível concluir. Tente novamente.'));
    this.tell = outcomeSnackBar(api);
  }

  get summary(): WorkSummary | undefined {
    return this.value;
  }

  async respond({ id, version }: AgendaItem, status: 'accepted' | 'declined' | 'completed'): Promise<void> {
    await this.act(`/agency/agenda/${encodeURIComponent(id)}/respond`, { status, version }, ({ agenda }) =>
      agenda.some((item) => item.id === id && item.status === status),
    );
  }

  /** Whoever accepts has agreed to what the agency will see of them. */
  async decide({ id, version, agency }: Invitation, decision: 'accept' | 'decline'): Promise<void> {
    const consent = decision === 'accept' ? { consent: true } : {};
    const tell = outcomeSnackBar(this.api, this);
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
    if (done && decision === 'accept') tell(`${agency}: ${tr('Na equipe')}`);
  }

  /**
   * Opens a ticket with the agency; tells whether it is there. Who has tried before names the tickets `before` that: one
   * that arrived unseen isn't opened twice.
   */
  ask(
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

  /** A load from before would show the old state. */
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
      if (!isThere) await this.api.request('POST', path, { body: { ...body } });
      await this.load();
    } catch (error) {
      done = await this.findOut(error, isDone);
    }
    this.busy = false;
    this.notify();
    return done;
  }

  /**
   * What got no answer may have arrived all the same, and is then refused the next time. The cards stay if that can't be
   * found out.
   */
  private async findOut(error: unknown, isDone: (summary: WorkSummary) => boolean): Promise<boolean> {
    const summary = this.isSameSession() ? await this.read().catch(() => undefined) : undefined;
    if (summary && this.isSameSession()) this.accept(summary);
    const done = summary !== undefined && isDone(summary);
    if (!done) this.say(error);
    return done;
  }

  private say(error: unknown): void {
    const failure = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
    this.tell(isShownOnPage(this) ? failure : `${tr('Minha jornada na agência')}: ${failure}`);
  }

  protected async read(): Promise<WorkSummary> {
    return readWorkSummary(await this.api.request('GET', '/agency/my-work'));
  }
}
