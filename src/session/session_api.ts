import { OrvikApi } from '../data/api.ts';
import { ApiFailure, connectionFailure } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap } from '../data/json.ts';
import { type DemoPersona, PublicDemo } from '../data/public_demo.ts';
import { OrvikUser } from '../people/orvik_user.ts';
import { logFailure } from '../toolkit/step_log.ts';
import { AuthOptions } from './sign_in/auth_options.ts';

/** Actions whose response can contain a session. */
const sessionActions = ['login', 'register', 'email/verify', 'phone/verify', 'social'];

/**
 * The API client with the requests that open, confirm and end a session. Only `SessionController` uses it; all others
 * use `OrvikApi`.
 */
export class SessionApi extends OrvikApi {
  /** Called as soon as the user is known, before the back-end has admitted the device. */
  onUserFound: ((user: OrvikUser) => void) | undefined;

  private completedProfiles = 0;

  /** Rejects if the back-end doesn't admit this device. */
  async checkAccess(): Promise<void> {
    await this.request('GET', '/access/status', { auth: false });
  }

  async authOptions(): Promise<AuthOptions> {
    const demoResponse = this.request('GET', '/demo/options', { auth: false }).catch((error: unknown) => {
      // Older back-ends don't have this address. They send the demonstration's settings with the options.
      if (error instanceof ApiFailure && error.status === 404) return undefined;
      throw error;
    });
    const [options, demo] = await Promise.all([this.request('GET', '/auth/options', { auth: false }), demoResponse]);
    this.demoOptions = PublicDemo.fromJson(demo ?? options.demo);
    if (!this.demoOptions.enabled) return AuthOptions.fromJson(options);
    return AuthOptions.fromJson({
      ...options,
      ...this.demoOptions.auth,
      registrationEnabled: this.demoOptions.emailRegistrationAvailable,
      smsProvider: 'none',
      facebookEnabled: false,
      guestEnabled: false,
    });
  }

  async currentUser(): Promise<OrvikUser> {
    const generation = this.sessionGeneration;
    const isLatest = this.userRequests.begin();
    const profiles = this.completedProfiles;
    const isCurrent = () => this.sessionGeneration === generation && isLatest();

    const response = await this.request('GET', '/auth/me');
    const user = OrvikUser.fromJson(response.user);
    if (!isCurrent()) return user;
    // A response from before the profile was completed has the old state of the demonstration.
    if (this.completedProfiles === profiles || user.id !== this.userId) {
      this.sessionDemo = PublicDemo.fromJson(response.demo);
    }
    this.userId = user.id;
    const letIn = this.request('POST', '/access/connect');
    this.onUserFound?.(user);
    await letIn;
    return user;
  }

  /** Sends one step of signing in. To open the session in the response, pass it to `acceptSession`. */
  authAction(action: string, body: JsonMap): Promise<JsonMap> {
    const content = sessionActions.includes(action) ? { ...body, client: 'native' } : { ...body };
    return this.request('POST', `/auth/${action}`, { auth: false, body: content });
  }

  /** Stores the session of the response on this device. */
  async acceptSession(response: JsonMap): Promise<OrvikUser> {
    const generation = ++this.sessionGeneration;
    const user = OrvikUser.fromJson(response.user);
    const token = response.accessToken;
    if (typeof token !== 'string' || token === '') {
      throw connectionFailure('Sua sessão não foi criada. Entre novamente.');
    }
    this.accessToken = token;
    try {
      await this.changeToken(generation, () => this.tokens.write(token));
    } catch (error) {
      if (this.sessionGeneration !== generation) throw error;
      // The device can't store the session, so it is ended on the back-end too.
      await this.request('POST', '/auth/logout').catch(() => {});
      if (this.accessToken === token) this.accessToken = undefined;
      throw connectionFailure('Não foi possível guardar sua sessão com segurança neste aparelho.');
    }
    if (this.sessionGeneration === generation) {
      this.userId = user.id;
      this.sessionDemo = PublicDemo.fromJson(response.demo);
    }
    return user;
  }

  async authenticateDemo(persona: DemoPersona): Promise<OrvikUser> {
    if (!this.demoOptions.enabled || !this.demoOptions.personas.includes(persona)) {
      throw connectionFailure('As contas de demonstração estão indisponíveis. Atualize para tentar novamente.');
    }
    const generation = ++this.sessionGeneration;
    const { id, email, password } = persona;
    const response = await this.request('POST', '/demo/auth/login', {
      auth: false,
      body: { personaId: id, email, password, client: 'native' },
    });
    if (this.sessionGeneration !== generation) throw connectionFailure('Esta tentativa de acesso foi substituída.');
    return this.acceptSession(response);
  }

  async completeProfile(displayName: string, avatarDataUrl?: string): Promise<OrvikUser> {
    const generation = this.sessionGeneration;
    const { userId } = this;
    const body: JsonMap = { displayName: displayName.trim() };
    if (avatarDataUrl !== undefined) body.avatarDataUrl = avatarDataUrl;
    const response = await this.request('POST', '/auth/profile', { body });
    const user = OrvikUser.fromJson(response.user);
    const isCurrent = this.sessionGeneration === generation && this.userId === userId;
    if (isCurrent && user.id === userId && user.profileCompleted) {
      this.completedProfiles++;
      this.sessionDemo = isJsonMap(response.demo)
        ? PublicDemo.fromJson(response.demo)
        : this.sessionDemo.profileCompleted();
    }
    return user;
  }

  /** Returns true only if this sign-out ended the session and nothing else changed it meanwhile. */
  async logout(): Promise<boolean> {
    const generation = this.sessionGeneration;
    // `keepalive` lets the request finish when the user closes the page. Otherwise the next user of the device would
    // still be signed in.
    await this.request('POST', '/auth/logout', { keepalive: true });
    if (this.sessionGeneration !== generation) return false;
    // The back-end has already ended the session, so a token that can't be deleted is harmless.
    await this.clearSession().catch(logFailure('session: token not deleted'));
    return this.sessionGeneration === generation + 1;
  }
}
