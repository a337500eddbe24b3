import { randomBytes } from 'node:crypto';
import { minute } from '../../contract/durations.ts';
import type { Clock } from '../clock.ts';
import { html } from '../http/web_pages.ts';
import type { Service } from '../service.ts';
import type { Agencies, Agency } from './agencies.ts';

const timeToArrive = 2 * minute;
const timeToStay = 30 * minute;

/**
 * The ticket is in the address's hash, which browsers don't send. The script submits it in a form and removes it from
 * the address.
 */
const handIn = `
  const ticket = new URLSearchParams(location.hash.slice(1)).get('ticket');
  if (ticket) {
    const area = new URLSearchParams(location.search).get('area') ?? '';
    history.replaceState(null, '', location.pathname);
    const form = document.forms[0];
    form.elements.ticket.value = ticket;
    form.elements.area.value = area;
    form.submit();
  }
`;

const brand = html`<div class="brand">Orvik Agências <span>Portal de gestão</span></div>`;

/** Secrets that open the portal for a while. Each agency has one at a time; a new one replaces the old. */
class Passes {
  private readonly bySecret = new Map<string, { agencyId: string; expiresAt: number }>();

  constructor(
    private readonly agencies: Agencies,
    private readonly clock: Clock,
    private readonly lifetime: number,
  ) {}

  issue(agencyId: string): string {
    this.revoke(agencyId);
    const secret = randomBytes(24).toString('base64url');
    this.bySecret.set(secret, { agencyId, expiresAt: this.clock.now() + this.lifetime });
    return secret;
  }

  revoke(agencyId: string): void {
    for (const [secret, pass] of this.bySecret) if (pass.agencyId === agencyId) this.bySecret.delete(secret);
  }

  find(secret: string): Agency | undefined {
    const pass = this.bySecret.get(secret);
    return pass && pass.expiresAt > this.clock.now() ? this.agencies.byId.get(pass.agencyId) : undefined;
  }

  /** Like `find`, but each secret works once. */
  take(secret: string): Agency | undefined {
    const agency = this.find(secret);
    this.bySecret.delete(secret);
    return agency;
  }
}

/**
 * The web portal for agency owners. This local version only shows that they are signed in, and confirms their
 * authenticator.
 */
export function setUpAgencyPortal({ router, pages, clock, sessions }: Service, agencies: Agencies): void {
  const tickets = new Passes(agencies, clock, timeToArrive);
  const visits = new Passes(agencies, clock, timeToStay);
  sessions.allClosed.subscribe((personId) => {
    const agency = agencies.ownedBy(personId);
    for (const passes of [tickets, visits]) if (agency) passes.revoke(agency.id);
  });

  router.on('POST', '/agency/portal-access', ({ person }) => ({
    ticket: tickets.issue(agencies.requireOwnedBy(person.id).id),
  }));

  pages.on('/agency/', {
    get: () => ({ title: 'Orvik Agências', content: entrance, script: handIn }),
    post({ form }) {
      const agency = tickets.take(form.get('ticket') ?? '');
      if (!agency) return '/agency/ended';
      const area = form.get('area') === 'followup' ? 'followup' : 'home';
      return `/agency/${visits.issue(agency.id)}/${area}`;
    },
  });
  pages.on('/agency/ended', {
    get: () => ({
      title: 'Acesso encerrado · Orvik Agências',
      content: html`${brand}
        <h1>Este acesso terminou.</h1>
        <p>Cada acesso vale uma vez. Abra o portal de novo pelo aplicativo.</p>`,
    }),
  });
  pages.on('/agency/:secret/:area', {
    get({ params }) {
      const agency = visits.find(params.secret!);
      if (!agency) return undefined;
      return { title: `${agency.name} · Orvik Agências`, content: agencyPage(agency, params.area === 'followup') };
    },
    post({ params }) {
      const agency = visits.find(params.secret!);
      if (!agency) return '/agency/ended';
      agency.isSecured = true;
      agencies.byId.touch(agency.id);
      return `/agency/${params.secret}/${params.area}`;
    },
  });
}

const entrance = html`${brand}
  <h1>Abra o portal pelo aplicativo</h1>
  <p>Em <b>Perfil › Agência</b>, toque em “Abrir portal da agência”.</p>
  <form method="post" hidden>
    <input type="hidden" name="ticket" />
    <input type="hidden" name="area" />
  </form>`;

function agencyPage({ name, code, isSecured }: Agency, isFollowUp: boolean) {
  return html`${brand}
    <h1>${name}</h1>
    <p>Você entrou no portal${isFollowUp && ', na área de acompanhamento'}.</p>
    <dl>
      <dt>Código da agência</dt>
      <dd>${code}</dd>
      <dt>Autenticador</dt>
      <dd>${isSecured ? 'Confirmado' : 'Pendente'}</dd>
    </dl>
    ${
      isSecured
        ? html`<p class="muted">Este portal é uma amostra: o aplicativo já mostra os números da equipe.</p>`
        : html`<form method="post"><button class="main">Confirmar autenticador</button></form>`
    }`;
}
