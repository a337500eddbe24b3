import { sampleId } from '../people/sample_people.ts';
import type { RoomDetails } from './room.ts';

/** Chat messages of the simulated audience. */
export const greetings = [
  'Oi, {0}! Chegou na melhor parte 😄',
  'Bem-vindo(a), {0} 💜',
  '{0} chegou! 👋',
  'Boa, {0}! Puxa uma cadeira',
  'Oii {0}, tudo bem?',
];

export const replies = [
  'Concordo 👏',
  'kkkkk boa',
  'Verdade!',
  'Também acho',
  'Aí sim!',
  '😂😂',
  'Exatamente isso',
  '💜💜',
];

const everywhere = [
  'Cheguei agora, o que eu perdi?',
  'Boa noite, gente ✨',
  'Essa live salvou meu dia',
  'Manda um beijo pra Recife!',
  'Tô assistindo do ônibus 🚌',
  'Já deixei meu coração 💜',
  'Que imagem linda!',
  'Quem mais tá aqui desde o começo?',
  'Vou chamar minha irmã pra ver',
  'kkkkkk não aguento',
  'Saudade dessas lives',
  'Aqui em Floripa tá chovendo',
  'Segue aí, gente, vale a pena',
  'Que vibe boa 🥰',
];

const byCategory: Record<string, string[]> = {
  Conversa: [
    'Conta aquela história de novo!',
    'Também passei por isso',
    'Qual foi sua melhor viagem?',
    'Café ou chá? ☕',
    'Você explica tão bem',
    'Que série você tá vendo?',
    'Conselho de ouro esse',
    'Meu gato parou pra assistir 🐱',
  ],
  Música: [
    'Essa música é perfeita 🎶',
    'Canta mais uma, por favor!',
    'Arrepiei aqui',
    'Toca uma do Djavan?',
    'Que voz!! 😍',
    'Já quero isso no fone todo dia',
    'Solta o som 🔊',
    'Essa nota final... uau',
  ],
  Jogos: [
    'Cuidado na curva!!',
    'Que jogada absurda 🔥',
    'Dá pra ganhar essa!',
    'Qual seu recorde?',
    'Eu teria batido já kkkk',
    'Vai vai vai!',
    'GG demais',
    'Ensina esse truque depois',
  ],
  Lifestyle: [
    'Consigo sentir o cheirinho daqui',
    'Anotando tudo ✍️',
    'Que paz, meu Deus',
    'Vou tentar no fim de semana',
    'Isso relaxa demais',
    'Onde fica esse lugar?',
    'Faz uma live só disso!',
    'Tô quase dormindo de tão bom',
  ],
  Talentos: [
    'Que mão firme! 🎨',
    'Quanto tempo pra aprender isso?',
    'Ficou lindo demais',
    'Faz parecer tão fácil',
    'Queria esse na minha parede',
    'Talento puro 👏',
  ],
};

const inBattle = [
  'Bora virar esse placar! 🔥',
  'Manda presente, gente, falta pouco!',
  'Essa é nossa 💪',
  'Não para, não para!',
  'Que batalha!!',
  'Olha o relógio ⏱️',
  'Vamos, vamos, vamos!',
  'O outro lado tá forte hein',
  'Meu coração não aguenta um PK desses',
  'Dá tempo ainda!',
  'Torcida presente 👏👏',
  'Os dois são ótimos, sério',
  'Quem ganhar, eu comemoro',
];

/** For audio rooms, where there is no video. */
const inAudioRoom = [
  'Tô ouvindo enquanto lavo a louça 🎧',
  'Que voz gostosa de ouvir',
  'Aumenta um pouquinho a música!',
  'Conta essa história do começo',
  'kkkkkk eu não acredito',
  'Também quero subir pra falar',
  'Essa roda tá boa demais',
  'Concordo com quem falou agora',
  'Como chama essa música?',
  'Boa noite, gente ✨',
  'Melhor companhia pra dirigir 🚗',
  'Fala mais perto do microfone!',
  'Isso já aconteceu comigo, juro',
  'Deixa a visita falar, gente 😂',
];

export function linesFor({ source, category }: RoomDetails, isFighting: boolean): string[] {
  if (source === 'audio') return inAudioRoom;
  return isFighting ? inBattle : [...(byCategory[category] ?? []), ...everywhere];
}

/** Messages of the few simulated viewers who misbehave. */
export const rudeLines = [
  'Ganhe diamantes grátis, me chama no privado!!',
  'COMPRE SEGUIDORES AQUI 👉👉👉',
  'Que live chata, vai dormir',
  'Ninguém aguenta essa voz',
  'Sai daí, deixa quem sabe fazer',
  'Clica no meu perfil e fica rico 💰💰',
];

export function isRude(text: string | undefined): boolean {
  return text !== undefined && rudeLines.includes(text);
}

export const rudePeople = [11, 21, 27, 38].map(sampleId);

export function isRudePerson(id: string): boolean {
  return rudePeople.includes(id);
}
