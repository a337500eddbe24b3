/**
 * Picks a canned Portuguese reply for a support ticket from the latest message and the number of
 * earlier answers by the same author. Escalated tickets skip keyword matching and get one of two
 * fixed texts. Otherwise `answerTo` tries thanks, then a topic, then a request for an example,
 * then rotating follow-ups. It keeps no state, so the caller must count the answers.
 */
interface Question {
  isEscalated: boolean;
  /** The member's first name. */
  name: string;
  /** The member's latest message, with the subject if it is the first one. */
  question: string;
  /** How often the same author has answered so far. */
  answers: number;
}

export const administration = 'Administração Orvik';

const thanks = /\b(obrigad[oa]|valeu|resolvido|resolveu|deu certo|thank|gracias)\b/i;

/**
 * The order matters because the first match wins. "diamante" also contains "dia" from the second
 * pattern, so a question about diamonds gets the goal answer only because that entry comes first.
 */
const topics: { asked: RegExp; answer: string }[] = [
  {
    asked: /meta|objetivo|minuto|diamante|progresso/i,
    answer:
      'A meta serve para orientar, não para cobrar. Se este mês ficou apertado, me diga quantos dias você consegue e ajustamos juntos.',
  },
  {
    asked: /hor[aá]rio|agenda|dia|reuni|conversa|encontro|remarc/i,
    answer: 'Consigo à noite, de segunda a quinta. Diga dois horários que funcionam para você e eu confirmo um deles.',
  },
  {
    asked: /c[aâ]mera|[aá]udio|\bsom\b|luz|microfone|conex|internet|travand/i,
    answer:
      'Faça uma live curta de teste e me avise quando começar: eu entro e digo como chegam a imagem e o som. Deixe a luz na sua frente, nunca atrás.',
  },
  {
    asked: /pagamento|saque|dinheiro|saldo|comiss/i,
    answer:
      'Seu saldo é só seu: a agência não vê sua carteira nem mexe nela. Para saques e recargas, quem responde é o suporte do Orvik, em Perfil › Ajuda.',
  },
  {
    asked: /sair|deixar|outra ag[eê]ncia/i,
    answer:
      'Você pode sair quando quiser, em Perfil › Agência, e seu histórico continua com você. Antes disso, quer me contar o que não está funcionando?',
  },
];

const followUps = [
  'Combinado, {nome}. Anotei aqui e volto a falar com você depois da sua próxima live.',
  'Entendi, {nome}. Vou levar isso para a equipe e respondo por aqui.',
  'Pode deixar, {nome}. Se mudar alguma coisa antes disso, é só escrever.',
];

/** Returns the simulated answer of a coach or of the administration. */
export function answerTo({ isEscalated, name, question, answers }: Question): string {
  if (isEscalated) {
    return answers === 0
      ? `Olá, ${name}. Lemos a conversa inteira e pedimos à agência a versão dela. Vamos acompanhar o caso até haver uma solução.`
      : `Recebemos, ${name}. Juntamos esta informação à análise.`;
  }
  // Thanks count only after an answer, so a first message ending in "obrigada" still gets a real
  // reply.
  if (answers > 0 && thanks.test(question)) return `Que bom, ${name}! Pode encerrar o atendimento quando quiser.`;
  const topic = topics.find(({ asked }) => asked.test(question));
  if (topic && answers < 2) return answers === 0 ? `Oi, ${name}! ${topic.answer}` : topic.answer;
  if (answers === 0) return `Oi, ${name}! Já li sua mensagem. Pode me dar um exemplo do que aconteceu?`;
  // `answers` is at least 1 here, so 1, 2 and 3 pick the three texts in order and 4 starts again
  // with the first.
  return followUps[(answers - 1) % followUps.length]!.replace('{nome}', name);
}
