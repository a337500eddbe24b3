import { ChatController } from '../chat/chat_controller.ts';
import type { JsonMap } from '../data/json.ts';
import type { SessionController } from '../session/session_controller.ts';
import { FakeBackend } from './fake_backend.ts';
import { FakeSocket, settle } from './fake_live.ts';

export const everythingAllowed = {
  enabled: true,
  voiceMessages: true,
  audioCalls: true,
  videoCalls: true,
  gifts: true,
};

/** The chats of a signed-in user with a fake back-end. Change the fields, then refresh. */
export class FakeChat {
  readonly backend = new FakeBackend();
  settings: JsonMap = everythingAllowed;
  conversations: JsonMap[] = [];
  channels: JsonMap[] = [];
  readonly sockets: FakeSocket[] = [];
  readonly events: JsonMap[] = [];
  readonly session: SessionController;
  readonly chat: ChatController;

  constructor() {
    this.backend
      .on('GET', '/official/channels', () => ({ channels: this.channels }))
      .on('GET', '/chat/settings', () => ({ settings: this.settings }))
      .on('GET', '/chat/conversations', () => ({ conversations: this.conversations }))
      .on('POST', '/chat/socket-ticket', () => ({ ticket: 'chave' }));
    this.session = this.backend.session();
    this.chat = new ChatController(this.session, (address) => {
      const socket = new FakeSocket(address);
      this.sockets.push(socket);
      return socket;
    });
    this.chat.events.subscribe((event) => this.events.push(event));
  }

  get socket(): FakeSocket {
    return this.sockets.at(-1)!;
  }

  /** Resolves when the chats are loaded and the socket is open. */
  async connect(): Promise<void> {
    await settle();
    this.socket.open();
    await settle();
  }

  signOut(): void {
    this.session.user = undefined;
    this.session.phase = 'anonymous';
    this.session.clearMessage();
  }
}
