import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { jsonText } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { logStep } from '../../toolkit/step_log.ts';

const codeBeginning = 'orvik-pay:v1:';
const unconfirmed = 'Não foi possível confirmar. Tente novamente.';

/** The camera, as far as the approval uses it. */
interface Scanner {
  readonly failure: string | undefined;
  onCodes: ((texts: string[]) => void) | undefined;
  start(): Promise<void>;
  stop(): void;
}

/** Callbacks of the page. */
interface ApprovalSteps {
  /** Resolves to the user's answer, or to undefined if the question was dismissed. */
  ask(serviceName: string): Promise<boolean | undefined>;
  approved(): void;
}

/**
 * Lets a browser recharge this account after the user has scanned its code and agreed. The camera only runs while the
 * page is visible and no code is being handled.
 */
export class AccessApproval extends Notifier {
  /** True while a scanned code is being handled. */
  busy = false;

  private isApproved = false;
  private isVisible = false;
  private disposed = false;
  /** The last code that wasn't approved. It is ignored if it stays in front of the camera. */
  private lastCode: string | undefined;
  private messageSource: string | undefined;

  constructor(
    private readonly api: OrvikApi,
    private readonly scanner: Scanner,
    private readonly steps: ApprovalSteps,
  ) {
    super();
    scanner.onCodes = (texts) => {
      const code = texts.find((text) => text.startsWith(codeBeginning));
      if (code !== undefined) void this.scan(code);
    };
  }

  get message(): string | undefined {
    return this.messageSource === undefined ? undefined : tr(this.messageSource);
  }

  private showMessage(source: string | undefined): void {
    this.messageSource = source;
    this.notify();
  }

  /** Called when the page comes into view or leaves it. */
  setVisible(isVisible: boolean): void {
    this.isVisible = isVisible;
    // After a refusal, the browser would show its permission prompt each time the page comes into view.
    if (this.scanner.failure === 'refused') return;
    if (isVisible) this.startScanner().catch(() => {});
    else this.scanner.stop();
  }

  private async startScanner(): Promise<void> {
    if (this.isVisible && !this.busy && !this.isApproved && !this.disposed) await this.scanner.start();
  }

  async scanAgain(): Promise<void> {
    if (this.busy) return;
    this.lastCode = undefined;
    this.showMessage(undefined);
    await this.startScanner().catch(() => {});
  }

  async scan(code: string): Promise<void> {
    if (this.busy || this.isApproved || this.disposed) return;
    if (code === this.lastCode || !code.startsWith(codeBeginning)) return;
    this.busy = true;
    this.showMessage(undefined);
    this.scanner.stop();
    try {
      await this.handle(code);
    } catch (error) {
      logStep('recharge portal: access request failed', error);
      this.refuse(code, error instanceof ApiFailure ? error.source : unconfirmed);
    }
    if (this.disposed || this.isApproved) return;
    this.busy = false;
    this.notify();
    await this.startScanner().catch(() => {
      if (!this.disposed) this.showMessage('Não foi possível reabrir a câmera. Toque em Escanear novamente.');
    });
  }

  private async handle(code: string): Promise<void> {
    const request = await this.api.request('POST', '/pay/access/inspect', { body: { qr: code } });
    if (this.disposed) return;
    const approve = await this.steps.ask(jsonText(request.serviceName) ?? 'Orvik Pay');
    // Another user may be signed in by now, who didn't give this answer.
    if (this.disposed) return;
    if (approve === undefined) {
      return this.refuse(code, 'Acesso não autorizado. Escaneie outro QR ou toque em Escanear novamente.');
    }
    const showOutcome = outcomeSnackBar(this.api, this);
    try {
      await this.api.request('POST', '/pay/access/approve', { body: { qr: code, approve } });
    } catch (error) {
      if (approve) showOutcome(`${tr('Autorizar acesso')}: ${failureText(error, tr(unconfirmed))}`);
      throw error;
    }
    if (!approve) return this.refuse(code, 'Acesso recusado. Escaneie outro QR para continuar.');
    this.isApproved = true;
    this.steps.approved();
  }

  private refuse(code: string, message: string): void {
    this.lastCode = code;
    if (!this.disposed) this.showMessage(message);
  }

  dispose(): void {
    this.disposed = true;
    this.scanner.onCodes = undefined;
    this.scanner.stop();
    this.clearListeners();
  }
}
