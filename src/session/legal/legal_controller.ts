import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { SessionController } from '../session_controller.ts';
import { integerOrNone, LegalPublication } from './legal_publication.ts';

/**
 * The published legal documents, and whether the signed-in user has accepted them. Resets the acceptance and loads it
 * again when the session changes.
 */
export class LegalController extends Notifier {
  publication: LegalPublication | undefined;
  loading = false;
  accepting = false;
  /** The back-end requires the user to accept the current publication. */
  required = false;
  acceptedVersion: number | undefined;
  /** The number of the publication to which the acceptance state belongs. */
  publishedVersion: number | undefined;
  /** The last error, translated. */
  error: string | undefined;

  private disposed = false;
  private readonly work = new StaleGuard();
  private owner: string | undefined;
  private readonly unsubscribe: () => void;

  constructor(readonly session: SessionController) {
    super();
    this.unsubscribe = session.subscribe(() => this.sessionChanged());
    this.sessionChanged();
  }

  async refresh(): Promise<void> {
    if (this.disposed) return;
    const isLatest = this.work.begin();
    const owner = this.session.owner;
    const isCurrent = () => isLatest() && owner === this.session.owner;
    this.owner = owner;
    this.loading = true;
    this.error = undefined;
    this.notify();
    try {
      const documents = await this.session.api.request('GET', '/legal/documents', { auth: false });
      if (!isCurrent()) return;
      this.publication = new LegalPublication(documents);
      if (owner === undefined) return;
      const acceptance = await this.session.api.request('GET', '/me/legal-acceptance');
      if (!isCurrent()) return;
      this.required = acceptance.required === true;
      this.acceptedVersion = integerOrNone(acceptance.acceptedVersion);
      this.publishedVersion = integerOrNone(acceptance.publishedVersion);
    } catch (error) {
      if (isLatest()) this.error = failureText(error, tr('Não foi possível carregar os documentos. Tente novamente.'));
    } finally {
      if (isLatest()) {
        this.loading = false;
        this.notify();
      }
    }
  }

  /** Accepts the loaded publication. Returns true only if the back-end confirms it in a second request. */
  async accept(): Promise<boolean> {
    const version = this.publication?.version;
    const owner = this.session.owner;
    if (this.disposed || this.accepting || this.loading || owner === undefined || version === undefined) return false;
    // The acceptance state belongs to another publication than the one on the screen, which the user hasn't read.
    if (this.publishedVersion !== version) return false;

    const isCurrent = this.work.watch();
    const isAccepted = () => !this.required && this.acceptedVersion === version;
    const sameOwner = () => !this.disposed && owner === this.session.owner;
    this.accepting = true;
    this.error = undefined;
    this.notify();
    try {
      await this.session.api.request('POST', '/me/legal-acceptance', { body: { version } });
      if (!sameOwner()) return false;
      // Needed even if another refresh has begun meanwhile: it may have read the state from before the acceptance.
      await this.refresh();
      return sameOwner() && isAccepted();
    } catch (error) {
      if (!isCurrent()) return false;
      // The documents may have changed, or the acceptance was stored and only the response was lost.
      await this.refresh();
      if (!sameOwner()) return false;
      if (isAccepted()) return true;
      this.error =
        error instanceof ApiFailure && error.code === 'LEGAL_VERSION_CHANGED'
          ? tr('Os documentos foram atualizados. Leia a nova versão antes de aceitar.')
          : failureText(error, tr('Não foi possível registrar seu aceite. Tente novamente.'));
      return false;
    } finally {
      if (sameOwner()) {
        this.accepting = false;
        this.notify();
      }
    }
  }

  dispose(): void {
    this.disposed = true;
    this.work.end();
    this.unsubscribe();
    this.clearListeners();
  }

  private sessionChanged(): void {
    const owner = this.session.owner;
    if (owner === this.owner) return;
    this.owner = owner;
    this.work.end();
    this.required = false;
    this.loading = false;
    this.accepting = false;
    this.acceptedVersion = undefined;
    this.publishedVersion = undefined;
    this.error = undefined;
    this.notify();
    if (owner !== undefined) void this.refresh();
  }
}
