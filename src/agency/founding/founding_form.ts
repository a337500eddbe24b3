/*
 * Holds the state of an agency application, checks it and sends it. The answers aren't kept as a
 * property of the form: they are merged on each read from the initial values and the saved draft,
 * and edits go to the draft. When loading finds an application with requested changes, that
 * application supplies new initial values and another draft name. Submitting validates the merged
 * answers, builds a trimmed body from them and sends it under a request key, and a failed request
 * is followed by a read that finds out whether it arrived after all.
 */
import { maxAgencyReferences } from '../../../contract/request_limits.ts';
import { agencyDescriptionLength, agencyNameLength } from '../../../contract/text_lengths.ts';
import type { OrvikApi } from '../../data/api.ts';
import { type ApiFailure, connectionFailure, failureOf } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonText, requiredMap } from '../../data/json.ts';
import { ServerState } from '../../data/server_state.ts';
import { tr } from '../../i18n/locale.ts';
import type { Drafts } from '../../session/drafts.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { type AgencyApplication, loadApplication } from './founding_application.ts';

/**
 * Numbers and lists are held as text too, so that a draft can keep half-typed input. They are
 * converted in bodyOf, after validation.
 */
const emptyFields = {
  name: '',
  kind: 'new',
  country: 'BR',
  contactEmail: '',
  description: '',
  /** One platform per line, in the order in which they were chosen. */
  platforms: '',
  otherPlatform: '',
  yearsOperating: '',
  streamerCount: '',
  references: '',
  migrationPlan: '',
};
export type AgencyFields = typeof emptyFields;
/**
 * A missing key means that the field has no error.
 */
type Problems = Partial<Record<keyof AgencyFields, string>>;

/**
 * Stands in the list of platforms for one that the user names. platformsOf replaces it with the
 * typed name, so this marker itself isn't what is sent.
 */
export const otherPlatform = 'Outra';
/** For all links together. */
export const maxReferencesLength = 3000;
const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** The form for founding an agency. Its text is saved as a draft until the application is sent. */
export class AgencyForm extends ServerState<AgencyApplication | undefined> {
  /**
   * Starts as true, so that the first render shows the spinner and not an empty form that loading
   * could still replace.
   */
  override loading = true;
  submitting = false;
  /**
   * Not part of the draft: a new form has to be confirmed again even if its text was restored.
   */
  confirmed = false;
  /** The errors of the fields from the last attempt to submit. */
  problems: Problems = {};

  /** The initial values of the fields. */
  private initialFields: AgencyFields;
  /**
   * The name under which the draft is read and written. It changes in revise, so use this property
   * and not the literal.
   */
  private draft = 'agency.application';

  constructor(
    api: OrvikApi,
    private readonly drafts: Drafts,
    contactEmail: string,
  ) {
    super(api, connectionFailure('Não foi possível carregar a solicitação.'));
    this.initialFields = { ...emptyFields, contactEmail };
  }

  /** The application that was sent last, if any. */
  get application(): AgencyApplication | undefined {
    return this.value;
  }

  /**
   * The draft wins over the initial values, and fields it doesn't contain fall back to them.
   * Returns a new object on each call, so compare its contents and not its identity.
   */
  get fields(): AgencyFields {
    return { ...this.initialFields, ...this.drafts.read(this.draft) };
  }

  get isRevision(): boolean {
    return this.application?.status === 'changes_requested';
  }

  protected read(): Promise<AgencyApplication | undefined> {
    return loadApplication(this.api);
  }

  /**
   * Revises first, so that the draft name and the initial values already fit the application when
   * the base class takes it over.
   */
  override accept(application: AgencyApplication | undefined): void {
    if (application?.status === 'changes_requested') this.revise(application);
    super.accept(application);
  }

  /**
   * Editing a field drops its own error and leaves the others until the next attempt to submit.
   */
  edit(field: keyof AgencyFields, text: string): void {
    this.drafts.write(this.draft, { [field]: text });
    const { [field]: _, ...others } = this.problems;
    this.problems = others;
    this.notify();
  }

  /**
   * With "A\nB" chosen, toggling A leaves "B", while toggling C gives "A\nB\nC". If filtering
   * removed nothing, the platform wasn't chosen yet and goes to the end.
   */
  togglePlatform(platform: string): void {
    const chosen = linesOf(this.fields.platforms);
    const others = chosen.filter((other) => other !== platform);
    this.edit('platforms', (others.length < chosen.length ? others : [...chosen, platform]).join('\n'));
  }

  confirm(confirmed: boolean): void {
    this.confirmed = confirmed;
    this.notify();
  }

  /** Returns whether the back-end has received the application. */
  async submit(): Promise<boolean> {
    if (this.submitting) return false;
    // One snapshot serves both validation and the body, so what was checked is what is sent.
    const { fields } = this;
    this.problems = problemsOf(fields);
    if (Object.keys(this.problems).length > 0) {
      this.notify();
      return false;
    }
    const body = bodyOf(fields);
    if (!this.confirmed) return this.refuse(connectionFailure('Confirme as informações antes de enviar.'));
    // Isn't in problemsOf, because it is reported as a failure of the whole form and not beside a
    // field.
    if (fields.kind === 'existing' && jsonList(body.platforms).length === 0) {
      return this.refuse(connectionFailure('Selecione pelo menos uma plataforma.'));
    }
    const showOutcome = outcomeSnackBar(this.api, this);
    // Set before the first await, so that a second call is stopped by the check at the top.
    this.submitting = true;
    this.failure = undefined;
    // bodyOf adds its keys in a fixed order, so unchanged answers give the same JSON on a retry.
    // The draft is marked as sent only after success, with the key of this attempt.
    const attempt = this.drafts.requestKey(this.draft, JSON.stringify(body));
    this.notify();
    try {
      await this.send(body);
      this.drafts.sent(this.draft, attempt);
      return true;
    } catch (error) {
      this.failure = failureOf(error, 'Não foi possível enviar. Confira sua solicitação e tente novamente.');
      showOutcome(`${body.name}: ${this.failure.message}`);
      return false;
    } finally {
      this.submitting = false;
      this.notify();
    }
  }

  /** If the response is lost, checks whether this application is now under review. */
  private async send(body: JsonMap): Promise<void> {
    try {
      const { application } = await this.api.request('POST', '/agency/applications', { body });
      requiredMap(application, 'application');
    } catch (error) {
      // An error while reading counts as "not found", so that the caller gets the error of the
      // request and not that of the check. After a change of session nothing is read, since the
      // answer could concern another user.
      const known = this.isSameSession() ? await this.read().catch(() => undefined) : undefined;
      const isThis = known?.name === body.name && known?.json.description === body.description;
      // Returning normally here makes submit report success. It takes a pending application with
      // the same name and description; an older one with other text doesn't hide the failure.
      if (known?.status !== 'pending' || !isThis) throw error;
    }
  }

  /**
   * Returns false so that submit can end with it in one statement.
   */
  private refuse(failure: ApiFailure): false {
    this.failure = failure;
    this.notify();
    return false;
  }

  /**
   * Fills the form with the application that was sent back. Its draft gets its own name, so that it isn't used for
   * another application.
   */
  private revise({ json, version }: AgencyApplication): void {
    // Missing values become empty text, and empty entries are dropped from lists, so the result
    // fits the text fields.
    const text = (key: string) => jsonText(json[key]) ?? '';
    const lines = (key: string) => jsonList(json[key]).map(jsonText).filter(Boolean).join('\n');
    this.draft = `agency.application:${version}`;
    // A platform that the user named was sent as an ordinary entry of the list, so it comes back
    // within "platforms" and the separate field starts empty. The e-mail falls back to the
    // previous initial value, which is still readable while the new object is being built.
    this.initialFields = {
      name: text('name'),
      kind: json.kind === 'existing' ? 'existing' : 'new',
      country: text('country') || emptyFields.country,
      contactEmail: text('contactEmail') || this.initialFields.contactEmail,
      description: text('description'),
      platforms: lines('platforms'),
      otherPlatform: '',
      yearsOperating: text('yearsOperating'),
      streamerCount: text('streamerCount'),
      references: lines('references'),
      migrationPlan: text('migrationPlan'),
    };
  }
}

/** Returns the lines that aren't empty. */
export function linesOf(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
}

/**
 * For a new agency the spread adds nothing, so leftover answers about experience can't block
 * sending. Entries without a problem are removed at the end, because submit counts the keys.
 */
function problemsOf(fields: AgencyFields): Problems {
  const problems: Problems = {
    name: tooShort(fields.name, agencyNameLength.min),
    contactEmail: emailPattern.test(fields.contactEmail.trim()) ? undefined : tr('Informe um e-mail válido.'),
    description: tooShort(fields.description, agencyDescriptionLength.min),
    ...(fields.kind === 'existing' && {
      otherPlatform: linesOf(fields.platforms).includes(otherPlatform) ? tooShort(fields.otherPlatform, 2) : undefined,
      yearsOperating: isWithin(fields.yearsOperating, 0, 100) ? undefined : tr('Informe um número entre 0 e 100.'),
      streamerCount: isWithin(fields.streamerCount, 1, 1_000_000)
        ? undefined
        : tr('Informe uma quantidade entre 1 e 1.000.000.'),
      references: referencesProblem(linesOf(fields.references)),
    }),
  };
  return Object.fromEntries(Object.entries(problems).filter(([, problem]) => problem !== undefined));
}

function tooShort(text: string, min: number): string | undefined {
  return text.trim().length < min ? tr('Informe pelo menos {0} caracteres.', [min]) : undefined;
}

function isWithin(text: string, min: number, max: number): boolean {
  // Anything but plain digits becomes NaN, which fails both comparisons: "", "-1" and "2.5" are
  // refused, while " 12 " counts as 12.
  const number = /^\d+$/.test(text.trim()) ? Number(text) : Number.NaN;
  return number >= min && number <= max;
}

/**
 * Reports one problem at a time: none, too many, then an invalid link.
 */
function referencesProblem(links: string[]): string | undefined {
  if (links.length === 0) return tr('Adicione ao menos uma referência pública.');
  if (links.length > maxAgencyReferences) return tr('Adicione no máximo 10 referências.');
  return links.every(isPublicLink) ? undefined : tr('Informe um link seguro e válido, sem dados de acesso.');
}

/**
 * Requires a complete address: browsers would accept "https:site" and "https:///site" and correct them, but the text is
 * sent as typed.
 */
function isPublicLink(text: string): boolean {
  if (!/^https:\/\/[^/\s]+\S*$/i.test(text) || !URL.canParse(text)) return false;
  const { hostname, username, password } = new URL(text);
  return hostname !== '' && username === '' && password === '';
}

/**
 * The draft can still hold experience answers after a switch to "new". They are left out here, and
 * the platforms become an empty list.
 */
function bodyOf(fields: AgencyFields): JsonMap {
  const { kind, country } = fields;
  const isExisting = kind === 'existing';
  return {
    name: fields.name.trim(),
    kind,
    country,
    contactEmail: fields.contactEmail.trim(),
    description: fields.description.trim(),
    platforms: isExisting ? platformsOf(fields) : [],
    ...(isExisting && {
      yearsOperating: Number(fields.yearsOperating),
      streamerCount: Number(fields.streamerCount),
      migrationPlan: fields.migrationPlan.trim(),
      references: linesOf(fields.references),
    }),
  };
}

/**
 * With "A" and the marker chosen, typing " B " gives A and B. Typing "A" gives just A, because a
 * name that was also ticked isn't added twice.
 */
function platformsOf(fields: AgencyFields): string[] {
  const chosen = linesOf(fields.platforms);
  const named = chosen.filter((platform) => platform !== otherPlatform);
  const other = chosen.includes(otherPlatform) ? fields.otherPlatform.trim() : '';
  return other === '' || named.includes(other) ? named : [...named, other];
}
