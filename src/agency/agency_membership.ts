import { readDate } from '../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { tr } from '../i18n/locale.ts';

/** Somebody's place in an agency: asked for, held or over. */
export interface AgencyMembership {
  /** For the paths of requests. */
  id: string;
  /** Goes back with a request as it came: the service knows by it what the person saw. */
  version: unknown;
  /** `pending` while the agency decides; `active`; or how it ended. */
  status: string;
  agency: {
    name: string;
    code: string;
    whatsapp: string;
    isSuspended: boolean;
  };
  /** How far the administration is with the person's registration: `draft` until the agency has forwarded it. */
  platformStatus: string;
  platformReason: string;
  reviewDueAt: Date | undefined;
  hasVideo: boolean;
  /** Why it is as it is, in the agency's words; empty without any. */
  reason: string;
  /** What the person wrote of themselves, and how the agency reaches them. */
  message: string;
  whatsapp: string;
}

export function readMembership(json: JsonMap): AgencyMembership {
  const agency = jsonMap(json.agency);
  return {
    id: jsonText(json.id) ?? '',
    version: json.version,
    status: jsonText(json.status) ?? '',
    agency: {
      name: jsonText(agency.name) ?? '',
      code: jsonText(agency.code) ?? '',
      whatsapp: jsonText(agency.whatsapp) ?? '',
      isSuspended: agency.status === 'suspended',
    },
    platformStatus: jsonText(json.platformStatus) ?? 'draft',
    platformReason: jsonText(json.platformReason) ?? '',
    reviewDueAt: readDate(json.reviewDueAt),
    hasVideo: json.hasVideo === true,
    reason: jsonText(json.reason) ?? '',
    message: jsonText(json.message) ?? '',
    whatsapp: jsonText(json.whatsapp) ?? '',
  };
}

/** Source texts. */
const statuses: Record<string, string> = {
  pending: 'Em análise',
  active: 'Na equipe',
  rejected: 'Recusada',
  cancelled: 'Cancelada',
  left: 'Você saiu',
  removed: 'Vínculo encerrado',
};

export function statusOf({ status }: AgencyMembership): string {
  return tr(lookUp(statuses, status) ?? status);
}

/** How a membership has ended. */
export function endOf(membership: AgencyMembership): string {
  return `${membership.agency.name}: ${statusOf(membership)}`;
}
