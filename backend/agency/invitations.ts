/*
 * Keeps the invitations that agencies send to users and turns an accepted one into an active
 * membership. `invite` stores an invitation for seven days, `viewFor` lists the open ones, and the
 * respond route consumes them. Expired invitations are not removed by a timer; both the list and
 * the route compare `expiresAt` with the clock instead. The records are persisted, and account
 * deletions clear out those that lost their user or agency.
 */
import { randomUUID } from 'node:crypto';
import { day } from '../../contract/durations.ts';
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { ApiError } from '../http/router.ts';
import { phrase, type Text } from '../i18n/phrases.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { type Agencies, requireVersion } from './agencies.ts';

const timeToDecide = 7 * day;
const defaultMessage = phrase('Gostamos das suas lives. Venha conhecer a equipe: temos um lugar para você.');

interface Invitation {
  id: string;
  personId: string;
  agencyId: string;
  message: Text;
  expiresAt: number;
  version: number;
}

/** Invitations from agencies. Answered ones are deleted. */
export class Invitations {
  private readonly all = new Records<Invitation>();

  constructor(
    private readonly service: Service,
    private readonly agencies: Agencies,
  ) {
    const { router, dev, clock, notifications } = service;

    router.on('POST', '/agency/invitations/:id/respond', ({ person, params, body }) => {
      const invitation = this.all.get(params.id!);
      // The response doesn't reveal whether another user has this invitation.
      if (invitation?.personId !== person.id || invitation.expiresAt <= clock.now()) {
        // An unknown id, another user's invitation and an expired one all end in this same error.
        throw new ApiError(404, 'INVITATION_NOT_FOUND', 'Este convite não está mais disponível.');
      }
      requireVersion(invitation, body.version);
      if (body.decision === 'accept') {
        // Only the literal `true` counts as consent. The error leaves the invitation in place, so
        // the user can confirm and accept later.
        if (body.consent !== true) {
          throw new ApiError(422, 'CONSENT_REQUIRED', 'Confirme que a agência poderá acompanhar suas lives.');
        }
        // The membership starts before the invitation is deleted. If starting it throws, the
        // invitation remains and can be answered again.
        agencies.startMembership(person, agencies.get(invitation.agencyId), { status: 'active' });
      } else if (body.decision !== 'decline') {
        throw new ApiError(422, 'INVALID_DECISION', 'Aceite ou recuse o convite.');
      }
      this.all.delete(invitation.id);
      return {};
    });

    dev.on('POST', '/dev/agency-invitation', 'lets an agency invite a user: {person, code, message?}', ({ body }) => {
      const agency = agencies.findByCode(String(body.code));
      if (!agency) throw new ApiError(404, 'AGENCY_NOT_FOUND', 'No agency has this code.');
      const { id } = personNamed(service, body.person);
      // A message that isn't a string becomes `undefined`, which makes `invite` use its default
      // message.
      const invitation = this.invite(id, agency.id, typeof body.message === 'string' ? body.message : undefined);
      notifications.add(id, {
        type: 'agency_invitation',
        title: phrase('{0} convidou você', agency.name),
        body: invitation.message,
        data: { appPath: '/agencia/jornada' },
      });
      return { invitation };
    });

    service.persistRecords('agency invitations', this.all);
    service.onAccountDeletion((personId) => {
      // `Agencies` has already dissolved the agencies of a deleted owner.
      for (const { id, ...invitation } of this.all.values()) {
        // Covers both sides of an invitation: the invited user is gone, or the agency no longer
        // exists. `viewFor` looks up the name of each agency, so none may be left without one.
        if (invitation.personId === personId || !agencies.byId.has(invitation.agencyId)) this.all.delete(id);
      }
    });
  }

  /** Replaces an earlier invitation by the same agency. */
  invite(personId: string, agencyId: string, message: Text = defaultMessage): Invitation {
    // Keeps at most one invitation per user and agency. The new one has another id, so an answer
    // to the old one gets a 404.
    for (const old of this.all.values()) {
      if (old.personId === personId && old.agencyId === agencyId) this.all.delete(old.id);
    }
    const expiresAt = this.service.clock.now() + timeToDecide;
    const invitation = { id: randomUUID(), personId, agencyId, message, expiresAt, version: 1 };
    this.all.set(invitation.id, invitation);
    return invitation;
  }

  /**
   * All invitations live equally long, so sorting by descending expiry puts the newest first.
   */
  viewFor(personId: string) {
    return [...this.all.values()]
      .filter((invitation) => invitation.personId === personId && invitation.expiresAt > this.service.clock.now())
      .sort((a, b) => b.expiresAt - a.expiresAt)
      .map(({ id, agencyId, message, expiresAt, version }) => ({
        id,
        agency_name: this.agencies.get(agencyId).name,
        message,
        expires_at: new Date(expiresAt).toISOString(),
        version,
      }));
  }
}
