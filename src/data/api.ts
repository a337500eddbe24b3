import { OrvikConfig } from '../config.ts';
import { readerLanguage } from '../i18n/reader_language.ts';
import { logFailure } from '../toolkit/step_log.ts';
import { ApiFailure, connectionFailure } from './api_failure.ts';
import { demoRefuses } from './demo_guard.ts';
import { accessDeviceIdentity } from './device_identity.ts';
import { Transport } from './http_transport.ts';
import { isJsonMap, type JsonMap, jsonText } from './json.ts';
import { PublicDemo } from './public_demo.ts';
import { DeviceTokenStore } from './token_store.ts';
import type { UploadProgress } from './upload.ts';

export interface RequestOptions {
  /** Sends the access token when one is held; true unless said otherwise. */
  auth?: boolean;
  body?: JsonMap;
  /** Sends a small request to its end even when the page is closed meanwhile. */
  keepalive?: boolean;
  /** For what takes its time to leave the device. */
  onProgress?: UploadProgress;
}

export interface ApiParts {
  base?: string;
  transport?: Transport;
  tokens?: Pick<DeviceTokenStore, 'read' | 'write'>;
  readDeviceIdentity?: () => Promise<string>;
}

/** These confirm who is signed in: only the latest of them may speak for the session. */
const identityPaths = ['/auth/me', '/access/connect'];

/**
 * The one client of the back-end. It also holds the session as the back-end sees it, and lets late answers be
 * recognised: whatever an answer would change is changed only while it still belongs to the session that asked.
 */
export class OrvikApi {
  /** Scheme, host and port of the back-end, without a slash at the end. */
  readonly base: string;
  accessToken: string | undefined;
  /** Grows whenever the session on this device is replaced or dropped. */
  sessionGeneration = 0;
  /** The public demonstration as everybody is offered it. */
  demoOptions = PublicDemo.disabled;
  /** The public demonstration of the signed-in visit. */
  sessionDemo = PublicDemo.disabled;
  /** The value of "X-Orvik-Device", once it is known. */
  deviceIdentity: string | undefined;

  onSessionLost: (() => void) | undefined;
  onAccessReview: ((message: string) => void) | undefined;

  protected userId: string | undefined;
  /** How often it was asked who is signed in. */
  protected userRequests = 0;
  private initializing: Promise<void> | undefined;
  private tokenChanges: Promise<void> = Promise.resolve();

  private readonly transport: Transport;
  protected readonly tokens: Pick<DeviceTokenStore, 'read' | 'write'>;
  private readonly readDeviceIdentity: () => Promise<string>;

  constructor(parts: ApiParts = {}) {
    this.base = parts.base ?? OrvikConfig.apiBase;
    this.transport = parts.transport ?? new Transport();
    this.tokens = parts.tokens ?? new DeviceTokenStore();
    this.readDeviceIdentity = parts.readDeviceIdentity ?? accessDeviceIdentity;
  }

  /** The demonstration that the rules go by. */
  get effectiveDemo(): PublicDemo {
    return this.sessionDemo.enabled ? this.sessionDemo : this.demoOptions;
  }

  /**
   * Sends a request to a path under "/api/v1" and gives the JSON object of its answer, an empty one when there is no
   * content. Every failure is an `ApiFailure`.
   */
  async request(method: string, path: string, options: RequestOptions = {}): Promise<JsonMap> {
    const { auth = true, body, ...sending } = options;
    if (demoRefuses(this, method, path, body)) {
      throw new ApiFailure(
        'Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados.',
        'DEMO_READ_ONLY',
        403,
      );
    }
    const session = this.watchRequest(path);
    const headers = this.headers(auth, body !== undefined);
    const content = body && JSON.stringify(body);
    const { status, text } = await this.transport.send(`${this.base}/api/v1${path}`, method, headers, content, sending);
    const answer = readAnswer(text);
    if (status < 400) return answer;

    if (status === 401 && auth && session.isCurrent()) await this.dropLostSession(session);
    const error = isJsonMap(answer.error) ? answer.error : {};
    if (error.code === 'ACCESS_REVIEW' && session.isCurrent()) {
      this.onAccessReview?.(jsonText(error.message) ?? 'Entre em contato com o suporte.');
    }
    throw new ApiFailure(
      jsonText(error.message) ?? 'Não foi possível concluir a solicitação.',
      jsonText(error.code) ?? 'request_failed',
      status,
    );
  }

  /** Loads what the device keeps: the token of the last session and the device's identity. */
  initialize(): Promise<void> {
    this.initializing ??= this.readDevice().finally(() => {
      this.initializing = undefined;
    });
    return this.initializing;
  }

  private async readDevice(): Promise<void> {
    const generation = this.sessionGeneration;
    const [token, identity] = await Promise.all([this.tokens.read(), this.readDeviceIdentity()]);
    this.deviceIdentity = identity;
    // A session that began meanwhile has its own token.
    if (this.sessionGeneration === generation) this.accessToken = token;
  }

  /** Drops the session on this device; done when the stored token is gone. */
  clearSession(): Promise<void> {
    const generation = ++this.sessionGeneration;
    const dropped = this.accessToken;
    this.accessToken = undefined;
    this.userId = undefined;
    this.sessionDemo = PublicDemo.disabled;
    // Nobody was signed in: guests needn't wait until the device has deleted nothing.
    if (dropped === undefined) return Promise.resolve();
    return this.changeToken(generation, async () => {
      // Somebody may have signed in in another window since: that token is not ours to delete.
      const stored = await this.tokens.read().catch(() => dropped);
      if (stored === dropped) await this.tokens.write(undefined);
    });
  }

  /**
   * Gives the question to ask after every wait: is the same person still signed in, without a new sign-in since?
   *
   *   const isSameSession = api.watchSession();
   *   const answer = await ...;
   *   if (!isSameSession()) return;
   */
  watchSession(): () => boolean {
    const { sessionGeneration, userId } = this;
    // The first pages are drawn before the service has said whose the stored session is.
    const isSamePerson = () => userId === undefined || this.userId === userId;
    return () => this.sessionGeneration === sessionGeneration && isSamePerson();
  }

  /** The address of a picture or film: a path is taken on the back-end, anything else as it stands. */
  mediaUrl(path: string): string {
    return path.startsWith('/') ? this.base + path : path;
  }

  close(): void {
    this.transport.close();
  }

  private headers(auth: boolean, hasBody: boolean): Record<string, string> {
    const headers: Record<string, string> = { Accept: 'application/json' };
    if (readerLanguage.code) headers['Accept-Language'] = readerLanguage.code;
    if (hasBody) headers['Content-Type'] = 'application/json; charset=utf-8';
    headers['X-Orvik-Client'] = 'native';
    if (this.deviceIdentity) headers['X-Orvik-Device'] = this.deviceIdentity;
    if (auth && this.accessToken) headers.Authorization = `Bearer ${this.accessToken}`;
    return headers;
  }

  private watchRequest(path: string): SessionWatch {
    const generation = this.sessionGeneration;
    const { userId, userRequests } = this;
    const isLatest = () => !identityPaths.includes(path) || this.userRequests === userRequests;
    return {
      isCurrent: () => this.sessionGeneration === generation && this.userId === userId && isLatest(),
      hasJustEnded: () => this.sessionGeneration === generation + 1 && isLatest(),
    };
  }

  private async dropLostSession(session: SessionWatch): Promise<void> {
    // A token that can't be deleted is refused again at the next start; the session is over all the same.
    await this.clearSession().catch(logFailure('session: token not cleared'));
    if (session.hasJustEnded()) this.onSessionLost?.();
  }

  /** Changes of the stored token land in the order of their queue; one for a session that is gone does nothing. */
  protected changeToken(generation: number, change: () => Promise<void>): Promise<void> {
    const done = this.tokenChanges.then(async () => {
      if (this.sessionGeneration === generation) await change();
    });
    this.tokenChanges = done.catch(() => {});
    return done;
  }
}

interface SessionWatch {
  isCurrent(): boolean;
  /** The session that asked was dropped, and no other has begun since. */
  hasJustEnded(): boolean;
}

function readAnswer(text: string | undefined): JsonMap {
  if (text === '') return {};
  let answer: unknown;
  try {
    answer = text && JSON.parse(text);
  } catch {
    // Said below, as for JSON of another kind.
  }
  if (!isJsonMap(answer)) throw connectionFailure('O servidor enviou uma resposta inesperada. Tente novamente.');
  return answer;
}
