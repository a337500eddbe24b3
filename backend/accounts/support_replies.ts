export type Department = 'support' | 'finance' | 'developer';

interface Conversation {
  department: Department;
  /** The user's first name; empty before they have set one. */
  name: string;
  /** The user's latest message, with the subject if it is the first one. */
  question: string;
  /** How many answers the team has given so far. */
  answers: number;
  diamonds: string;
}

interface Reply {
  author: string;
  body: string;
  resolved: boolean;
}

const authors: Record<Department, string> = { support: 'Júlia', finance: 'Marcelo', developer: 'Renan' };

const thanks = /\b(obrigad[oa]|valeu|resolvido|resolveu|deu certo|funcionou|thank|gracias)\b/i;
const notYet = /\b(não|nao|ainda)\b/i;

const topics: { asked: RegExp; answer: string }[] = [
  {
    asked: /c[aâ]mera|microfone|[aá]udio|\bsom\b|v[ií]deo|tela preta|\btrav|\blent|conex|internet/i,
    answer:
      'Vamos resolver. Primeiro, confira se o navegador tem permissão para usar a câmera e o microfone. Depois feche outros aplicativos que usem vídeo e entre na live de novo. Se continuar, me diga o modelo do aparelho e se você usa Wi-Fi ou dados móveis.',
  },
  {
    asked: /senha|c[oó]digo|entrar|login|acesso|e-?mail/i,
    answer:
      'Para recuperar o acesso, toque em "Esqueci minha senha" na tela de entrada: o código chega em até 2 minutos e vale por 10. Confira também a pasta de spam. Você está usando o mesmo e-mail do cadastro?',
  },
  {
    asked: /diamante|recarga|saldo|compra|pagamento|cobran|extrato|moviment/i,
    answer:
      'Cada compra e cada presente aparecem no extrato da sua carteira. Seu saldo neste momento é de {saldo} diamantes. Pode me dizer o dia, o horário e o valor da movimentação que você quer conferir?',
  },
  {
    asked: /denunci|ass[eé]dio|amea|ofens|golpe|bloque/i,
    answer:
      'Sinto muito que isso tenha acontecido. Você pode bloquear a pessoa pelo perfil dela, e ela deixa de ver suas lives e de escrever para você. Se puder, conte em qual live foi e o horário aproximado, para analisarmos a denúncia.',
  },
  {
    asked: /foto|nome|perfil|moldura/i,
    answer:
      'Você pode trocar seu nome e sua foto em "Perfil", no lápis ao lado da foto. A imagem precisa ser PNG, JPEG ou WebP. Apareceu alguma mensagem quando você tentou salvar?',
  },
];

const openQuestions: Record<Department, string> = {
  support: 'Já estou com o seu chamado. Pode me contar em que tela você estava e o que apareceu para você?',
  finance:
    'Já estou com o seu chamado. Pode me dizer o dia e o valor da movimentação? Assim eu a encontro mais rápido.',
  developer:
    'Já estou com o seu chamado. Pode me dizer o que você fez logo antes do problema e se ele acontece de novo quando você repete os mesmos passos?',
};

const followUps = [
  'Agradeço os detalhes, {nome}. Registrei tudo no seu chamado e passei para a equipe responsável. Você não precisa enviar mais nada por enquanto; se lembrar de algo, é só escrever aqui.',
  'Anotado, {nome}. Juntei esta informação ao que você já contou. Assim que houver uma novidade, ela aparece nesta conversa.',
  'Recebi, {nome}. Seu chamado continua com a equipe, e nada do que você escreveu se perdeu.',
];

/** Returns the simulated answer of the support team. */
export function replyTo({ department, name, question, answers, diamonds }: Conversation): Reply {
  const author = authors[department];
  const reply = (text: string, resolved = false): Reply => ({
    author,
    body: text.replace(', {nome}', name && `, ${name}`).replaceAll('{saldo}', diamonds),
    resolved,
  });
  if (answers > 0 && thanks.test(question) && !notYet.test(question)) {
    return reply(
      'Que bom, {nome}! Vou marcar o chamado como resolvido. Se precisar, responda aqui e ele volta para a equipe.',
      true,
    );
  }
  const topic = topics.find(({ asked }) => asked.test(question));
  if (answers === 0)
    return reply(`Oi, {nome}! Aqui é ${author}, da equipe Orvik. ${topic?.answer ?? openQuestions[department]}`);
  return reply(followUps[(answers - 1) % followUps.length]!);
}
