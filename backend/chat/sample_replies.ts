import { sampleCount, sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import type { Chats } from './all_conversations.ts';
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

/** How long it takes them to look at the phone, to decide about a stranger, and to write a character. */
const timeToLook = { least: 1_500, most: 5_000 };
const timeToDecide = { least: 3_000, most: 7_000 };
const perCharacter = 45;
const rememberedLines = 30;
/** A message from before a restart is still answered when it is no older than this. */
const stillFresh = 10 * 60_000;

/**
 * The place among the sample people of somebody whose part is played: nobody speaks for whoever is signed in, and the
 * first one is whom newcomers sign in as.
 */
export function playedPart(service: Service, personId: string): number | undefined {
  const isThere = service.sockets.labelled({ person: personId }).length > 0;
  const part = isThere ? -1 : sampleIds.indexOf(personId);
  return part > 0 ? part : undefined;
}

const sampleIds = Array.from({ length: sampleCount }, (_, index) => sampleId(index));

/** Sample people read what they are sent, accept strangers and answer, so that a newcomer has somebody to talk to. */
export function sampleReplies(chats: Chats): void {
  const { service } = chats;
  /** What each conversation waits for: somebody who goes on writing is heard out first. */
  const plans = new Map<Conversation, () => void>();

  const plan = (conversation: Conversation, delay: number, run: () => void) => {
    plans.get(conversation)?.();
    const callOff = service.clock.after(delay, () => {
      plans.delete(conversation);
      if (service.audience && chats.find(conversation.id) === conversation) run();
    });
    plans.set(conversation, callOff);
  };

  function heard(conversation: Conversation, message: Message): void {
    const answers = message.clientMessageId !== undefined || message.call?.endedReason === 'no_answer';
    const self = otherOf(conversation, message.senderId);
    const part = answers && service.audience ? playedPart(service, self) : undefined;
    if (part === undefined) return;
    plan(conversation, between(timeToLook), () => {
      if (chats.blocks.between(self, message.senderId)) return;
      if (conversation.request === 'accepted') {
        chats.markRead(conversation, self, message.id);
        say(conversation, self, answerTo(conversation, self, part));
      } else if (conversation.request === 'pending') {
        plan(conversation, between(timeToDecide), () => {
          chats.answerRequest(conversation, true);
          chats.markRead(conversation, self, message.id);
          say(conversation, self, [fresh(onAccepting, conversation), ...answerTo(conversation, self, part)]);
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

  chats.onWritten(heard);
  // What was being answered when the service stopped.
  service.clock.after(timeToLook.least, () => {
    for (const conversation of chats.all()) {
      const newest = conversation.messages.at(-1);
      if (newest && service.clock.now() - Date.parse(newest.createdAt) < stillFresh) heard(conversation, newest);
    }
  });
}

function answerTo(conversation: Conversation, self: string, part: number): string[] {
  const unanswered = conversation.messages.slice(
    1 + conversation.messages.findLastIndex(({ senderId, call }) => senderId === self && !call),
  );
  const newest = unanswered.at(-1);
  if (newest?.type === 'call') return [fresh(onMissedCall, conversation)];
  if (newest?.type === 'audio') return [fresh(onVoiceNote, conversation), fresh(questions, conversation)];
  if (newest?.type === 'gift') return [fresh(onGift, conversation)];
  const text = plainText(unanswered.map((message) => message.text ?? '').join(' '));
  // Whoever ends with a question wants that answered, whatever they said before it.
  const asked = /[^.!?]+\?+\s*$/.exec(text)?.[0].trim() ?? text;
  const topic = topics.find(({ heard }) => heard.test(asked));
  const lines = topic
    ? [fresh(topic.answers, conversation)]
    : [fresh(reactions, conversation), ...(Math.random() < 0.6 ? [fresh(questions, conversation)] : [])];
  return lines.map((line) =>
    line
      .replace('{sobre}', about[part] ?? aboutOthers[part % aboutOthers.length]!)
      .replace('{cidade}', cities[part % cities.length]!),
  );
}

/** A line that wasn't said lately, if there is one left. */
function fresh(lines: string[], { messages }: Conversation): string {
  const said = new Set(messages.slice(-rememberedLines).map(({ text }) => text));
  const left = lines.filter((line) => !said.has(line));
  const choices = left.length > 0 ? left : lines;
  return choices[Math.floor(Math.random() * choices.length)]!;
}

function between({ least, most }: { least: number; most: number }): number {
  return least + Math.random() * (most - least);
}
