/** The privileges in the order of the list. Source texts. */
export const privileges = [
  {
    key: 'title',
    title: 'Título SVIP',
    detail: 'Seu nível aparece junto ao nome na sala e no perfil.',
  },
  {
    key: 'avatarFrame',
    title: 'Moldura exclusiva',
    detail:
      'Uma moldura própria da aparência SVIP escolhida acompanha seu avatar. Ela é separada das molduras da loja.',
  },
  {
    key: 'liveBubble',
    title: 'Balão nas mensagens da live',
    detail:
      'Suas mensagens da live recebem um balão animado. Você pode escolher uma aparência diferente da moldura ou desativar apenas o balão.',
  },
  {
    key: 'nickname',
    title: 'Nome em destaque',
    detail: 'Seu nome recebe o destaque do seu nível SVIP ativo.',
  },
  {
    key: 'rechargeDiscount',
    title: 'Desconto em recargas web',
    detail:
      'O servidor aplica o desconto nas recargas web elegíveis. Os preços das lojas Apple e Google não são alterados.',
  },
  {
    key: 'entrance',
    title: 'Entrada exclusiva',
    detail:
      'Ao entrar na sala, seu veículo e seu nome aparecem por até três segundos, respeitando a fila de animações.',
  },
  {
    key: 'privateBubble',
    title: 'Balão nas mensagens privadas',
    detail:
      'Suas mensagens privadas recebem a decoração da aparência escolhida. As mensagens da live continuam compactas.',
  },
  {
    key: 'profileCard',
    title: 'Cartão de perfil',
    detail: 'Seu cartão de perfil recebe um contorno personalizado, mantendo as ações de seguir e conversar.',
  },
  {
    key: 'exclusiveGift',
    title: 'Presente exclusivo',
    detail:
      'Cada nível conquistado no mês entrega uma unidade do seu presente exclusivo ao inventário. Estornos podem cancelar a recompensa ou ajustar o saldo se ela já foi enviada.',
  },
  {
    key: 'liveFrame',
    title: 'Moldura da transmissão',
    detail: 'A capa da sua transmissão recebe uma moldura na lista de lives.',
  },
  {
    key: 'invitationCard',
    title: 'Convite personalizado',
    detail: 'O convite da live recebe sua aparência SVIP. O link usa o endereço web da plataforma.',
  },
  {
    key: 'chatEmoji',
    title: 'Emojis exclusivos',
    detail: 'Uma paleta especial de símbolos fica disponível no campo de mensagens.',
  },
  {
    key: 'audioTheme',
    title: 'Tema da sala de áudio',
    detail: 'A sala de áudio usa as cores da aparência SVIP do anfitrião.',
  },
  {
    key: 'enhancedEntrance',
    title: 'Entrada aprimorada',
    detail:
      'Os níveis mais altos têm veículos e efeitos de entrada mais elaborados. O nível 10 tem uma apresentação celestial exclusiva.',
  },
  {
    key: 'specialLike',
    title: 'Curtida especial',
    detail:
      'Do SVIP 1 ao 9, suas curtidas exibem um coração dourado com brilho suave. O efeito não multiplica curtidas nem espectadores.',
  },
  {
    key: 'superLike',
    title: 'Coração Supremo',
    detail:
      'Quando disponível, o Coração Supremo destaca a live por 15 minutos. Destaques recebidos durante esse período entram em fila. O privilégio está sujeito à disponibilidade e a limites de uso; quando indisponível, sua curtida usa o coração comum. Não custa diamantes, não gera Orvik Coins e não multiplica curtidas ou espectadores.',
  },
  {
    key: 'anonymousRanking',
    title: 'Anonimato no ranking',
    detail:
      'Nos níveis habilitados, você pode ocultar seu nome, foto e acesso ao perfil nos rankings. Sua posição, pontuação e insígnia SVIP continuam visíveis. As mensagens e os presentes enviados continuam identificados.',
  },
] as const;

export type PrivilegeKey = (typeof privileges)[number]['key'];
