import { randomInt, randomUUID } from 'node:crypto';
import { Emitter } from '../emitter.ts';
import { ApiError } from '../http/router.ts';
import type { Text } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';

export interface Agency {
  id: string;
  /** Streamers find the agency by this code. */
  code: string;
  name: string;
  country: string;
  description: string;
  ownerId: string;
  whatsapp: string | null;
  recruiting: boolean;
  suspended: boolean;
  /** Whether the owner has confirmed an authenticator. Until then they can't see their team. */
  isSecured: boolean;
}

export type MembershipStatus = 'pending' | 'active' | 'rejected' | 'cancelled' | 'left' | 'removed';
export type RegistrationStatus = 'draft' | 'submitted' | 'changes_requested' | 'approved' | 'rejected';

export interface Membership {
  id: string;
  personId: string;
  agencyId: string;
  /** Goes up with every change. */
  version: number;
  status: MembershipStatus;
  /** The agency's explanation; may be empty. */
  reason: Text;
  message: string;
  whatsapp: string;
  hasVideo: boolean;
  /** The administration's review of the streamer's registration. */
  platformStatus: RegistrationStatus;
  platformReason: Text;
  reviewDueAt: string | null;
  /** The time of the last change. */
  changedAt: number;
  /** When the membership became active. Lives since then count for the agency. */
  joinedAt?: number;
}

const maxPastMemberships = 40;

/** Agencies and their members. A user can belong or apply to one agency at a time. */
export class Agencies {
  readonly byId = new Records<Agency>();
  readonly memberships = new Records<Membership>();
  /** Emitted whenever a membership starts or changes, and for all memberships after a restart. */
  readonly membershipChanged = new Emitter<[membership: Membership]>();

  constructor(private readonly service: Service) {
    service.persistRecords('agencies', this.byId);
    service.persistRecords('agency memberships', this.memberships, {
      restore: (memberships) => {
        this.memberships.replace(memberships);
        for (const membership of memberships.values()) this.membershipChanged.emit(membership);
      },
    });
    service.onAccountDeletion((personId) => {
      for (const { id, ownerId } of this.byId.values()) if (ownerId === personId) this.dissolve(id);
      for (const { id } of this.of(personId)) this.memberships.delete(id);
    });
  }

  get(id: string): Agency {
    return this.byId.get(id)!;
  }

  findByCode(code: string): Agency | undefined {
    return [...this.byId.values()].find((agency) => agency.code === code);
  }

  ownedBy(personId: string): Agency | undefined {
    return [...this.byId.values()].find(({ ownerId }) => ownerId === personId);
  }

  /** Returns the user's own agency, or throws. */
  requireOwnedBy(personId: string): Agency {
    const agency = this.ownedBy(personId);
    if (!agency) throw new ApiError(403, 'AGENCY_REQUIRED', 'Sua conta ainda não administra uma agência.');
    return agency;
  }

  create(agency: Omit<Agency, 'id' | 'code' | 'suspended' | 'recruiting' | 'isSecured'>): Agency {
    let code = '';
    do code = `${randomInt(100_000, 1_000_000)}`;
    while (this.findByCode(code));
    const founded = { ...agency, id: randomUUID(), code, suspended: false, recruiting: true, isSecured: false };
    this.byId.set(founded.id, founded);
    return founded;
  }

  /** The user's pending or active membership. */
  currentOf(personId: string): Membership | undefined {
    return this.of(personId).find(isCurrent);
  }

  /** The user's active membership. */
  activeOf(personId: string): Membership | undefined {
    return this.of(personId).find(({ status }) => status === 'active');
  }

  /** The agency badge that other users see. */
  badgeOf(personId: string) {
    const owned = this.ownedBy(personId);
    const agency = owned ?? this.byId.get(this.activeOf(personId)?.agencyId ?? '');
    return agency ? { name: agency.name, code: agency.code, role: owned ? 'owner' : 'streamer' } : null;
  }

  /** Ended memberships, newest first. */
  pastOf(personId: string): Membership[] {
    return this.of(personId)
      .filter((membership) => !isCurrent(membership))
      .sort((a, b) => b.changedAt - a.changedAt);
  }

  membersOf(agencyId: string): Membership[] {
    return [...this.memberships.values()].filter((membership) => membership.agencyId === agencyId);
  }

  /** Starts a membership: `pending` until the agency decides, `active` after an invitation. */
  startMembership(
    person: Person,
    agency: Agency,
    { status, message = '', whatsapp = '' }: { status: 'pending' | 'active'; message?: string; whatsapp?: string },
  ): Membership {
    if (this.currentOf(person.id)) {
      throw new ApiError(409, 'AGENCY_MEMBERSHIP_EXISTS', 'Você já participa de uma agência ou aguarda uma resposta.');
    }
    if (this.ownedBy(person.id)) {
      throw new ApiError(409, 'AGENCY_OWNER', 'Quem administra uma agência não pode participar de outra.');
    }
    if (agency.suspended) throw new ApiError(409, 'AGENCY_SUSPENDED', 'Esta agência está temporariamente suspensa.');
    const membership: Membership = {
      id: randomUUID(),
      personId: person.id,
      agencyId: agency.id,
      version: 0,
      status,
      reason: '',
      message,
      whatsapp,
      hasVideo: false,
      platformStatus: 'draft',
      platformReason: '',
      reviewDueAt: null,
      changedAt: 0,
    };
    this.memberships.set(membership.id, membership);
    this.change(membership, {});
    for (const { id } of this.pastOf(person.id).slice(maxPastMemberships)) this.memberships.delete(id);
    return membership;
  }

  /** Returns the user's current membership. Throws if it has changed since the given version. */
  requireMembership(person: Person, id: string, version: unknown): Membership {
    const membership = this.memberships.get(id);
    // The response doesn't reveal whether another user has this membership.
    if (membership?.personId !== person.id) {
      throw new ApiError(404, 'AGENCY_MEMBERSHIP_NOT_FOUND', 'Não encontramos este vínculo.');
    }
    if (!isCurrent(membership)) throw new ApiError(409, 'AGENCY_MEMBERSHIP_ENDED', 'Este vínculo já terminou.');
    requireVersion(membership, version);
    return membership;
  }

  /** Adds the video presentation, which has been checked. The agency forwards it for review later. */
  addPresentation(membership: Membership, { message, whatsapp }: { message: string; whatsapp: string }): void {
    if (membership.platformStatus !== 'draft' && membership.platformStatus !== 'changes_requested') {
      throw new ApiError(409, 'AGENCY_PRESENTATION_SENT', 'Sua apresentação já foi encaminhada para análise.');
    }
    this.change(membership, { message, whatsapp, hasVideo: true, platformStatus: 'draft', platformReason: '' });
  }

  change(membership: Membership, changes: Partial<Membership>): void {
    const now = this.service.clock.now();
    Object.assign(membership, changes, { version: membership.version + 1, changedAt: now });
    if (membership.status === 'active') membership.joinedAt ??= now;
    this.memberships.touch(membership.id);
    this.membershipChanged.emit(membership);
  }

  private dissolve(agencyId: string): void {
    for (const { id } of this.membersOf(agencyId)) this.memberships.delete(id);
    this.byId.delete(agencyId);
  }

  private of(personId: string): Membership[] {
    return [...this.memberships.values()].filter((membership) => membership.personId === personId);
  }
}

export const isCurrent = ({ status }: Membership) => status === 'pending' || status === 'active';

/** Refuses a decision that is based on a stale version. */
export function requireVersion(record: { version: number }, version: unknown): void {
  if (version === record.version) return;
  throw new ApiError(409, 'STALE_VERSION', 'As informações mudaram enquanto você decidia. Confira e tente novamente.');
}
