import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { resolve } from 'node:path';
import { WebSocketServer } from 'ws';
import { callerOf, isFromDeveloper } from './dev_hooks/developer_access.ts';
import { DevTools } from './dev_hooks/general_hooks.ts';
import { features } from './features.ts';
import { handleApiRequest, handleDevRequest, originOf } from './http/api_requests.ts';
import { AppFiles } from './http/app_files.ts';
import { send } from './http/file_sending.ts';
import { removeSamplePeople } from './people/sample_people.ts';
import { isDamage, notReadable, notWritable, StateDatabase, StateError } from './restart/state_database.ts';
import { Service } from './service.ts';

export interface ServerOptions {
  /** 0 means any free port. */
  port: number;
  host?: string;
  /** The folder of the built app. */
  app?: string;
  /** Logs nothing to the console. */
  quiet?: boolean;
  production?: boolean;
  /** The folder where people, sessions, money and running lives are saved. Without it, a restart loses them. */
  stateFolder?: string;
  /** Deletes the saved state in that folder. */
  fresh?: boolean;
}

export interface RunningServer {
  /** For example `http://localhost:4420`. */
  address: string;
  service: Service;
  close(): Promise<void>;
}

const maxMessageSize = 1024 * 1024;
const saveInterval = 1_000;

export async function startServer({
  port,
  host,
  app = resolve(import.meta.dirname, '../dist'),
  quiet = false,
  production = process.env.NODE_ENV === 'production',
  stateFolder,
  fresh = false,
}: ServerOptions): Promise<RunningServer> {
  const state = stateFolder === undefined ? undefined : new StateDatabase(stateFolder, { fresh });
  const hasSamplePeople = !production || process.env.DEMO === '1';
  const { service, dev } = setUp();
  // An earlier start may have saved sample people, who were restored with the state.
  if (!hasSamplePeople) removeSamplePeople(service);
  const files = new AppFiles(app);

  /** How many requests of each connection have no response yet. */
  const waiting = new WeakMap<Socket, number>();
  const server = createServer((request, response) => {
    const { socket } = request;
    const others = waiting.get(socket) ?? 0;
    // Browsers and proxies wait for each response. Thousands of requests sent at once would block all others for seconds.
    // A few are allowed, because clients on this machine can have read a large response before Node reports it as sent.
    if (others >= 10) {
      socket.destroy();
      return;
    }
    waiting.set(socket, others + 1);
    // Counted down later, because Node handles requests with a body that arrive together one by one, without a pause.
    response.once('close', () => setImmediate(() => waiting.set(socket, waiting.get(socket)! - 1)));
    handleRequest(request, response).catch((error) => {
      console.error(error);
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    });
  });
  // Longer than browsers keep an idle connection. Otherwise the server could close one just as a request is sent over
  // it.
  server.keepAliveTimeout = 310_000;

  function setUp({ isSecondTry = false } = {}): { service: Service; dev?: DevTools } {
    const service = new Service({ quiet, production, folder: stateFolder });
    const dev = production ? undefined : new DevTools(service);
    for (const feature of features) feature(service);
    // Already before the state is restored, because each deletion searches the data of all users.
    if (!hasSamplePeople) removeSamplePeople(service);
    if (!state) return { service, dev };
    try {
      service.persistedState.restore(state.load());
      return { service, dev };
    } catch (error) {
      service.stop();
      if (!isDamage(error)) {
        state.close();
        throw notReadable(stateFolder!, error);
      }
      if (production || isSecondTry) {
        state.close();
        const advice = 'Replace the files state.* there with a backup, or move them away to start without the data.';
        throw new StateError(`The data in ${stateFolder} can't be read. ${advice}`, { cause: error });
      }
      console.error('The state of the last run is damaged', error);
      state.setAside();
      return setUp({ isSecondTry: true });
    }
  }

  async function handleRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = urlOf(request);
    if (!url) {
      response.writeHead(400).end();
    } else if (isFile(url) && (request.method === 'GET' || request.method === 'HEAD')) {
      await sendMedia(request, response, url);
    } else if (url.pathname.startsWith('/api/v1/')) {
      await handleApiRequest(service, dev, request, response, url);
    } else if (/^\/dev(\/|$)/.test(url.pathname)) {
      if (dev && isFromDeveloper(request)) await handleDevRequest(service.dev.router, request, response, url);
      else response.writeHead(404).end();
    } else if (service.pages.has(url)) {
      await service.pages.handle(request, response, url, {
        origin: originOf(request),
        caller: callerOf(request, production),
      });
    } else if (request.method !== 'GET' && request.method !== 'HEAD') {
      response.writeHead(405, { Allow: 'GET, HEAD' }).end();
    } else {
      await sendAppFile(request, response, url);
    }
  }

  async function sendMedia(request: IncomingMessage, response: ServerResponse, url: URL): Promise<void> {
    const file = await service.media.find(url);
    // Lets pages of other origins draw these pictures into a canvas.
    response.setHeader('Access-Control-Allow-Origin', '*');
    if (!file) {
      response.writeHead(404).end();
      return;
    }
    const body = typeof file.body === 'string' ? Buffer.from(file.body) : file.body;
    await send(request, response, { type: file.type, body, cacheControl: file.cacheControl ?? 'public, max-age=3600' });
  }

  async function sendAppFile(request: IncomingMessage, response: ServerResponse, url: URL): Promise<void> {
    const file = await files.find(decodedPath(url));
    if (file) {
      await send(request, response, file);
      return;
    }
    response.writeHead(404, { 'Content-Type': 'text/plain; charset=utf-8' });
    response.end('Not found. The app is built with "npm run build".');
  }

  const sockets = new WebSocketServer({ noServer: true, maxPayload: maxMessageSize });
  server.on('upgrade', (request, stream: Socket, head) => {
    // Without this listener, a client that disconnects before the response would crash the process.
    stream.on('error', () => {});
    const url = urlOf(request);
    const open = url && service.sockets.find(url);
    if (!open) {
      stream.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
      return;
    }
    sockets.handleUpgrade(request, stream, head, (socket) => {
      // `ws` also emits `close` for a broken connection, and the features listen to that.
      socket.on('error', () => {});
      open(socket);
    });
  });

  if (fresh) service.removeFiles();
  if (state) {
    service.persistedState.save = (changes) => state.save(changes);
    try {
      service.persistedState.saveNow();
    } catch {
      throw notWritable(stateFolder!);
    }
  }

  await new Promise<void>((listening, failed) => {
    server.once('error', failed);
    // By default, only 511 new connections can wait to be accepted. Browsers retry the others after a second or more.
    server.listen({ port, host, backlog: 4096 }, listening);
  });
  const saving = state && setInterval(() => service.persistedState.saveAll(), saveInterval).unref();

  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    service,
    close: () =>
      new Promise((closed) => {
        clearInterval(saving);
        service.stop();
        for (const socket of sockets.clients) socket.terminate();
        server.close(() => {
          service.persistedState.saveAll();
          service.persistedState.save = undefined;
          state?.close();
          closed();
        });
        server.closeAllConnections();
      }),
  };
}

/** Pictures, films and sounds, which are not sent as JSON. */
function isFile({ pathname }: URL): boolean {
  return /^\/(media|assets\/frames|api\/v1\/(gift-assets|chat\/audio|lives\/audio\/music))\//.test(pathname);
}

function urlOf(request: IncomingMessage): URL | undefined {
  return URL.canParse(request.url ?? '', 'http://localhost') ? new URL(request.url!, 'http://localhost') : undefined;
}

function decodedPath(url: URL): string {
  try {
    return decodeURIComponent(url.pathname);
  } catch {
    return url.pathname;
  }
}
