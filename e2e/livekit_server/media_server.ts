import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { gunzipSync } from 'node:zlib';
import {
  DisconnectReason,
  JoinRequest,
  JoinResponse,
  LeaveRequest,
  LeaveRequest_Action,
  ReconnectResponse,
  SignalResponse,
  WrappedJoinRequest,
  WrappedJoinRequest_Compression,
} from '@livekit/protocol';
import { type WebSocket, WebSocketServer } from 'ws';
import { newId, Participant, type Room } from './participant.ts';
import { type Ticket, Tickets } from './tickets.ts';

const access: [key: string, secret: string] = ['key', 'a secret of thirty-two letters, or more'];
const serverInfo = { version: '1.9.0', protocol: 18, region: 'test' };
const tellSpeakersEvery = 500;

/**
 * A small LiveKit server for tests, where the real one isn't available. It implements enough of the public protocol for
 * the real client and for the back-end's requests. It supports VP8 and Opus, one connection per browser, and no TURN.
 */
export class MediaServer {
  private readonly rooms = new Map<string, Room>();
  private readonly tickets = new Tickets(access);
  private readonly cutOff = new Set<string>();
  private readonly sockets = new WebSocketServer({ noServer: true });
  private readonly speaking = new Set<string>();
  private readonly timer = setInterval(() => this.tellSpeakers(), tellSpeakersEvery);
  private readonly server = createServer((request, response) => {
    this.serve(request, response).catch((error) => response.writeHead(500).end(String(error)));
  }).on('upgrade', (...call) => void this.upgrade(...call));

  static async start(port = 0): Promise<MediaServer> {
    const made = new MediaServer();
    await new Promise<void>((listening) => made.server.listen(port, listening));
    return made;
  }

  /** Environment variables that make the back-end use this server. */
  get environment(): Record<string, string> {
    const [LIVEKIT_API_KEY, LIVEKIT_API_SECRET] = access;
    const { port } = this.server.address() as AddressInfo;
    return { LIVEKIT_URL: `ws://localhost:${port}`, LIVEKIT_API_KEY, LIVEKIT_API_SECRET };
  }

  find(identity: string): Participant | undefined {
    return [...this.rooms.values()].map((room) => room.get(identity)).find(Boolean);
  }

  /** Blocks signalling and media of a participant until `mend`. */
  cut(identity: string): void {
    this.cutOff.add(identity);
    this.find(identity)?.loseLine();
  }

  mend(identity: string): void {
    this.cutOff.delete(identity);
    const participant = this.find(identity);
    if (participant) participant.peer.deaf = false;
  }

  async close(): Promise<void> {
    clearInterval(this.timer);
    for (const room of this.rooms.values()) for (const participant of [...room.values()]) participant.leave();
    for (const socket of this.sockets.clients) socket.terminate();
    this.server.closeAllConnections();
    await new Promise((closed) => this.server.close(closed));
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url!, 'http://server');
    const respond = (status: number, body: object) => {
      response.writeHead(status, { 'Access-Control-Allow-Origin': '*', 'Content-Type': 'application/json' });
      response.end(JSON.stringify(body));
    };
    if (url.pathname.endsWith('/RemoveParticipant')) {
      const order = JSON.parse(Buffer.concat(await request.toArray()).toString());
      if (!(await this.tickets.mayOrder(request.headers.authorization, order.room))) return respond(403, {});
      return respond(this.remove(order) ? 200 : 404, {});
    }
    if (!url.pathname.endsWith('/validate')) return respond(404, {});
    // The client asks here why its socket was refused.
    const ticket = await this.tickets.read(url.searchParams.get('access_token') ?? '').catch(() => undefined);
    if (ticket && this.cutOff.has(ticket.sub)) request.socket.destroy();
    else respond(ticket ? 200 : 401, {});
  }

  private remove({ room, identity, revokeTokenTs }: Record<string, string>): boolean {
    if (revokeTokenTs) this.tickets.revoke(room!, identity!, Number(revokeTokenTs));
    const participant = this.rooms.get(room!)?.get(identity!);
    participant?.leave(DisconnectReason.PARTICIPANT_REMOVED);
    return participant !== undefined;
  }

  private async upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    const url = new URL(request.url!, 'http://server');
    const ticket = await this.tickets.read(url.searchParams.get('access_token') ?? '').catch(() => undefined);
    if (!ticket) return void socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n');
    if (this.cutOff.has(ticket.sub)) return void socket.destroy();
    // The client tries this older path when the first one fails.
    if (url.pathname !== '/rtc/v1') return void socket.end('HTTP/1.1 404 Not Found\r\n\r\n');
    this.sockets.handleUpgrade(request, socket, head, (opened) => {
      this.welcome(opened, ticket, readJoinRequest(url)).catch((error) => console.error('not welcomed', error));
    });
  }

  private async welcome(socket: WebSocket, ticket: Ticket, request: JoinRequest): Promise<void> {
    const room: Room = this.rooms.get(ticket.video.room) ?? new Map();
    this.rooms.set(ticket.video.room, room);
    const before = room.get(ticket.sub);
    if (request.reconnect) {
      if (before && before.sid === request.participantSid) {
        before.attach(socket);
        return before.say({ case: 'reconnect', value: new ReconnectResponse({ serverInfo }) });
      }
      const value = new LeaveRequest({
        reason: DisconnectReason.STATE_MISMATCH,
        action: LeaveRequest_Action.RECONNECT,
      });
      return socket.send(new SignalResponse({ message: { case: 'leave', value } }).toBinary());
    }
    before?.leave(DisconnectReason.DUPLICATE_IDENTITY);
    const others = [...room.values()].filter(({ hidden }) => !hidden);
    const participant = new Participant(ticket, room, this.tickets);
    room.set(ticket.sub, participant);
    participant.attach(socket);
    const value = new JoinResponse({
      room: { sid: newId('RM'), name: ticket.video.room },
      participant: participant.info,
      otherParticipants: others.map(({ info }) => info),
      ...{ serverInfo, serverVersion: serverInfo.version, pingInterval: 5, pingTimeout: 15 },
      enabledPublishCodecs: [{ mime: 'video/VP8' }, { mime: 'audio/opus' }],
    });
    participant.say({ case: 'join', value });
    participant.tellRoom();
    if (request.publisherOffer) await participant.answer(request.publisherOffer);
  }

  private tellSpeakers(): void {
    for (const room of this.rooms.values()) {
      const speakers = [...room.values()].flatMap(({ sid, tracks }) => {
        const levels = [...tracks.values()].flatMap(({ feed }) => (feed && !feed.muted ? [feed.level] : []));
        const level = Math.max(0, 1 - Math.min(127, ...levels) / 60);
        const active = level > 0.4;
        if (!active && !this.speaking.delete(sid)) return [];
        if (active) this.speaking.add(sid);
        return [{ sid, level: active ? level : 0, active }];
      });
      if (speakers.length === 0) continue;
      for (const participant of room.values()) {
        participant.say({ case: 'speakersChanged', value: { speakers } as never });
      }
    }
  }
}

function readJoinRequest(url: URL): JoinRequest {
  const { joinRequest, compression } = WrappedJoinRequest.fromBinary(
    Buffer.from(url.searchParams.get('join_request')!, 'base64url'),
  );
  const isPacked = compression === WrappedJoinRequest_Compression.GZIP;
  return JoinRequest.fromBinary(isPacked ? gunzipSync(joinRequest) : joinRequest);
}
