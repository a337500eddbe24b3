import type { OrvikApi } from '../data/api.ts';
import { ApiFailure, failureText } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { tr } from '../i18n/locale.ts';
import { isSeen, tellerOf } from '../session/telling_outcomes.ts';
import { Latest } from '../toolkit/latest.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { type AgencyMembership, endOf, readMembership } from './agency_membership.ts';
import { type AgencyApplication, loadApplication } from './founding/founding_application.ts';

/** The agency that somebody runs, and its team in figures as the service writes them. */
export interface OwnAgency {
  name: string;
  code: string;
  isSuspended: boolean;
  members: string;
  pending: string;
  diamonds: string;
}

/** All that the hub shows; it is replaced as a whole. */
interface Standing {
  application: AgencyApplication | undefined;
  current: AgencyMembership | undefined;
  history: readonly AgencyMembership[];
  /** Only for owners, once they have confirmed their authenticator in the portal. */
  agency: OwnAgency | undefined;
}

const needsAuthenticator = ['MFA_SETUP_REQUIRED', 'MFA_REQUIRED'];

/** Where the signed-in person stands with agencies, and the ways out of it. */
export class AgencyHub extends Notifier {
  standing: Standing | undefined;
  /** A load is under way; at most one shows what it brings. */
  loading = false;
  /** An application is being cancelled, or a membership ended. */
  busy = false;
  /** What became of the membership that the person has just ended. */
  ended: AgencyMembership | undefined;
  /** Why the last load failed. */
  error: string | undefined;
  private readonly loads = new Latest();
  private disposed = false;

  constructor(private readonly api: OrvikApi) {
    super();
  }

  /** `quiet` leaves an error in sight until there is an answer. */
  async load({ quiet = false } = {}): Promise<void> {
    if (!this.loading && !this.disposed) await this.loadAnew(quiet);
  }

  async cancelApplication(): Promise<void> {
    const version = this.standing?.application?.version;
    if (version === undefined) return;
    const tell = tellerOf(this.api);
    const isCancelled = ({ application }: Standing) => application?.status === 'cancelled';
    const isDone = await this.change('/agency/applications/cancel', version, isCancelled);
    if (isDone && !isSeen(this)) tell(tr('Solicitação cancelada'));
  }

  /** Takes back a request to join, or leaves the agency. */
  async endMembership(): Promise<void> {
    const { current } = this.standing ?? {};
    if (!current) return;
    const tell = tellerOf(this.api);
    const path = `/agency/membership/${encodeURIComponent(current.id)}/end`;
    await this.change(path, current.version, (standing) => standing.current?.id !== current.id);
    this.ended = this.standing?.history.find(({ id }) => id === current.id);
    if (this.ended && !isSeen(this)) tell(endOf(this.ended));
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    this.loads.end();
    this.clearListeners();
  }

  /**
   * Loads again in any case: what was refused may have changed elsewhere. A load from before would show the old state.
   * Tells whether it is done.
   */
  private async change(path: string, version: unknown, isDone: (standing: Standing) => boolean): Promise<boolean> {
    if (this.busy || this.disposed) return false;
    const tell = tellerOf(this.api);
    const { current, application } = this.standing ?? {};
    const name = current?.agency.name ?? application?.name;
    const say = (error: unknown) => {
      const failure = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
      tell(isSeen(this) ? failure : `${name}: ${failure}`);
    };
    this.busy = true;
    this.notify();
    let unanswered: unknown;
    let isRefused = false;
    try {
      await this.api.request('POST', path, { body: { version } });
    } catch (error) {
      isRefused = isFinalRefusal(error);
      if (isRefused) say(error);
      else unanswered = error;
    }
    await this.loadAnew(true);
    // It may have taken effect all the same.
    const hasFailed = isRefused || (unanswered !== undefined && !isDone(this.standing!));
    if (hasFailed && !isRefused) say(unanswered);
    this.busy = false;
    this.notify();
    return !hasFailed;
  }

  private async loadAnew(quiet: boolean): Promise<void> {
    const isCurrent = this.loads.begin();
    this.loading = true;
    if (!quiet) this.error = undefined;
    this.notify();
    try {
      const standing = await this.read();
      if (!isCurrent()) return;
      this.standing = standing;
      this.error = undefined;
    } catch (error) {
      if (!isCurrent()) return;
      this.error = failureText(error, tr('Não foi possível consultar sua solicitação.'));
    }
    this.loading = false;
    this.notify();
  }

  private async read(): Promise<Standing> {
    const application = await loadApplication(this.api);
    const { current, history } = await this.api.request('GET', '/agency/membership');
    const dashboard = application?.status === 'approved' ? await this.readDashboard() : {};
    return {
      application,
      current: isJsonMap(current) ? readMembership(current) : undefined,
      history: jsonList(history).filter(isJsonMap).map(readMembership),
      agency: isJsonMap(dashboard.agency) ? readAgency(dashboard.agency, jsonMap(dashboard.metrics)) : undefined,
    };
  }

  private async readDashboard(): Promise<JsonMap> {
    try {
      return await this.api.request('GET', '/agency/dashboard');
    } catch (error) {
      if (error instanceof ApiFailure && needsAuthenticator.includes(error.code)) return {};
      throw error;
    }
  }
}

function readAgency({ name, code, status }: JsonMap, { members, pending, diamonds }: JsonMap): OwnAgency {
  return {
    name: jsonText(name) ?? '',
    code: jsonText(code) ?? '',
    isSuspended: status === 'suspended',
    members: jsonText(members) ?? '',
    pending: jsonText(pending) ?? '',
    diamonds: jsonText(diamonds) ?? '',
  };
}
