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

/** The user's application to found an agency. Throws if it lacks a field that pages show. */
export class AgencyApplication {
  readonly status: string;
  readonly kind: string;
  readonly name: string;
  readonly version: number;
  readonly reviewReason: string;
  /** When the application was sent. */
  readonly createdAt: Date | undefined;

  constructor(readonly json: JsonMap) {
    const version = json.version ?? 1;
    if (!Number.isInteger(version)) throw new TypeError('version must be a whole number');
    this.version = version as number;
    this.status = requiredText(json, 'status');
    this.kind = requiredText(json, 'kind');
    this.name = requiredText(json, 'name');
    this.reviewReason = textOrNothing(json.reviewReason, 'reviewReason') ?? '';
    this.createdAt = readDate(json.createdAt);
  }

  get canSubmit(): boolean {
    return ['changes_requested', 'rejected', 'cancelled'].includes(this.status);
  }

  get statusLabel(): string {
    return tr(this.statusText);
  }

  /** The source text of the label. */
  get statusText(): string {
    return lookUp(applicationLabels, this.status) ?? 'Acompanhamento';
  }
}

/** Loads the user's application; `undefined` if there has never been one. */
export async function loadApplication(api: OrvikApi): Promise<AgencyApplication | undefined> {
  const { application } = await api.request('GET', '/agency/applications/me');
  return application == null ? undefined : new AgencyApplication(requiredMap(application, 'application'));
}
