import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Caller } from '../dev_hooks/developer_access.ts';
import type { RateLimiter } from '../limits/rate_limiter.ts';
import { ApiError, PathPattern } from './router.ts';

/** Markup that is safe to insert into a page. */
export class Html {
  constructor(readonly text: string) {}
}

type Part = Html | Html[] | string | number | false | undefined;

/** Builds markup. Values are escaped unless they are `Html`. */
export function html(strings: TemplateStringsArray, ...values: Part[]): Html {
  return new Html(String.raw({ raw: strings }, ...values.map(toMarkup)));
}

function toMarkup(value: Part): string {
  if (value === false || value === undefined) return '';
  if (value instanceof Html) return value.text;
  if (Array.isArray(value)) return value.map(toMarkup).join('');
  return `${value}`.replace(/[&<>"']/g, (sign) => `&#${sign.codePointAt(0)};`);
}

interface Visitor {
  /** The origin that the visitor used, such as `http://localhost:4420`. */
  origin: string;
  caller: Caller;
}

interface Visit extends Visitor {
  params: Record<string, string>;
  /** The submitted form; empty for a GET request. */
  form: URLSearchParams;
}

interface PageHandlers {
  /** Returns undefined if the page doesn't exist. */
  get(visit: Visit): Page | undefined;
  /** Handles a submitted form and returns the address to redirect to. */
  post?(visit: Visit): string;
}

interface Page {
  title: string;
  content: Html;
  /** Reloads the page after this many seconds. */
  refresh?: number;
  /** The page's inline script. No others can run. */
  script?: string;
}

const maxFormLength = 10_000;
const policy =
  "default-src 'none'; style-src 'unsafe-inline'; img-src 'self'; form-action 'self'; frame-ancestors 'none'; base-uri 'none'";
const headers = {
  'Content-Type': 'text/html; charset=utf-8',
  'Cache-Control': 'no-store',
  // The address alone gives access to such a page, so it must not leak.
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
};

/** Pages outside the app: a payment provider's page and the portals. */
export class Pages {
  private readonly pages: { pattern: PathPattern; handlers: PageHandlers }[] = [];

  constructor(private readonly writes: RateLimiter) {}

  on(path: string, handlers: PageHandlers): void {
    this.pages.push({ pattern: new PathPattern(path), handlers });
  }

  has(url: URL): boolean {
    return this.pages.some(({ pattern }) => pattern.match(url.pathname));
  }

  async handle(request: IncomingMessage, response: ServerResponse, url: URL, visitor: Visitor): Promise<void> {
    try {
      await this.respond(request, response, url, visitor);
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      show(response, error.status, { title: 'Aguarde um momento', content: html`<h1>${error.message}</h1>` });
    }
  }

  private async respond(request: IncomingMessage, response: ServerResponse, url: URL, visitor: Visitor): Promise<void> {
    const { pattern, handlers } = this.pages.find(({ pattern }) => pattern.match(url.pathname))!;
    const params = pattern.match(url.pathname)!;
    if (request.method === 'POST' && handlers.post) {
      this.writes.count(undefined, visitor.caller);
      const form = new URLSearchParams(await formOf(request));
      response
        .writeHead(303, { Location: handlers.post({ ...visitor, params, form }), 'Cache-Control': 'no-store' })
        .end();
      return;
    }
    if (request.method !== 'GET' && request.method !== 'HEAD') {
      response.writeHead(405, { Allow: handlers.post ? 'GET, HEAD, POST' : 'GET, HEAD' }).end();
      return;
    }
    const page = handlers.get({ ...visitor, params, form: new URLSearchParams() });
    const shown = page ?? { title: 'Página não encontrada', content: html`<h1>Esta página não existe mais.</h1>` };
    show(response, page ? 200 : 404, shown, request.method === 'HEAD');
  }
}

function show(response: ServerResponse, status: number, page: Page, withoutContent = false): void {
  response.writeHead(status, { ...headers, 'Content-Security-Policy': policyFor(page.script) });
  response.end(withoutContent ? undefined : documentOf(page).text);
}

function policyFor(script: string | undefined): string {
  if (script === undefined) return policy;
  return `${policy}; script-src 'sha256-${createHash('sha256').update(script).digest('base64')}'`;
}

async function formOf(request: IncomingMessage): Promise<string> {
  let text = '';
  for await (const chunk of request) {
    text += chunk;
    if (text.length > maxFormLength) return '';
  }
  return text;
}

function documentOf({ title, content, refresh, script }: Page): Html {
  return html`<!doctype html>
<html lang="pt-BR">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <meta name="color-scheme" content="light dark" />
    ${refresh !== undefined && html`<meta http-equiv="refresh" content="${refresh}" />`}
    <link rel="icon" href="/assets/orvik/icon-100.png" />
    <title>${title}</title>
    <style>${style}</style>
  </head>
  <body>
    <main>${content}</main>
    ${script !== undefined && html`<script>${new Html(script)}</script>`}
  </body>
</html>`;
}

const style = new Html(`
  :root {
    --background: light-dark(#f4f6f9, #0e1116);
    --surface: light-dark(#fff, #181c23);
    --text: light-dark(#1a2230, #f1f4f8);
    --muted: light-dark(#5c6778, #9aa5b5);
    --line: light-dark(#dde3ea, #2b313b);
    --accent: light-dark(#0b6e5b, #4fd6b8);
    --on-accent: light-dark(#fff, #06241d);
  }
  * { box-sizing: border-box; }
  body {
    min-height: 100dvh; margin: 0; padding: 1.25rem; display: grid; place-items: center;
    background: var(--background); color: var(--text); font: 0.9375rem/1.5 system-ui, sans-serif;
  }
  main {
    width: min(100%, 26rem); padding: 1.75rem; border: 1px solid var(--line); border-radius: 1.25rem;
    background: var(--surface); box-shadow: 0 1.25rem 3rem #0002; overflow-wrap: anywhere;
  }
  h1 { margin: 0 0 0.5rem; font-size: 1.375rem; line-height: 1.25; text-wrap: balance; }
  p { margin: 0 0 1rem; }
  .brand { display: flex; justify-content: space-between; gap: 1rem; margin-bottom: 1.5rem; font-weight: 600; }
  .brand span, .muted, dt { color: var(--muted); font-weight: 400; }
  .muted { font-size: 0.8125rem; }
  .amount { margin: 0; font-size: 2.5rem; font-weight: 650; letter-spacing: -0.03em; line-height: 1.2; }
  dl { display: grid; grid-template-columns: auto 1fr; gap: 0.5rem 1rem; margin: 1.25rem 0; padding: 1rem 0; border-block: 1px solid var(--line); }
  main > :last-child { margin-bottom: 0; padding-bottom: 0; }
  dl:last-child { border-bottom: 0; }
  dd { margin: 0; text-align: end; font-weight: 600; }
  form { display: grid; gap: 0.625rem; margin: 0; }
  form + form { margin-top: 0.5rem; }
  form.apart { margin-top: 1.75rem; padding-top: 1.25rem; border-top: 1px solid var(--line); }
  input {
    width: 100%; min-height: 3rem; padding: 0.5rem 0.875rem; border: 1px solid var(--line); border-radius: 0.875rem;
    background: var(--background); color: inherit; font: inherit;
  }
  button, .button {
    display: flex; justify-content: center; align-items: center; gap: 0.75rem; width: 100%; min-height: 3rem;
    padding: 0.5rem 1rem; border: 1px solid var(--line); border-radius: 0.875rem; background: none; color: inherit;
    font: inherit; font-weight: 600; text-decoration: none; cursor: pointer;
  }
  button.main { border-color: transparent; background: var(--accent); color: var(--on-accent); }
  button:hover, .button:hover { border-color: var(--accent); }
  :focus-visible { outline: 3px solid var(--accent); outline-offset: 2px; }
  .code { display: block; width: min(100%, 17rem); margin: 1.25rem auto; padding: 0.875rem; border-radius: 1rem; background: #fff; }
  .code svg { display: block; width: 100%; height: auto; }
  .spread { justify-content: space-between; }
`);
