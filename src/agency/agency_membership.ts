import { readDate } from '../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { tr } from '../i18n/locale.ts';

/** A request to join an agency, a current membership, or a past one. */
export interface AgencyMembership {
  /** Used in the paths of requests. */
  id: string;
  /** Sent back unchanged with every request, so that the back-end knows which state the user saw. */
  version: unknown;
  /** `pending` while the agency decides, `active`, or the way it ended. */
  status: string;
  agency: {
    name: string;
    code: string;
    whatsapp: string;
    isSuspended: boolean;
  };
  /** The administration's review of the user's registration; `draft` until the agency has submitted it. */
  platformStatus: string;
  platformReason: string;
  reviewDueAt: Date | undefined;
  hasVideo: boolean;
  /** The agency's reason for the status; may be empty. */
  reason: string;
  /** The user's introduction and contact number for the agency. */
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

/** The text that tells how a membership has ended. */
export function endOf(membership: AgencyMembership): string {
  return `${membership.agency.name}: ${statusOf(membership)}`;
}
