import { hour } from '../../contract/durations.ts';
import { maxAgencyReferences } from '../../contract/request_limits.ts';
import {
  agencyDescriptionLength,
  agencyNameLength,
  maxMigrationPlanLength,
  maxPlatformNameLength,
} from '../../contract/text_lengths.ts';
import { posesAsService } from '../accounts/reserved_names.ts';
import { emailPattern } from '../accounts/sign_in.ts';
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { ApiError, isInteger } from '../http/router.ts';
import { phrase, type Text } from '../i18n/phrases.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Person } from '../people/people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';
import { type Agencies, requireVersion } from './agencies.ts';

type Status = 'pending' | 'approved' | 'changes_requested' | 'rejected' | 'cancelled';

interface Plan {
  name: string;
  kind: 'new' | 'existing';
  country: string;
  contactEmail: string;
  description: string;
  platforms: string[];
  yearsOperating?: number;
  streamerCount?: number;
  migrationPlan?: string;
  references?: string[];
}

interface Application extends Plan {
  personId: string;
  status: Status;
  version: number;
  reviewReason: Text;
  createdAt: string;
}

type Decision = 'approved' | 'changes_requested' | 'rejected';

const timeToReview = 30_000;
const maxApplicationsPerHour = 10;
const maxPlatforms = 20;

/** The default reasons of a review. */
const reasons: Record<Decision, Text> = {
  approved: '',
  changes_requested: phrase('Conte com mais detalhes como você vai acompanhar os streamers no primeiro mês.'),
  rejected: phrase('Neste momento procuramos equipes com um plano de acompanhamento mais definido.'),
};
const titles: Record<Decision, Text> = {
  approved: phrase('Sua agência foi aprovada'),
  changes_requested: phrase('Sua solicitação de agência precisa de ajustes'),
  rejected: phrase('Sua solicitação de agência não foi aprovada'),
};

/** Applications to run an agency, and their review. Each user has at most one. */
export class Applications {
  /** By user id. */
  readonly all = new Records<Application>();

  constructor(
    private readonly service: Service,
    private readonly agencies: Agencies,
  ) {
    const { router, dev, clock } = service;
    const attempts = new AttemptLimiter(clock, maxApplicationsPerHour, hour);

    router.on('GET', '/agency/applications/me', ({ person }) => ({ application: view(this.all.get(person.id)) }));
    router.on('POST', '/agency/applications', ({ person, body }) => {
      const plan = planOf(body);
      this.requireNoAgency(person);
      attempts.count(person.id);
      return { application: view(this.apply(person, plan)) };
    });
    router.on('POST', '/agency/applications/cancel', ({ person, body }) => {
      const application = this.of(person);
      requireVersion(application, body.version);
      if (application.status !== 'pending' && application.status !== 'changes_requested') {
        throw new ApiError(409, 'AGENCY_APPLICATION_DECIDED', 'Esta solicitação não pode mais ser cancelada.');
      }
      this.change(application, 'cancelled');
      return {};
    });
    dev.on(
      'POST',
      '/dev/agency-application',
      'decides a user’s application: {person, status: "approved", "changes_requested" or "rejected", reason?}',
      ({ body }) => {
        const application = this.of(personNamed(service, body.person));
        const status = Object.hasOwn(reasons, String(body.status)) ? (body.status as Decision) : 'approved';
        this.decide(application, status, typeof body.reason === 'string' ? body.reason : undefined);
        return { application: view(application) };
      },
    );

    service.persistRecords('agency applications', this.all, {
      // Keeps the applications of sample owners who still have their agency, because earlier versions didn't save them.
      restore: (applications) => {
        for (const personId of this.all.keys()) if (!agencies.ownedBy(personId)) this.all.delete(personId);
        for (const [personId, application] of applications) {
          this.all.set(personId, application);
          this.scheduleReview(application);
        }
      },
    });
    service.onAccountDeletion((personId) => this.all.delete(personId));
  }

  private of(person: Person): Application {
    const application = this.all.get(person.id);
    if (application) return application;
    throw new ApiError(404, 'AGENCY_APPLICATION_NOT_FOUND', 'Você ainda não enviou uma solicitação.');
  }

  private requireNoAgency(person: Person): void {
    const status = this.all.get(person.id)?.status;
    if (status === 'pending' || status === 'approved') {
      throw new ApiError(409, 'AGENCY_APPLICATION_EXISTS', 'Você já tem uma solicitação registrada.');
    }
    if (this.agencies.currentOf(person.id)) {
      throw new ApiError(409, 'AGENCY_MEMBERSHIP_EXISTS', 'Saia da agência atual antes de criar a sua.');
    }
  }

  private apply(person: Person, plan: Plan): Application {
    const version = this.all.get(person.id)?.version ?? 0;
    const application: Application = {
      ...plan,
      personId: person.id,
      status: 'pending',
      version: version + 1,
      reviewReason: '',
      createdAt: this.service.clock.iso(),
    };
    this.all.set(person.id, application);
    this.scheduleReview(application);
    return application;
  }

  /** The agency's name decides the simulated review, so that every outcome can be tried out. */
  private scheduleReview(application: Application): void {
    const { version, status, name, createdAt } = application;
    if (status !== 'pending') return;
    const { clock } = this.service;
    clock.after(Math.max(0, Date.parse(createdAt) + timeToReview - clock.now()), () => {
      if (this.all.get(application.personId) !== application || application.version !== version) return;
      this.decide(
        application,
        /recusar/i.test(name) ? 'rejected' : /ajustar/i.test(name) ? 'changes_requested' : 'approved',
      );
    });
  }

  private decide(application: Application, decision: Decision, reason = reasons[decision]): void {
    const { people, notifications } = this.service;
    const { personId, name, country, description } = application;
    if (decision === 'approved' && this.agencies.currentOf(personId)) {
      this.decide(application, 'rejected', phrase('Você entrou em uma agência enquanto analisávamos a sua.'));
      return;
    }
    this.change(application, decision, reason);
    if (decision === 'approved' && !this.agencies.ownedBy(people.get(personId).id)) {
      this.agencies.create({ name, country, description, ownerId: personId, whatsapp: null });
    }
    notifications.add(personId, {
      type: decision === 'approved' ? 'agency_approved' : 'agency_application',
      title: titles[decision],
      body: reason || name,
      data: { appPath: '/agencia', status: decision },
    });
  }

  private change(application: Application, status: Status, reviewReason: Text = ''): void {
    Object.assign(application, { status, reviewReason, version: application.version + 1 });
    this.all.touch(application.personId);
  }
}

function view(application: Application | undefined) {
  if (!application) return null;
  const { personId: _, ...shown } = application;
  return shown;
}

function planOf(body: Record<string, unknown>): Plan {
  const kind = body.kind === 'existing' ? 'existing' : 'new';
  if (body.kind !== kind) throw refusal('Escolha se a agência é nova ou já existe.');
  const contactEmail = textOf(body, 'contactEmail', { max: 254, refusal: 'Informe um e-mail válido.' });
  if (!emailPattern.test(contactEmail)) throw refusal('Informe um e-mail válido.');
  const country = String(body.country);
  if (!/^[A-Z]{2}$/.test(country)) throw refusal('Escolha o país de atuação.');
  const name = textOf(body, 'name', {
    ...agencyNameLength,
    refusal: 'O nome da agência precisa ter de 2 a 100 caracteres.',
  });
  if (posesAsService(name)) {
    throw new ApiError(422, 'RESERVED_NAME', 'Este nome pertence ao Orvik Live. Escolha outro.');
  }
  const plan = {
    name,
    kind,
    country,
    contactEmail,
    description: textOf(body, 'description', {
      ...agencyDescriptionLength,
      refusal: 'Conte seu plano em 20 a 2000 caracteres.',
    }),
    platforms: [],
  } satisfies Plan;
  return kind === 'new' ? plan : { ...plan, ...experienceOf(body) };
}

function experienceOf(body: Record<string, unknown>): Partial<Plan> & { platforms: string[] } {
  const { yearsOperating, streamerCount } = body;
  const platforms = textsOf(body.platforms, maxPlatforms, maxPlatformNameLength);
  if (!platforms) throw refusal('Selecione pelo menos uma plataforma.');
  if (!isInteger(yearsOperating) || yearsOperating < 0 || yearsOperating > 100) {
    throw refusal('Informe um número entre 0 e 100.');
  }
  if (!isInteger(streamerCount) || streamerCount < 1 || streamerCount > 1_000_000) {
    throw refusal('Informe uma quantidade entre 1 e 1.000.000.');
  }
  const references = textsOf(body.references, maxAgencyReferences, 3000);
  if (!references?.every(isPublicLink)) throw refusal('Informe de 1 a 10 links seguros, sem dados de acesso.');
  const migrationPlan = textOf(body, 'migrationPlan', { min: 0, max: maxMigrationPlanLength });
  return { platforms, yearsOperating, streamerCount, migrationPlan, references };
}

function textsOf(value: unknown, maxCount: number, maxLength: number): string[] | undefined {
  if (!Array.isArray(value) || value.length === 0 || value.length > maxCount) return undefined;
  return value.map((text) => textOf({ text }, 'text', { max: maxLength }));
}

function isPublicLink(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { protocol, username, password } = new URL(text);
  return protocol === 'https:' && username === '' && password === '';
}

const refusal = (message: string) => new ApiError(422, 'INVALID_FIELD', message);
