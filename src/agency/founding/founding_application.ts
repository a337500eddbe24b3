import type { OrvikApi } from '../../data/api.ts';
import { readDate } from '../../data/instant.ts';
import { type JsonMap, requiredMap, requiredText, textOrNothing } from '../../data/json.ts';
import { lookUp } from '../../data/look_up.ts';
import { tr } from '../../i18n/locale.ts';

const applicationLabels: Record<string, string> = {
  pending: 'Em análise',
  approved: 'Agência aprovada',
  changes_requested: 'Ajustes solicitados',
  rejected: 'Não aprovada',
  cancelled: 'Solicitação cancelada',
};

/** The user's application to found an agency. */
export class AgencyApplication {
  constructor(readonly json: JsonMap) {}

  get status(): string {
    return requiredText(this.json, 'status');
  }

  get kind(): string {
    return requiredText(this.json, 'kind');
  }

  get name(): string {
    return requiredText(this.json, 'name');
  }

  get version(): number {
    const version = this.json.version ?? 1;
    if (!Number.isInteger(version)) throw new TypeError('version must be a whole number');
    return version as number;
  }

  get reviewReason(): string {
    return textOrNothing(this.json.reviewReason, 'reviewReason') ?? '';
  }

  /** When the application was sent. */
  get createdAt(): Date | undefined {
    return readDate(this.json.createdAt);
  }

  get canSubmit(): boolean {
    return ['changes_requested', 'rejected', 'cancelled'].includes(this.status);
  }

  get statusLabel(): string {
    return tr(this.statusText);
  }

  /** The source text of the label. */
  get statusText(): string {
    const { status } = this;
    return lookUp(applicationLabels, status) ?? 'Acompanhamento';
  }

  /** Throws if a field that pages show can't be read, because reading it while rendering would break the page. */
  check(): this {
    for (const part of ['status', 'kind', 'name', 'version', 'reviewReason'] as const) void this[part];
    return this;
  }
}

/** Loads the user's application; `undefined` if there has never been one. */
export async function loadApplication(api: OrvikApi): Promise<AgencyApplication | undefined> {
  const { application } = await api.request('GET', '/agency/applications/me');
  return application == null ? undefined : new AgencyApplication(requiredMap(application, 'application')).check();
}

export async function submitApplication(api: OrvikApi, body: JsonMap): Promise<AgencyApplication> {
  const { application } = await api.request('POST', '/agency/applications', { body });
  return new AgencyApplication(requiredMap(application, 'application'));
}
