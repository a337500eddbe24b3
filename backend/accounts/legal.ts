/*
 * Serves the terms, privacy and deletion texts under one shared version number and remembers, by
 * user id, which version each user accepted last. Acceptance is due whenever the remembered number
 * differs from the current one, so publishing only raises the number and leaves the acceptances as
 * they are. The constructor wires everything to the service: routes, a development hook, saved
 * state and the cleanup after an account is deleted. The version with its date is saved separately
 * from the acceptances.
 */
import { ApiError } from '../http/router.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { deletionPolicy, privacyPolicy, termsOfUse } from './legal_texts.ts';

const hosted = (content: string) => ({ mode: 'hosted', content });

/** The published legal documents, and which version each user has accepted. */
export class Legal {
  /**
   * One number covers all three documents. It is a starting value: `restore` overwrites it with
   * the saved one, so changing it here has no effect where a saved version is restored.
   */
  private version = 3;
  private publishedAt = '2026-11-03T12:00:00.000Z';
  /**
   * A user without an entry has never accepted.
   */
  private readonly accepted = new Records<number>();

  constructor(service: Service) {
    const { router, dev, clock } = service;

    // The answer is built for each request, so a newly published version shows at once.
    router.open('GET', '/legal/documents', () => ({
      version: this.version,
      publishedAt: this.publishedAt,
      settings: {
        documents: { terms: hosted(termsOfUse), privacy: hosted(privacyPolicy), deletion: hosted(deletionPolicy) },
        operatorName: 'Orvik Live, servidor local',
        appName: 'Orvik Live',
        contactEmail: 'privacidade@orvik.test',
        contactAddress: 'Atendimento por e-mail e pela central de ajuda do aplicativo',
        retentionSummary: 'Este servidor guarda os dados apenas nesta máquina, até que seja iniciado do zero.',
        providerSummary: 'Nenhum dado sai deste servidor para terceiros.',
      },
    }));

    router.on('GET', '/me/legal-acceptance', ({ person }) => {
      // JSON leaves out undefined fields, so a missing acceptance becomes null. Null differs from
      // every number, which makes `required` true.
      const acceptedVersion = this.accepted.get(person.id) ?? null;
      return { required: acceptedVersion !== this.version, acceptedVersion, publishedVersion: this.version };
    });

    router.on('POST', '/me/legal-acceptance', ({ person, body }) => {
      // The client must name the version it showed. If 4 is published while somebody reads 3,
      // their request gets the 409 instead of accepting a text they haven't seen. The comparison
      // is strict, so the string "3" is refused too.
      if (body.version !== this.version) {
        throw new ApiError(409, 'LEGAL_VERSION_CHANGED', 'Os documentos foram atualizados. Leia a nova versão.');
      }
      this.accept(person.id);
      return {};
    });

    dev.on('POST', '/dev/legal', 'publishes a new version of the legal documents', () => {
      // Nobody's acceptance is touched: a user stored with 3 gets `required: true` as soon as this
      // becomes 4.
      this.version += 1;
      this.publishedAt = clock.iso();
      return { version: this.version };
    });

    service.persist('legal', {
      read: () => ({ version: this.version, publishedAt: this.publishedAt }),
      restore: ({ version, publishedAt }) => {
        // The saved keys must match the field names, because they are assigned to the instance
        // directly.
        Object.assign(this, { version, publishedAt });
      },
    });
    service.persistRecords('legal acceptances', this.accepted);

    service.onAccountDeletion((personId) => this.accepted.delete(personId));
  }

  /**
   * Records whatever version is current at the time of the call, replacing the earlier one. It
   * checks nothing, so callers must know that the user agreed to that version.
   */
  accept(personId: string): void {
    this.accepted.set(personId, this.version);
  }
}
