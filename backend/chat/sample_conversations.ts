import { day, hour, minute } from '../../contract/durations.ts';
import { gifts } from '../gifts/gift_catalog.ts';
import { sampleId, stableId } from '../people/sample_people.ts';
import type { Chats } from './chats.ts';
import type { Content, Conversation, RequestStatus } from './conversation_types.ts';
import { longFriendship } from './sample_friendship.ts';
import { guitarDuration, guitarRecording } from './sample_voice_note.ts';
import type { VoiceNotes } from './voice_notes.ts';

interface Turn extends Partial<Content> {
  by: 'self' | 'them';
  /** Time since the previous message. */
  after?: number;
  /** Index of the message that it replies to. */
  answers?: number;
}

interface Sample {
  /** The number of the sample person who owns the conversation; Ana by default. */
  self?: number;
  /**
   * The number of the other sample person. Use each only once, and not `friend`: the conversation's id is made from it.
   */
  person: number;
  /** Time since the last message. */
  ago: number;
  request?: RequestStatus;
  /** How many of the last messages the owner hasn't read. */
  unread?: number;
  turns: Turn[];
}

const self = (text: string, more: Partial<Turn> = {}): Turn => ({ by: 'self', text, ...more });
const they = (text: string, more: Partial<Turn> = {}): Turn => ({ by: 'them', text, ...more });

function given(id: string, quantity: number): Partial<Content> {
  const { name, diamonds } = gifts.find((gift) => gift.id === id)!;
  return { type: 'gift', gift: { id, name, quantity, earnedCoins: `${(Number(diamonds) * quantity) / 2}` } };
}

const called = (kind: 'audio' | 'video', endedReason: string, durationSeconds = 0): Partial<Content> => ({
  type: 'call',
  call: { kind, endedReason, durationSeconds },
});

const samples: Sample[] = [
  {
    person: 4,
    ago: 12 * minute,
    unread: 2,
    turns: [
      self('Camila, que voz foi aquela ontem? 😭💜'),
      they('Para, que eu fico sem graça kkkk obrigada!!'),
      they('Você ficou até o fim?'),
      self('Até a última música. Quase perdi o ponto do ônibus'),
      self('', { after: 2 * minute, ...given('heart', 1) }),
      they('Um coração inteiro?? Você é demais', { answers: 4 }),
      they('Tô trabalhando numa música nova. Olha como tá ficando o violão', { after: day }),
      they('', { type: 'audio' }),
      self('Que coisa linda!! Parece fim de tarde na praia', { after: 6 * minute, answers: 7 }),
      they('Era EXATAMENTE isso que eu queria ouvir'),
      they('', { after: 5 * hour, ...called('video', 'ended', 754) }),
      self('Adorei te ver! Me avisa quando for a próxima live', { after: 3 * minute }),
      they('Hoje às 21h 🎤', { after: 7 * hour }),
      they('Vou tocar a nova, quero você lá!'),
    ],
  },
  {
    person: 1,
    ago: 3 * hour,
    unread: 1,
    turns: [
      they('Ana! Valeu por aparecer na live hoje'),
      self('Imagina, eu que agradeço. Aquela dica de estudo mudou minha semana'),
      they('A do cronômetro?'),
      self('Essa! 25 minutos e pausa. Nunca rendi tanto'),
      they('Boa! Amanhã vou falar de como não desistir no terceiro dia kkk'),
      self('Ou seja, exatamente o meu problema', { after: 4 * minute }),
      they('', { after: 2 * hour, ...called('audio', 'no_answer') }),
    ],
  },
  {
    person: 8,
    ago: 26 * hour + 37 * minute,
    turns: [
      self('Sofia, fiz a moqueca de domingo!'),
      they('E aí?? Ficou boa?'),
      self('Meu pai repetiu três vezes. Ele nunca repete'),
      they('Aprovada então 😄 Usou azeite de dendê?'),
      self('Só um fio, como você falou'),
      they('Perfeito. Da próxima, coloca o coentro só no final', { answers: 4 }),
      self('Anotado, chef!'),
    ],
  },
  {
    person: 5,
    ago: 3 * day - 7 * hour - 24 * minute,
    turns: [
      they('Oi, Ana! Vi que você pediu a música do filme ontem'),
      self('Pedi! Você tocou tão bonito, Kenji'),
      they('', { after: minute, ...given('rose', 5) }),
      they('Pra agradecer a companhia nas noites de piano 🌹'),
      self('Que gentileza!! Obrigada 🥹', { answers: 2 }),
      they('Quinta tem mais. Pode pedir outra'),
    ],
  },
  {
    person: 11,
    ago: 48 * minute,
    request: 'pending',
    unread: 1,
    turns: [
      they(
        'Oi, Ana! Sou o Bruno, a gente conversou sobre trilhas no chat da live da Priya. Posso te mandar o mapa que eu falei?',
      ),
    ],
  },
  {
    person: 28,
    ago: 2 * day + 3 * hour + 11 * minute,
    request: 'pending',
    turns: [self('Oi, Helena! Sua live do mar me ajudou a dormir a semana inteira. Só queria agradecer 💙')],
  },
  {
    self: 2,
    person: 3,
    ago: 5 * hour,
    unread: 1,
    turns: [
      self('Thiago, onde era aquele viaduto da live de ontem?'),
      they('Perto do mercado velho! De madrugada, com chuva, parece outro planeta'),
      self('Queria gravar um clipe lá'),
      they('Bora! Eu dirijo, você canta 🚗🎶'),
    ],
  },
];

/** The number of the sample person with whom Ana has the longest conversation. */
const friend = 6;
const longHistory = 2000;

/**
 * Ana's conversations: some with a history, a request in each direction, and one with 2,000 messages. Luna has one, too.
 */
export function createSampleConversations(chats: Chats, voiceNotes: VoiceNotes): void {
  const { clock } = chats.service;

  function begin(people: [string, string], person: number, request: RequestStatus): Conversation {
    // The same id at every start, so that copied addresses keep working.
    const id = stableId(`conversation ${person}`);
    return chats.add({ id, people, openedBy: [], request, read: {}, messages: [], updatedAt: clock.iso() });
  }

  for (const { self = 0, person, ago, request = 'accepted', unread = 0, turns } of samples) {
    const [selfId, otherId] = [sampleId(self), sampleId(person)];
    const conversation = begin([selfId, otherId], person, request);
    let at = clock.now() - (ago + turns.slice(1).reduce((sum, { after = minute }) => sum + after, 0));
    for (const [index, { by, after = minute, answers, type = 'text', ...content }] of turns.entries()) {
      if (index > 0) at += after;
      const senderId = by === 'self' ? selfId : otherId;
      chats.write(conversation, {
        ...content,
        type,
        senderId,
        createdAt: new Date(at).toISOString(),
        replyTo: answers === undefined ? undefined : conversation.messages[answers]!.id,
        ...(type === 'audio' && {
          audio: voiceNotes.addSample(conversation, senderId, 'guitar', guitarRecording, guitarDuration),
        }),
      });
    }
    const { messages, read } = conversation;
    read[selfId] = messages.at(-1 - unread)?.id ?? 0;
    read[otherId] = request === 'accepted' ? messages.at(-1)!.id : 0;
  }

  const [anaId, friendId] = [sampleId(0), sampleId(friend)];
  const friendship = begin([anaId, friendId], friend, 'accepted');
  for (const { bySecond, text, at } of longFriendship(longHistory, clock.now())) {
    const senderId = bySecond ? friendId : anaId;
    chats.write(friendship, { type: 'text', text, senderId, createdAt: new Date(at).toISOString() });
  }
  for (const personId of friendship.people) friendship.read[personId] = friendship.messages.at(-1)!.id;
}
