/**
 * Small talk between two friends. Empty lines separate the scenes, and lines of the second friend start with a dash.
 * Placeholders in braces are filled in differently each time a scene is used.
 */
export const morningScenes = scenes(`
Bom dia! Dormiu bem?
- Mais ou menos, o vizinho resolveu furar a parede às 7 😩
Não acredito
- Pois é. Café duplo hoje ☕
Força aí! Quer almoçar comigo?
- Quero! Onde?
Pensei em {comida}
- Fechado 🙌

Acordei com vontade de {comida}
- Às 8 da manhã? kkkkk
Não me julga
- Jamais. Já comi {comida} no café da manhã
Por isso somos amigas 💜

- Bom diaaa ☀️
Bom dia! Que animação é essa?
- Consegui correr 5 km sem parar!!
Mentira!! Que orgulho
- Ok, parei uma vez pra amarrar o tênis
Isso não conta
- Foi o que eu disse pro aplicativo

Tá chovendo aí?
- Muito. Esqueci o guarda-chuva, claro
De novo??
- É a minha marca registrada
Te empresto o meu, mas quero de volta dessa vez
- Prometo. Dessa vez é sério

- Você viu meu brinco prateado?
Aquele que você jurou que não ia perder?
- Esse mesmo...
Tá aqui em casa, em cima da geladeira
- EM CIMA DA GELADEIRA
Eu também não faço perguntas

Perdi o ônibus por dois segundos
- O motorista viu você correndo?
Viu. E deu tchau
- kkkkkkk que maldade
Vou chegar {atraso} atrasada
- Eu aviso que você tá chegando

- Sonhei que a gente tinha uma padaria
E vendia bem?
- Você comia tudo antes de abrir
Realista
- Nome da padaria: Pão de Lua
Tá, agora eu quero essa padaria de verdade

Me deseja sorte, a reunião é às {hora}
- Sorte! Respira e fala devagar
E se eu travar?
- Toma um gole de água. Todo mundo acha elegante
Anotado
- Depois me conta tudo
`);

export const dayScenes = scenes(`
Já almoçou?
- Agora mesmo. {comida}
Que inveja. Aqui foi um sanduíche triste
- Sanduíche não é triste, é prático
O meu era triste
- Hoje à noite eu te salvo

- Preciso da sua opinião sincera
Lá vem
- Cabelo curto ou deixo crescer?
Curto! Você ficou linda da última vez
- Certeza?
Certeza absoluta
- Marquei pra {dia}. Agora não tem volta

Olha, achei aquele livro que você queria
- Não!! Onde?
Num sebo perto do trabalho. Custou um café
- Compra, compra, compra
Já tá na minha bolsa
- Você é a melhor pessoa que eu conheço 😭

- O gato derrubou o vaso de novo
O azul?
- O azul já foi em março. Esse era o verde
Ele tá montando uma coleção
- Ele olhou nos meus olhos antes de empurrar
Puro talento

Você entende de planilha?
- Depende. O que aconteceu?
Sumiu uma coluna inteira
- Clica com o botão direito e procura "reexibir"
...
Voltou!!!
- De nada. Aceito pagamento em {comida}

- Vamos {onde} {dia}?
Vamos! Que horas?
- Umas {hora}?
Perfeito. Levo o quê?
- Você e o protetor solar que você sempre esquece
Uma vez. Eu esqueci UMA vez
- Três

Meu chefe elogiou o projeto!
- EU SABIA
Fiquei sem reação, falei "você também"
- kkkkkkkkk não
Sim
- Isso merece comemoração
{comida} {dia}?
- Já tô com fome

- Qual era o nome daquele restaurante?
O das luzinhas?
- Não, o da música alta
Ah, Esquina 12
- Isso! Minha prima vem e quero impressionar
Pede a sobremesa primeiro. Confia

Tô na fila do banco há {atraso}
- Quantas pessoas na frente?
Uma. Mas ela trouxe uma pasta
- Boa sorte, foi bom te conhecer
Conta pra minha mãe que eu fui forte

- Aprendi uma música nova no violão
Qual?
- Ainda não dá pra reconhecer
kkkkkk grava e manda
- Nunca
Um trechinho!
- Quando eu acertar a pestana. Ou seja, em {mês}

Me indica um presente pra minha irmã
- Quanto você quer gastar?
Pouco, mas que pareça muito
- Uma planta num vaso bonito
Ela mata até cacto
- Então uma vela. Vela já nasce pra acabar
Gênia

- Passei em frente à nossa escola hoje
E aí?
- Pintaram de amarelo!
Amarelo?? Era azul!
- Fiquei olhando uns minutos. Deu saudade
A gente matava aula atrás da quadra
- Você matava. Eu vigiava 😇
`);

export const eveningScenes = scenes(`
Terminou {série}?
- Não me conta NADA
Não ia contar
- Ia sim, você tá com aquela cara
A gente tá no celular
- Eu sinto a cara daqui

- Vai entrar na live hoje?
Vou! Começa que horas?
- Às {hora}
Eu levo a pipoca, você leva o assunto
- Assunto eu tenho. Pipoca eu já comi
Bem isso

Cheguei em casa 🏠
- Ufa! Tranca a porta
Trancada. Obrigada pela companhia hoje
- Foi ótimo. Repetimos {dia}?
Sempre

- Tô começando {série}, todo mundo fala
É boa, mas o terceiro episódio é parado
- Parado como?
Um homem olha pra uma janela por dez minutos
- Parece meu domingo
kkkkkkk aguenta que melhora

Fiz {comida} e ficou bom!!
- Foto ou não aconteceu
Comi antes de lembrar da foto
- Então não aconteceu
Guardei um pedaço pra você
- Aconteceu sim, que talento incrível

- Ainda acordada?
Sim, e você?
- Pensando na vida
Pensando bem ou pensando mal?
- Pensando se fechei o carro
Vai lá ver kkkk
- Fechado. Agora sim, boa noite 🌙

Dia difícil hoje
- O que houve?
Nada grave, só cansaço acumulado
- Quer ligar ou quer um vídeo de capivara?
Capivara
- Excelente escolha
Já melhorou, obrigada 💜

- Achei nossa foto de {mês}
Aquela do vento?
- A própria. Seu cabelo parece um planeta
Apaga
- Virou papel de parede
Eu te odeio kkkkk
- Também te amo

Você já decidiu as férias?
- Tô entre praia e montanha
Praia com montanha
- Isso existe?
Existe e cabe no orçamento se a gente dividir o quarto
- Você ronca?
Quem ronca é você
- Fechado, reserva

- Escuta isso: fui elogiada no elevador
Por quem?
- Por uma criança. Disse que pareço uma princesa
Melhor elogio possível
- Aí ela perguntou se eu era avó
KKKKKKK

Boa noite! Não esquece do remédio
- Tomei agora. Você é melhor que alarme
E sem a musiquinha irritante
- Até amanhã 😘
Até!

- Você acha que eu devo aceitar a proposta?
Você fica feliz quando pensa nela?
- Fico. E com medo
Medo bom ou ruim?
- Acho que bom
Então você já respondeu
- Que raiva quando você faz isso. Obrigada 💜
`);

/** Values for the placeholders. The lists have different lengths, so that combinations seldom repeat. */
export const fillings: Record<string, string[]> = {
  comida: [
    'lasanha',
    'feijoada',
    'pizza de calabresa',
    'estrogonofe',
    'bolo de cenoura',
    'moqueca',
    'tapioca',
    'pastel de feira',
    'escondidinho',
    'pão de queijo',
    'risoto de limão',
  ],
  série: ['Maré Alta', 'O Último Trem', 'Casa de Vidro', 'Detetive Lobo', 'Dois Verões', 'Rua do Sol', 'Nós em Marte'],
  onde: ['à praia', 'ao parque', 'ao cinema', 'à feira', 'ao museu'],
  dia: ['sexta', 'sábado', 'domingo', 'quinta', 'amanhã', 'semana que vem'],
  hora: ['10h', '11h30', '15h', '16h', '19h', '20h', '20h30', '21h', '9h'],
  atraso: ['10 minutos', '20 minutos', 'meia hora', '40 minutos'],
  mês: ['janeiro', 'março', 'julho', 'setembro', 'dezembro', 'maio', 'outubro', 'fevereiro'],
};

function scenes(text: string): string[][] {
  return text
    .trim()
    .split('\n\n')
    .map((scene) => scene.split('\n'));
}
