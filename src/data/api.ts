import { OrvikConfig } from '../config.ts';
import { readerLanguage } from '../i18n/reader_language.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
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
  /** Sends the access token, if there is one. Defaults to true. */
  auth?: boolean;
  body?: JsonMap;
  /** Completes a small request even when the page is closed. */
  keepalive?: boolean;
  /** For large uploads. */
  onProgress?: UploadProgress;
}

export interface ApiParts {
  base?: string;
  transport?: Transport;
  tokens?: Pick<DeviceTokenStore, 'read' | 'write'>;
  readDeviceIdentity?: () => Promise<string>;
}

/** `SessionApi.currentUser()` sends both. When several calls overlap, only the latest one may end the session. */
const identityPaths = ['/auth/me', '/access/connect'];

/**
 * The client of the back-end. It also holds the state of the session, and tells which responses are stale because the
 * session has changed since their request.
 */
export class OrvikApi {
  /** Scheme, host and port of the back-end, without a trailing slash. */
  readonly base: string;
  accessToken: string | undefined;
  /** Incremented when the session on this device starts or ends. */
  sessionGeneration = 0;
  /** The settings of the public demonstration before signing in. */
  demoOptions = PublicDemo.disabled;
  /** Its settings for the signed-in user. */
  sessionDemo = PublicDemo.disabled;
  /** The value of the "X-Orvik-Device" header, once it is loaded. */
  deviceIdentity: string | undefined;

  onSessionLost: (() => void) | undefined;
  onAccessReview: ((message: string) => void) | undefined;

  protected userId: string | undefined;
  /** Requests for the signed-in user. */
  protected readonly userRequests = new StaleGuard();
  private initializing: Promise<void> | undefined;
  private readonly tokenChanges = new SerialQueue();

  private readonly transport: Transport;
  protected readonly tokens: Pick<DeviceTokenStore, 'read' | 'write'>;
  private readonly readDeviceIdentity: () => Promise<string>;

  constructor(parts: ApiParts = {}) {
    this.base = parts.base ?? OrvikConfig.apiBase;
    this.transport = parts.transport ?? new Transport();
    this.tokens = parts.tokens ?? new DeviceTokenStore();
    this.readDeviceIdentity = parts.readDeviceIdentity ?? accessDeviceIdentity;
  }

  /** The demonstration whose rules apply at the moment. */
  get effectiveDemo(): PublicDemo {
    return this.sessionDemo.enabled ? this.sessionDemo : this.demoOptions;
  }

  /**
   * Sends a request to a path under "/api/v1". Resolves with the JSON object of the response, or an empty one if it has
   * no content. Every error is an `ApiFailure`.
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
    const response = readResponse(text);
    if (status < 400) return response;

    if (status === 401 && auth && session.isCurrent()) await this.dropLostSession(session);
    const error = isJsonMap(response.error) ? response.error : {};
    if (error.code === 'ACCESS_REVIEW' && session.isCurrent()) {
      this.onAccessReview?.(jsonText(error.message) ?? 'Entre em contato com o suporte.');
    }
    throw new ApiFailure(
      jsonText(error.message) ?? 'Não foi possível concluir a solicitação.',
      jsonText(error.code) ?? 'request_failed',
      status,
    );
  }

  /** Loads the stored access token and the device's identity. */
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
    // A session that started meanwhile has its own token.
    if (this.sessionGeneration === generation) this.accessToken = token;
  }

  /** Ends the session on this device. Resolves when the stored token is deleted. */
  clearSession(): Promise<void> {
    const generation = ++this.sessionGeneration;
    const dropped = this.accessToken;
    this.accessToken = undefined;
    this.userId = undefined;
    this.sessionDemo = PublicDemo.disabled;
    // Guests have no token, so they don't have to wait for the device's storage.
    if (dropped === undefined) return Promise.resolve();
    return this.changeToken(generation, async () => {
      // Another window may have signed in and stored a newer token, which must stay.
      const stored = await this.tokens.read().catch(() => dropped);
      if (stored === dropped) await this.tokens.write(undefined);
    });
  }

  /**
   * Returns a function to check after every `await`: is the same user still signed in, without a new sign-in since?
   *
   *   const isSameSession = api.watchSession();
   *   const response = await ...;
   *   if (!isSameSession()) return;
   */
  watchSession(): () => boolean {
    const { sessionGeneration, userId } = this;
    // The first pages are rendered before the back-end has confirmed the user of the stored session.
    const isSamePerson = () => userId === undefined || this.userId === userId;
    return () => this.sessionGeneration === sessionGeneration && isSamePerson();
  }

  /** The address of a picture or film. A path is on the back-end; a full address stays as it is. */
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
    const { userId } = this;
    const isLatest = identityPaths.includes(path) ? this.userRequests.watch() : () => true;
    return {
      isCurrent: () => this.sessionGeneration === generation && this.userId === userId && isLatest(),
      hasJustEnded: () => this.sessionGeneration === generation + 1 && isLatest(),
    };
  }

  private async dropLostSession(session: SessionWatch): Promise<void> {
    // If the token can't be deleted, the back-end refuses it again at the next start.
    await this.clearSession().catch(logFailure('session: token not cleared'));
    if (session.hasJustEnded()) this.onSessionLost?.();
  }

  /** Queues changes of the stored token. Skips a change when a session has started or ended since it was requested. */
  protected changeToken(generation: number, change: () => Promise<void>): Promise<void> {
    return this.tokenChanges.run(async () => {
      if (this.sessionGeneration === generation) await change();
    });
  }
}

interface SessionWatch {
  isCurrent(): boolean;
  /** The session of the request has ended, and no new one has started. */
  hasJustEnded(): boolean;
}

function readResponse(text: string | undefined): JsonMap {
  if (text === '') return {};
  let response: unknown;
  try {
    response = text && JSON.parse(text);
  } catch {
    // `response` stays undefined, which is reported below.
  }
  if (!isJsonMap(response)) throw connectionFailure('O servidor enviou uma resposta inesperada. Tente novamente.');
  return response;
}
