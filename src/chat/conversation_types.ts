import { readDate } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonBigInt, jsonInt, jsonMap, jsonText } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { cutLongWords } from '../people/long_words.ts';
import { initialsOf } from '../people/orvik_user.ts';

/** The other user of a conversation or call, or the sender of a message. */
export class ChatPerson {
  readonly id: string;
  readonly publicId: string;
  readonly displayName: string;
  readonly avatarUrl: string | undefined;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.publicId = jsonText(json.publicId) ?? '';
    this.displayName = cutLongWords(jsonText(json.displayName) ?? tr('Pessoa'));
    this.avatarUrl = jsonText(json.avatarUrl);
  }

  get initials(): string {
    return initialsOf(this.displayName);
  }
}

export class ChatMessage {
  /** A decimal number of any length. Messages are sorted by it. */
  readonly id: string;
  readonly sequence: bigint;
  readonly conversationId: string;
  /** The id that the sender's device has created. It is the idempotency key of the message. */
  readonly clientMessageId: string;
  /** "text", "audio", "gift" or "call". */
  readonly type: string;
  readonly text: string;
  readonly sender: ChatPerson;
  readonly createdAt: Date | undefined;
  readonly audio: JsonMap;
  readonly gift: JsonMap;
  readonly call: JsonMap;
  /** The quoted message. Quotes within it are removed. */
  readonly replyTo: ChatMessage | undefined;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.sequence = jsonBigInt(this.id) ?? 0n;
    this.conversationId = jsonText(json.conversationId) ?? '';
    this.clientMessageId = jsonText(json.clientMessageId) ?? '';
    this.type = jsonText(json.type) ?? 'text';
    this.text = jsonText(json.text) ?? '';
    this.sender = new ChatPerson(jsonMap(json.sender));
    this.createdAt = readDate(json.createdAt);
    this.audio = jsonMap(json.audio);
    this.gift = jsonMap(json.gift);
    this.call = jsonMap(json.call);
    this.replyTo = isJsonMap(json.replyTo) ? new ChatMessage({ ...json.replyTo, replyTo: null }) : undefined;
  }

  /** The message in one line, for lists and quotes. */
  get preview(): string {
    switch (this.type) {
      case 'audio':
        return tr('Mensagem de voz');
      case 'gift':
        return tr('Presente: {0}', [jsonText(this.gift.name) ?? 'Orvik']);
      case 'call':
        return this.call.kind === 'video' ? tr('Chamada de vídeo') : tr('Chamada de áudio');
      default:
        return this.text;
    }
  }
}

export class ChatConversation {
  readonly id: string;
  /** The id of the newest message that the other user has read, or "0". */
  readonly peerReadId: string;
  readonly user: ChatPerson;
  readonly blockedByMe: boolean;
  /** One of the two users has blocked the other. */
  readonly interactionBlocked: boolean;
  /**
   * "accepted", "pending" or "declined". The first message to a new contact is a request that they can accept or
   * decline.
   */
  readonly requestStatus: string;
  readonly requestDirection: string | undefined;
  readonly requestMessageSent: boolean;
  readonly canSendMessage: boolean;
  readonly unreadCount: number;
  readonly lastMessage: ChatMessage | undefined;
  readonly updatedAt: Date | undefined;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.peerReadId = jsonText(json.peerReadId) ?? '0';
    this.user = new ChatPerson(jsonMap(json.user));
    this.blockedByMe = json.blockedByMe === true;
    this.interactionBlocked = json.interactionBlocked === true;
    this.requestStatus = jsonText(json.requestStatus) ?? 'accepted';
    this.requestDirection = jsonText(json.requestDirection);
    this.requestMessageSent = json.requestMessageSent === true;
    this.canSendMessage =
      typeof json.canSendMessage === 'boolean' ? json.canSendMessage : this.isAccepted && !this.interactionBlocked;
    this.unreadCount = jsonInt(json.unreadCount);
    this.lastMessage = isJsonMap(json.lastMessage) ? new ChatMessage(json.lastMessage) : undefined;
    this.updatedAt = readDate(json.updatedAt);
  }

  get isAccepted(): boolean {
    return this.requestStatus === 'accepted';
  }

  get requestIncoming(): boolean {
    return this.requestDirection === 'incoming';
  }

  get requestOutgoing(): boolean {
    return this.requestDirection === 'outgoing';
  }
}

/** What the back-end allows the user in chats. */
export class ChatSettings {
  readonly enabled: boolean;
  readonly voiceMessages: boolean;
  readonly audioCalls: boolean;
  readonly videoCalls: boolean;
  readonly gifts: boolean;
  /** What users may do in a public demo. */
  readonly demoMode: 'registered-text' | 'persona-read-only' | undefined;

  private constructor(json: JsonMap, demo: boolean) {
    this.enabled = json.enabled === true;
    this.voiceMessages = !demo && json.voiceMessages === true;
    this.audioCalls = !demo && json.audioCalls === true;
    this.videoCalls = !demo && json.videoCalls === true;
    this.gifts = !demo && json.gifts === true;
    if (demo) this.demoMode = json.demoMode === 'registered-text' ? 'registered-text' : 'persona-read-only';
  }

  static readonly off = new ChatSettings({}, false);

  static fromJson(json: JsonMap, { demo = false } = {}): ChatSettings {
    return new ChatSettings(json, demo);
  }
}
