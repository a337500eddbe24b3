/*
 * Runs a public demonstration in which visitors sign in as one of four sample users or register a
 * temporary account. Switching it on limits the trial time and tops up the sample users, who are
 * topped up again at each sign-in. Temporary accounts are marked when they get their diamonds, and
 * an hourly job deletes the marked ones once they are old enough. The setup creates the single
 * instance, takes the initial state from the environment and blocks changes to the sample users'
 * cards and frames.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import { hour } from '../../contract/durations.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';
import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';

interface Persona {
  id: string;
  displayName: string;
  credentials: { email: string; password: string };
}

const personaCount = 4;
const initialDiamonds = 5000n;
const maxLiveSeconds = 600;
const accountHours = 24;

/**
 * One shared error for the guard below and the profile route, so both refuse with the same answer.
 */
export const profileIsFixed = new ApiError(
  403,
  'DEMO_READ_ONLY',
  'Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados.',
);

/** The public demonstration: ready-made users with simulated balances and fixed profiles. */
export class PublicDemo {
  enabled = false;
  private readonly personas: Persona[];

  constructor(private readonly service: Service) {
    // Takes the sample users 1 to 4, who must exist before this runs. The passwords are random for
    // each instance, so those shown before a restart stop working after it.
    this.personas = Array.from({ length: personaCount }, (_, index) => {
      const person = service.people.get(sampleId(index + 1));
      const credentials = {
        email: `visitante${index + 1}@demo.orvik.test`,
        password: randomBytes(12).toString('base64url'),
      };
      return { id: person.id, displayName: person.displayName, credentials };
    });
  }

  setEnabled(enabled: boolean): void {
    this.enabled = enabled;
    // Undefined lifts the limit again when the demonstration is switched off.
    this.service.trialSeconds = enabled ? maxLiveSeconds : undefined;
    if (!enabled) return;
    for (const { id } of this.personas) this.refill(id);
  }

  private refill(id: string): void {
    const { diamonds } = this.service.wallets;
    // Tops up and never takes away: a balance of 1200 gets 3800, while one of 5000 or more is left
    // alone.
    const missing = initialDiamonds - diamonds.balance(id);
    if (missing > 0n) diamonds.change(id, missing, phrase('Diamantes da demonstração'));
  }

  /** What `/demo/options` returns before signing in. */
  options() {
    // `enabled` is fixed to true, so callers must check the switch first. The diamonds are sent as
    // a string because JSON can't hold a bigint.
    return {
      enabled: true,
      maxLiveSeconds,
      personas: this.personas,
      auth: {
        passwordEnabled: true,
        registrationEnabled: true,
        emailVerificationRequired: false,
        emailRegistrationReady: true,
        passwordRecoveryEnabled: false,
        googleEnabled: false,
      },
      registeredAccount: { initialDiamonds: `${initialDiamonds}`, expiresAfterHours: accountHours },
    };
  }

  /** The demonstration's settings for a signed-in user. Undefined while it is off. */
  visitOf(person: Person) {
    if (!this.enabled) return undefined;
    return {
      ...this.options(),
      accountType: this.isPersona(person) ? 'persona' : 'registered',
      profileReadOnly: !this.mayEditProfile(person),
      balanceMode: 'simulated',
      visitId: person.id,
    };
  }

  mayEditProfile(person: Person): boolean {
    // While the demonstration is on, a registered visitor can fill in the profile just once: the
    // profile route sets `profileCompleted`, and from then on this returns false. Sample users
    // can't edit at all.
    return !this.enabled || (!this.isPersona(person) && !person.profileCompleted);
  }

  /**
   * False for everyone while the demonstration is off, which also lifts the guard on cards and
   * frames.
   */
  isPersona(person: Person): boolean {
    return this.enabled && this.personas.some(({ id }) => id === person.id);
  }

  signIn(body: Record<string, unknown>): Person {
    const persona = this.personas.find(({ id }) => id === body.personaId);
    const given = Buffer.from(String(body.password));
    const expected = Buffer.from(persona?.credentials.password ?? '');
    // The lengths are compared first because `timingSafeEqual` throws when they differ.
    const matches =
      this.enabled &&
      persona?.credentials.email === body.email &&
      given.length === expected.length &&
      timingSafeEqual(given, expected);
    // A wrong id, e-mail or password and a switched-off demonstration all get the same answer.
    if (!persona || !matches) {
      throw new ApiError(
        403,
        'DEMO_ACCOUNT_UNAVAILABLE',
        'Esta conta de demonstração não está disponível. Atualize a página.',
      );
    }
    // Earlier visitors may have spent them.
    this.refill(persona.id);
    return this.service.people.get(persona.id);
  }

  /** Accounts that are created during the demonstration get diamonds and are deleted after a day. */
  grantStartingDiamonds(person: Person): void {
    if (!this.enabled) return;
    // Adds the full amount instead of topping up, so calling it twice for a user would give 10000.
    this.service.wallets.diamonds.change(person.id, initialDiamonds, phrase('Diamantes da demonstração'));
    // This mark is what `deleteExpiredAccounts` looks for.
    person.demo = 'registered';
  }

  deleteExpiredAccounts(): void {
    const { clock, people } = this.service;
    const oldest = clock.iso(-accountHours * hour);
    // Marked accounts expire even if the demonstration has been switched off since. As this runs
    // hourly, an account can outlive its 24 hours by up to about an hour.
    for (const { id, demo, createdAt } of people.all()) if (demo && createdAt <= oldest) this.service.deleteAccount(id);
  }
}

export function setUpPublicDemo(service: Service): PublicDemo {
  const demo = service.provide(new PublicDemo(service));
  // Only the exact value 1 switches it on.
  demo.setEnabled(process.env.DEMO === '1');
  // The saved balances, which are restored after the setup, can be lower.
  service.clock.after(0, () => demo.enabled && demo.setEnabled(true));
  service.clock.every(hour, () => demo.deleteExpiredAccounts());
  // Everybody sees a persona's card and frame.
  service.router.guard(({ method, path, person }) => {
    if (method === 'GET' || !person || !demo.isPersona(person)) return;
    if (path === '/me/profile-card' || path.startsWith('/frames/')) throw profileIsFixed;
  });
  service.router.open('GET', '/demo/options', () => (demo.enabled ? demo.options() : { enabled: false }));
  service.dev.on('POST', '/dev/demo', 'turns the public demonstration on or off: {enabled}', ({ body }) => {
    // Anything but a literal false switches it on, including an empty body.
    demo.setEnabled(body.enabled !== false);
    return { enabled: demo.enabled };
  });
  return demo;
}
