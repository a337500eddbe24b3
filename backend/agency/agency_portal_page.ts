import { randomBytes } from 'node:crypto';
import { minute } from '../../contract/durations.ts';
import { ApiError } from '../http/router.ts';
import { html } from '../http/web_pages.ts';
import type { Service } from '../service.ts';
import type { Agencies, Agency } from './agencies.ts';

interface Pass {
  agencyId: string;
  expiresAt: number;
}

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

/**
 * The web portal for agency owners. This local version only shows that they are signed in, and confirms their
 * authenticator.
 */
export function setUpAgencyPortal({ router, pages, clock, sessions }: Service, agencies: Agencies): void {
  /** Each agency has one ticket and one visit at a time; a new one replaces the old. */
  const tickets = new Map<string, Pass>();
  const visits = new Map<string, Pass>();
  sessions.allClosed.subscribe((personId) => {
    const agency = agencies.ownedBy(personId);
    for (const passes of [tickets, visits]) if (agency) revoke(passes, agency.id);
  });

  router.on('POST', '/agency/portal-access', ({ person }) => {
    const agency = agencies.ownedBy(person.id);
    if (!agency) throw new ApiError(403, 'AGENCY_REQUIRED', 'Sua conta ainda não administra uma agência.');
    return { ticket: issue(tickets, agency.id, timeToArrive) };
  });

  pages.on('/agency/', {
    get: () => ({ title: 'Orvik Agências', content: entrance, script: handIn }),
    post({ form }) {
      const agency = take(tickets, form.get('ticket') ?? '');
      if (!agency) return '/agency/ended';
      const area = form.get('area') === 'followup' ? 'followup' : 'home';
      return `/agency/${issue(visits, agency.id, timeToStay)}/${area}`;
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
      const agency = find(visits, params.secret!);
      if (!agency) return undefined;
      return { title: `${agency.name} · Orvik Agências`, content: agencyPage(agency, params.area === 'followup') };
    },
    post({ params }) {
      const agency = find(visits, params.secret!);
      if (!agency) return '/agency/ended';
      agency.isSecured = true;
      agencies.byId.touch(agency.id);
      return `/agency/${params.secret}/${params.area}`;
    },
  });

  function issue(passes: Map<string, Pass>, agencyId: string, time: number): string {
    revoke(passes, agencyId);
    const secret = randomBytes(24).toString('base64url');
    passes.set(secret, { agencyId, expiresAt: clock.now() + time });
    return secret;
  }

  function revoke(passes: Map<string, Pass>, agencyId: string): void {
    for (const [secret, pass] of passes) if (pass.agencyId === agencyId) passes.delete(secret);
  }

  function find(passes: Map<string, Pass>, secret: string): Agency | undefined {
    const pass = passes.get(secret);
    return pass && pass.expiresAt > clock.now() ? agencies.byId.get(pass.agencyId) : undefined;
  }

  function take(passes: Map<string, Pass>, secret: string): Agency | undefined {
    const agency = find(passes, secret);
    passes.delete(secret);
    return agency;
  }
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
