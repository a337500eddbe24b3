import { minute } from '../../contract/durations.ts';
import type { Person } from '../people/people.ts';
import { sampleCount, sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import type { Chats } from './chats.ts';
import { type Conversation, type Message, otherOf } from './conversation_types.ts';
import { plainText } from './plain_text.ts';
import {
  about,
  aboutOthers,
  cities,
  onAccepting,
  onGift,
  onMissedCall,
  onVoiceNote,
  questions,
  reactions,
  topics,
} from './sample_reply_lines.ts';

/** Milliseconds until a sample person reads a message, accepts a stranger, and writes one character. */
const timeToLook = { min: 1_500, max: 5_000 };
const timeToDecide = { min: 3_000, max: 7_000 };
const perCharacter = 45;
const rememberedLines = 30;
/** After a restart, messages up to this age still get an answer. */
const stillFresh = 10 * minute;

/**
 * Returns the number of a sample person if they are simulated at the moment. Signed-in users aren't, nor is the first
 * one, which new users sign in as.
 */
export function simulatedPersonIndex(service: Service, personId: string): number | undefined {
  if (service.sockets.labelled({ person: personId }).length > 0) return undefined;
  const index = sampleIds.indexOf(personId);
  return index > 0 ? index : undefined;
}

export function isSimulated(service: Service, { id }: Person): boolean {
  return simulatedPersonIndex(service, id) !== undefined;
}

const sampleIds = Array.from({ length: sampleCount }, (_, index) => sampleId(index));

/** Simulates sample people in chats: they read messages, accept strangers and answer. */
export function simulateReplies(chats: Chats): void {
  const { service } = chats;
  /** The next step in each conversation. A new message replaces it, so that an answer comes after the last one. */
  const plans = new Map<Conversation, () => void>();

  const plan = (conversation: Conversation, delay: number, run: () => void) => {
    plans.get(conversation)?.();
    const cancel = service.clock.after(delay, () => {
      plans.delete(conversation);
      if (service.audience && chats.find(conversation.id) === conversation) run();
    });
    plans.set(conversation, cancel);
  };

  function heard(conversation: Conversation, message: Message): void {
    // Only messages that were sent with the app have a `clientMessageId`, so sample people don't answer each other.
    const isFromApp = message.clientMessageId !== undefined;
    const isMissedCall = message.call?.endedReason === 'no_answer';
    if (!service.audience || !(isFromApp || isMissedCall)) return;
    const self = otherOf(conversation, message.senderId);
    const index = simulatedPersonIndex(service, self);
    if (index === undefined) return;
    plan(conversation, between(timeToLook), () => {
      if (chats.blocks.between(self, message.senderId)) return;
      if (conversation.request === 'accepted') {
        chats.markRead(conversation, self, message.id);
        say(conversation, self, answerTo(conversation, self, index));
      } else if (conversation.request === 'pending') {
        plan(conversation, between(timeToDecide), () => {
          chats.answerRequest(conversation, true);
          chats.markRead(conversation, self, message.id);
          say(conversation, self, [fresh(onAccepting, conversation), ...answerTo(conversation, self, index)]);
        });
      }
    });
  }

  function say(conversation: Conversation, self: string, [line, ...more]: string[]): void {
    if (!line) return;
    plan(conversation, 800 + line.length * perCharacter, () => {
      if (chats.blocks.between(...conversation.people)) return;
      chats.write(conversation, { type: 'text', text: line, senderId: self });
      say(conversation, self, more);
    });
  }

  chats.messageWritten.subscribe(heard);
  // Resumes answers that were pending when the back-end stopped.
  service.clock.after(timeToLook.min, () => {
    for (const conversation of chats.all()) {
      const newest = conversation.messages.at(-1);
      if (newest && service.clock.now() - Date.parse(newest.createdAt) < stillFresh) heard(conversation, newest);
    }
  });
}

function answerTo(conversation: Conversation, self: string, index: number): string[] {
  const unanswered = conversation.messages.slice(
    1 + conversation.messages.findLastIndex(({ senderId, call }) => senderId === self && !call),
  );
  const newest = unanswered.at(-1);
  if (newest?.type === 'call') return [fresh(onMissedCall, conversation)];
  if (newest?.type === 'audio') return [fresh(onVoiceNote, conversation), fresh(questions, conversation)];
  if (newest?.type === 'gift') return [fresh(onGift, conversation)];
  const text = plainText(unanswered.map((message) => message.text ?? '').join(' '));
  // If the text ends with a question, only the question is answered.
  const asked = /[^.!?]+\?+\s*$/.exec(text)?.[0].trim() ?? text;
  const topic = topics.find(({ heard }) => heard.test(asked));
  const lines = topic
    ? [fresh(topic.answers, conversation)]
    : [fresh(reactions, conversation), ...(Math.random() < 0.6 ? [fresh(questions, conversation)] : [])];
  return lines.map((line) =>
    line
      .replace('{sobre}', about[index] ?? aboutOthers[index % aboutOthers.length]!)
      .replace('{cidade}', cities[index % cities.length]!),
  );
}

/** Picks a random line that hasn't been used lately, if there is one. */
function fresh(lines: string[], { messages }: Conversation): string {
  const said = new Set(messages.slice(-rememberedLines).map(({ text }) => text));
  const left = lines.filter((line) => !said.has(line));
  const choices = left.length > 0 ? left : lines;
  return choices[Math.floor(Math.random() * choices.length)]!;
}

function between({ min, max }: { min: number; max: number }): number {
  return min + Math.random() * (max - min);
}
