/** Lines of sample people in private chats. They don't reveal the gender of the writer or the reader. */
interface Topic {
  /** Matched against text without accents and capitals. */
  heard: RegExp;
  answers: string[];
}

export const topics: Topic[] = [
  {
    heard: /\b(pix|emprest\w*|dinheiro|cartao|conta do banco|senha|codigo)\b/,
    answers: [
      'Ih, dinheiro e senha eu não misturo com conversa não, tá? 😅 Me conta outra coisa',
      'Disso eu prefiro não falar por aqui. Se alguém te pedir, avisa o suporte!',
    ],
  },
  {
    heard:
      /\b(triste|chorei|chorando|mal hoje|dificil|ansios\w+|sozinh\w+|cansad\w+|saudade|brig(a|uei|ou)|perdi|morreu|doente|hospital|terminei|medo|raiva)\b/,
    answers: [
      'Poxa... quer me contar o que houve? Tô por aqui 💜',
      'Sinto muito. Tem dia que pesa mesmo. O que costuma te fazer bem?',
      'Um abraço daqui. Respira, toma uma água e me conta com calma',
    ],
  },
  {
    heard: /\b(quando|que horas|qual (e )?o horario|que dia)\b.*\?/,
    answers: ['Hoje de noite, lá pelas 21h!', 'Ainda não sei, mas te aviso por aqui 😉', 'Quinta, se nada atrapalhar!'],
  },
  {
    heard: /\b(posso|podemos|da pra|vamos|topa|quer)\b(?!.*\blig).*\?/,
    answers: ['Claro! Quanto mais gente, melhor 😄', 'Pode sim!', 'Bora! Só me diz quando', 'Quero! Conta comigo'],
  },
  {
    heard: /^((eu )?(to|estou)|tudo (sim|otimo|certo|tranquilo|bem tambem)|(muito )?bem|de boa|tranquil[oa])\b[^?]*$/,
    answers: [
      'Que bom! E o que você anda aprontando? 😄',
      'Aí sim! Conta uma novidade',
      'Boa! Hoje tem live ou é dia de descanso?',
    ],
  },
  {
    heard: /^(e )?(voce|vc|tu|ai|contigo)\W*$/,
    answers: [
      'Eu? Ando numa fase de muita série e pouco sono kkk',
      'Eu tô na mesma! A gente combina',
      'Eu sou de tudo um pouco, depende do dia',
    ],
  },
  {
    heard: /\b(sou|moro|vim|nasci) (aqui )?(de|em|do|da|no|na)\b/,
    answers: [
      'Que lugar bom! O que eu não posso perder quando for aí?',
      'Tenho vontade de conhecer! Faz calor aí?',
      'Olha só! Tenho uma prima que morou por aí',
    ],
  },
  {
    heard: /\b(tchau|ate (mais|logo|amanha)|vou dormir|vou indo)\b|\S.* boa noite\W*$/,
    answers: ['Boa! Até mais 👋', 'Descansa! A gente se fala 🌙', 'Até! Adorei conversar', 'Beijo, até a próxima 💜'],
  },
  {
    heard: /\b(tudo (bem|bom|certo|joia)|como (voce|vc|ce|c) (ta|esta|vai)|como vai|beleza)\b/,
    answers: [
      'Tudo ótimo por aqui! E com você?',
      'Tudo bem! Correria de sempre, mas feliz 😄 E você, como tá?',
      'Melhor agora que deu uma pausa. E aí, como foi seu dia?',
    ],
  },
  {
    heard: /\b(quem e voce|o que (voce|vc) faz|trabalha com|de que e (a )?sua live|sobre (voce|vc))\b/,
    answers: ['{sobre}', '{sobre} E você, faz o quê?'],
  },
  {
    heard: /\b(lind\w+|amei|adorei|maravilh\w+|incrivel|perfeit\w+|talento|parabens|fa seu|sou fa)\b/,
    answers: [
      'Para, que eu fico sem graça 🙈',
      'Ahh, que carinho! Ganhei o dia 💜',
      'Sério? Muito bom ouvir isso, de verdade!',
    ],
  },
  {
    heard: /\b(live|transmissao|ao vivo)\b/,
    answers: [
      '{sobre} Você já passou por lá?',
      'Quase toda noite eu entro ao vivo. Se você seguir meu perfil, chega o aviso!',
      'Vem pra próxima! Eu leio o chat inteiro, prometo',
    ],
  },
  {
    heard: /\b(onde (voce|vc) mora|de onde (voce|vc)|que cidade|mora onde|e de onde)\b/,
    answers: ['Hoje moro em {cidade}. E você, é de onde?', 'Sou de {cidade}! Já veio pra cá?'],
  },
  {
    heard: /\b(obrigad\w+|valeu|brigad\w+|agradeco)\b/,
    answers: ['Imagina! 💜', 'Que nada, foi um prazer', 'Magina! Precisando, é só chamar', 'Por nada 😊'],
  },
  {
    heard: /\b(namor\w+|casad\w+|solteir\w+|gat[ao]\b|crush)/,
    answers: ['kkkkk essa pergunta vale um café antes ☕', 'Ih, pulo essa 😂 Me conta de você'],
  },
  {
    heard: /\b(liga|ligar|chamada|video ?chamada|telefon\w+)\b/,
    answers: ['Pode ligar! Se eu não atender, é que tô na rua', 'Bora! Toca aí no telefone em cima da conversa 📞'],
  },
  {
    heard: /\b(musica|canta\w*|toca\w*|violao|show|banda|samba|forro|funk|mpb)\b/,
    answers: [
      'Música é o que me salva na segunda-feira 🎶 O que você tem ouvido?',
      'Ando ouvindo muito samba antigo. E você?',
      'Me indica uma! Tô precisando renovar a lista',
    ],
  },
  {
    heard: /\b(comida|comer|almoc\w+|jant\w+|receita|bolo|pizza|churrasco|fome|cafe)\b/,
    answers: [
      'Falou de comida, falou comigo 😋 Qual é a sua especialidade?',
      'Agora me deu fome, e a culpa é sua kkkk',
      'Meu ponto fraco é pão de queijo. E o seu?',
    ],
  },
  {
    heard: /\b(jog\w+|game\w*|partida|campeonato|futebol|gol|time)\b/,
    answers: ['Eu perco sempre, mas perco com estilo 😎 Você joga o quê?', 'Bora marcar uma partida qualquer dia!'],
  },
  {
    heard: /\b(viaj\w+|viagem|praia|ferias|serra|trilha)\b/,
    answers: [
      'Ai, que vontade de viajar! Praia ou montanha?',
      'Minha melhor viagem foi pra Chapada. Voltaria amanhã. E a sua?',
    ],
  },
  {
    heard: /\b(trabalh\w+|estud\w+|faculdade|prova|escola|chefe|reuniao)\b/,
    answers: [
      'Força! Uma coisa de cada vez, que vai 💪',
      'Sei bem como é. E você gosta do que faz?',
      'Haja café, né? ☕ E fora disso, o que te anima?',
    ],
  },
  {
    heard: /(k{3,}|(ha){2,}|(rs){2,}|[😂🤣😆😹])/u,
    answers: ['kkkkkkk', 'kkkkk só você mesmo', '😂😂 não tô bem', 'Ri alto aqui e me olharam'],
  },
  {
    heard: /\b(oi+|ola|opa|eai|e ai|hey|hi|hello|bom dia|boa tarde|boa noite|salve)\b/,
    answers: [
      'Oii! Que bom falar com você 😊 Tudo bem?',
      'Opa! Tudo certo por aí?',
      'Oi! Acabei de sair de uma live, chegou na hora certa. Como você tá?',
    ],
  },
  {
    heard: /^(sim|claro|com certeza|isso|aham|uhum|bora|quero|pode ser)\b/,
    answers: ['Aí sim!', 'Boa! Então tá combinado 😄'],
  },
  { heard: /^(nao|nunca|jamais|acho que nao)\b/, answers: ['Justo kkkk', 'Tudo bem! E o que você prefere, então?'] },
  {
    heard: /\?\s*$/,
    answers: [
      'Boa pergunta... deixa eu pensar. Você primeiro!',
      'Depende do dia kkkk. Por quê?',
      'Acho que sim! E você, o que acha?',
      'Hmm, nunca me perguntaram isso. Gostei',
    ],
  },
];

/** Used if no topic matches. */
export const reactions = [
  'Sério? Me conta mais!',
  'Gostei disso',
  'Nossa, comigo é igualzinho',
  'Olha só! Não sabia',
  'Que legal!! E como foi?',
  'Entendi! E o que mais?',
  'Aí é que tá: eu penso a mesma coisa',
  'Hmm, tô te ouvindo. E aí?',
];

export const questions = [
  'E o que você faz quando tem um tempo livre?',
  'Qual foi a melhor coisa da sua semana?',
  'Como você chegou aqui no Orvik?',
  'Você é do time café ou do time chá?',
  'Que live você não perde por nada?',
  'Se pudesse viajar amanhã, ia pra onde?',
  'Tem algum bicho em casa? 🐶',
];

export const onAccepting = [
  'Oi! Aceitei aqui 😊 Que bom que você escreveu',
  'Opa, prazer! Adorei a apresentação',
  'Oii! Claro que eu quero conversar 💜',
];
export const onVoiceNote = [
  'Que voz boa! 🎧',
  'Ouvi no fone aqui, adorei',
  'Áudio é outra coisa, né? Dá pra sentir o sorriso',
];
export const onGift = [
  'Não acredito!! Que lindo 😍',
  'Um presente?! Você ganhou meu coração 💜',
  'Gente, que carinho! Já mostrei pra todo mundo aqui 🥹',
];
export const onMissedCall = [
  'Vi sua chamada agora! Tava na rua, me liga mais tarde?',
  'Desculpa, não ouvi tocar 🙈 Tá tudo bem?',
];

/** How sample people with a live describe themselves, by their number. */
export const about: Record<number, string> = {
  1: 'Eu faço lives de perguntas: estudo, carreira, vida. O povo pergunta e eu me viro.',
  3: 'Eu dirijo pela cidade à noite e mostro tudo ao vivo, de preferência depois da chuva.',
  4: 'Eu canto! Toda noite tem pedido de vocês na live.',
  5: 'Eu toco piano ao vivo, com a luz baixinha.',
  6: 'Eu faço uma live de conversa, sem roteiro nenhum.',
  8: 'Eu cozinho ao vivo. Domingo é dia de moqueca!',
  14: 'Eu mostro o pôr do sol do meu terraço e a gente conversa até escurecer.',
  15: 'Eu corro no Neon Race ao vivo. Um dia eu fecho o campeonato.',
  27: 'Eu jogo Bolhas Mágicas ao vivo, sem perder uma bolha. Quase.',
  28: 'Eu levo o mar pra quem quer dormir melhor.',
  35: 'Eu pinto flores ao vivo, com muita calma.',
};
export const aboutOthers = [
  'Eu fico mais nas lives dos outros, batendo papo no chat.',
  'De dia eu trabalho com design, de noite eu vivo aqui no chat.',
  'Tô estudando enfermagem, e as lives são meu descanso.',
];
export const cities = ['Recife', 'Belo Horizonte', 'Salvador', 'Curitiba', 'Belém', 'São Paulo', 'Floripa'];
