import { randomBytes, randomUUID } from 'node:crypto';
import { hour, minute } from '../../contract/durations.ts';
import { voiceNoteSeconds } from '../../contract/request_limits.ts';
import type { Session } from '../accounts/sessions.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { Records } from '../restart/records.ts';
import type { StoredFiles } from '../restart/stored_files.ts';
import type { Chats } from './chats.ts';
import type { Content, Conversation } from './conversation_types.ts';
import { waveDuration } from './wave.ts';
import { requireAccepted } from './who_may_write.ts';

interface VoiceNote {
  id: string;
  personId: string;
  conversationId: string;
  durationMs: number;
  sent: boolean;
}

interface Ticket {
  noteId: string;
  session: Session;
  expiresAt: number;
}

const audioPath = '/api/v1/chat/audio/';
/** Long enough to pause and resume, because the browser requests a long note in ranges. */
const ticketLifetime = 10 * minute;
const timeToSend = hour;
/** The app sends each recording right after the upload, so more than this means that uploads were abandoned. */
const maxUnsentNotes = 3;
/** The limit per user, about 170 MB. The oldest notes are deleted first. */
const maxTotalDuration = hour;
const tooMany = new ApiError(
  429,
  'CHAT_AUDIO_TOO_FAST',
  'Foram muitos áudios em pouco tempo. Aguarde um minuto e tente novamente.',
);
const notFound = new ApiError(404, 'CHAT_AUDIO_NOT_FOUND', 'Este áudio não está mais disponível.');

/** Voice notes. The app uploads a recording, sends it in a message, and plays it with a ticket. */
export class VoiceNotes {
  private readonly notes = new Records<VoiceNote>();
  private readonly samples = new Map<string, () => Buffer>();
  /** Oldest first. */
  private readonly tickets = new Map<string, Ticket>();
  private readonly files: StoredFiles;

  constructor(private readonly chats: Chats) {
    const { service } = chats;
    this.files = service.files('voice');
    const recordings = new AttemptLimiter(service.clock, 20, 60_000, tooMany);

    service.router.onFile('/chat/conversations/:id/audio', ({ person, params, body }) => {
      const conversation = chats.get(person, params.id!);
      chats.settings.require(person, 'voiceMessages');
      requireAccepted(chats, conversation, person.id);
      const sound = Buffer.from(String(body.dataBase64 ?? ''), 'base64');
      const durationMs = waveDuration(sound, voiceNoteSeconds);
      if (durationMs === undefined) {
        throw new ApiError(422, 'INVALID_AUDIO', 'Não foi possível usar esta gravação. Grave novamente.');
      }
      recordings.count(person.id);
      const note = { id: randomUUID(), personId: person.id, conversationId: conversation.id, durationMs, sent: false };
      const unsent = [...this.notes.values()].filter(({ personId, sent }) => personId === person.id && !sent);
      // Deletes the oldest ones, to make room for the new one.
      for (const old of unsent.slice(0, 1 - maxUnsentNotes)) this.remove(old);
      this.files.write(note.id, sound);
      this.notes.set(note.id, note);
      this.deleteOldest(person.id);
      this.removeUnlessSent(note);
      return { audio: { id: note.id, durationMs } };
    });

    service.router.on('POST', '/chat/audio/:id/ticket', ({ person, session, params }) => {
      const note = this.notes.get(params.id!);
      if (!note?.sent) throw notFound;
      chats.get(person, note.conversationId);
      const now = service.clock.now();
      for (const [known, { expiresAt }] of this.tickets) {
        if (expiresAt > now) break;
        this.tickets.delete(known);
      }
      const ticket = randomBytes(24).toString('base64url');
      this.tickets.set(ticket, { noteId: note.id, session, expiresAt: now + ticketLifetime });
      return { url: `${audioPath}${ticket}.wav` };
    });

    // The ticket's address is enough to play a note, so it becomes invalid when the session ends.
    service.sessions.closed.subscribe((ended) => this.removeTickets(({ session }) => session === ended));

    service.media.on(`${audioPath}:ticket.wav`, ({ ticket }) => {
      const known = this.tickets.get(ticket!);
      if (!known || known.expiresAt <= service.clock.now()) return undefined;
      const body = this.samples.get(known.noteId)?.() ?? this.files.read(known.noteId);
      return body && { type: 'audio/wav', body, cacheControl: 'private, no-store' };
    });

    service.persistRecords('voice notes', this.notes, {
      restore: (notes) => {
        this.notes.replace(notes);
        for (const note of notes.values()) this.removeUnlessSent(note);
      },
    });

    chats.oldMessageDeleted.subscribe(({ audio }) => {
      const note = audio && this.notes.get(audio.id);
      if (note) this.remove(note);
    });
    chats.conversationDeleted.subscribe(({ id }) => {
      for (const note of this.notes.values()) if (note.conversationId === id) this.remove(note);
    });
  }

  /** Marks a recording as sent. It can be used once, by its user and in its conversation. */
  markSent(conversation: Conversation, personId: string, id: unknown): Content['audio'] {
    const note = this.notes.get(String(id));
    if (!note || note.sent || note.personId !== personId || note.conversationId !== conversation.id) throw notFound;
    note.sent = true;
    this.notes.touch(note.id);
    return { id: note.id, durationMs: note.durationMs };
  }

  /** Adds a sample recording, which is generated when it is played. */
  addSample(conversation: Conversation, personId: string, id: string, make: () => Buffer, durationMs: number) {
    this.samples.set(id, make);
    this.notes.set(id, { id, personId, conversationId: conversation.id, durationMs, sent: true });
    return { id, durationMs };
  }

  private deleteOldest(personId: string): void {
    let kept = 0;
    for (const note of [...this.notes.values()].reverse()) {
      if (note.personId !== personId) continue;
      kept += note.durationMs;
      if (kept > maxTotalDuration) this.remove(note);
    }
  }

  private removeUnlessSent(note: VoiceNote): void {
    if (note.sent) return;
    this.chats.service.clock.after(timeToSend, () => {
      if (!note.sent) this.remove(note);
    });
  }

  private remove({ id }: VoiceNote): void {
    this.notes.delete(id);
    this.files.remove(id);
    this.removeTickets(({ noteId }) => noteId === id);
  }

  private removeTickets(isOver: (ticket: Ticket) => boolean): void {
    for (const [ticket, about] of this.tickets) if (isOver(about)) this.tickets.delete(ticket);
  }
}
