/** Initial texts. Operators of a public service must have them checked and publish their own. */

export const termsOfUse = `1. O que é o Orvik Live
O Orvik Live é um serviço de transmissões ao vivo em que pessoas se encontram, conversam e apoiam quem transmite. Ao criar uma conta ou continuar usando o aplicativo, você concorda com estes termos.

2. Quem pode usar
Você precisa ter 18 anos ou mais para transmitir, comprar diamantes ou receber OrvikCoins. Cada pessoa usa uma única conta, com dados verdadeiros. A conta é pessoal: não a venda, empreste ou compartilhe sua senha.

3. Sua transmissão e suas mensagens
O que você publica continua sendo seu. Você nos autoriza apenas a transmitir, exibir e armazenar esse conteúdo pelo tempo necessário para que o serviço funcione. Publique somente o que é seu ou que você tem permissão para usar, como músicas, jogos e imagens.

4. O que não é permitido
- ameaçar, perseguir, humilhar ou discriminar outras pessoas;
- expor crianças ou adolescentes, ou qualquer conteúdo sexual que os envolva;
- mostrar nudez, violência real, automutilação ou consumo de drogas;
- divulgar dados pessoais de alguém sem consentimento;
- aplicar golpes, pedir pagamentos por fora ou prometer ganhos;
- usar robôs, contas falsas ou qualquer meio para inflar números.
Toda pessoa pode denunciar uma transmissão. A equipe analisa cada denúncia e pode advertir, encerrar uma live, limitar recursos ou suspender a conta.

5. Diamantes e presentes
Diamantes são créditos usados dentro do Orvik Live para enviar presentes e adquirir itens. Eles não são dinheiro, não rendem juros e não podem ser transferidos fora do aplicativo. O preço e a quantidade aparecem antes de cada compra. Um presente enviado não pode ser desfeito, porque é entregue no mesmo instante a quem o recebe.

6. Arrependimento e problemas com compras
Você pode desistir de uma compra de diamantes em até 7 dias, desde que eles não tenham sido usados. Se um valor foi cobrado e os diamantes não chegaram, abra um chamado em "Carteira e diamantes": cada compra tem um comprovante e nenhuma cobrança repetida é mantida.

7. OrvikCoins
Quem transmite recebe OrvikCoins pelos presentes. As condições de conversão e retirada são mostradas na carteira antes de qualquer confirmação. Valores obtidos com fraude, estorno ou violação destes termos podem ser retidos durante a análise.

8. Disponibilidade
Trabalhamos para manter o serviço estável, mas conexões caem e manutenções são necessárias. Se uma falha nossa afetar seu saldo ou um item comprado, vamos corrigir o registro.

9. Encerramento
Você pode excluir sua conta a qualquer momento, dentro do aplicativo. Podemos encerrar contas que violem estes termos, explicando o motivo e como pedir uma nova análise.

10. Mudanças
Quando estes termos mudarem, publicaremos uma nova versão e pediremos seu aceite. A versão em vigor e a data de publicação aparecem sempre no topo desta página.

11. Lei aplicável
Estes termos seguem as leis do Brasil. Nada aqui retira direitos que a lei garante a você como consumidor.`;

/**
 * A template literal keeps its line breaks, so blank lines, section numbers and leading hyphens
 * are part of the text that `Legal` sends as the `content` of the `privacy` document. Editing the
 * wording doesn't raise the version: a user who accepted 3 still gets `required: false` until the
 * number moves as well. A backtick in the text would end the literal and needs a backslash.
 * Section 8 points to the contact e-mail of the page, which comes from `contactEmail` in the same
 * response, so it has to stay there.
 */
export const privacyPolicy = `1. Em poucas palavras
Coletamos o que é preciso para que você entre, transmita, converse e compre com segurança. Não vendemos seus dados.

2. Dados que você nos dá
- cadastro: e-mail ou telefone, nome e foto;
- conteúdo: transmissões, mensagens, denúncias e chamados de suporte;
- compras: pacotes escolhidos, valores e comprovantes. Dados completos de cartão ficam com a empresa de pagamento.

3. Dados que o uso produz
- identificador do aparelho, idioma e versão do aplicativo;
- horários de acesso, salas visitadas, presentes enviados e recebidos;
- informações técnicas da conexão, usadas para ajustar a qualidade do vídeo.
O identificador do aparelho é transformado antes de ser enviado e não revela o número de série.

4. Para que usamos
- fornecer as transmissões, o chat e a carteira (execução do contrato);
- proteger pessoas contra fraude, golpes e abuso (legítimo interesse);
- cumprir obrigações fiscais e responder a autoridades (obrigação legal);
- avisar sobre sua conta e sobre as lives de quem você segue, conforme suas escolhas (consentimento).

5. O que outras pessoas veem
Seu nome, sua foto, seu ID público, suas transmissões e sua posição nos rankings são públicos. Seu e-mail, seu telefone e seu saldo são vistos somente por você. Se usar a opção de aparecer como oculto nos rankings, seu nome e sua foto não são mostrados ali.

6. Com quem compartilhamos
Com fornecedores que hospedam o serviço, entregam o vídeo, enviam códigos de acesso e processam pagamentos, sempre limitados a essa tarefa. Autoridades recebem dados somente quando a lei exige.

7. Por quanto tempo guardamos
Enquanto sua conta existir. Comprovantes financeiros são mantidos pelo prazo fiscal. Registros de acesso são mantidos por 6 meses, como manda o Marco Civil da Internet. Mensagens apagadas saem dos servidores em até 30 dias.

8. Seus direitos
A Lei Geral de Proteção de Dados garante que você possa confirmar o tratamento, acessar, corrigir, levar para outro serviço e excluir seus dados, além de retirar consentimentos. Faça o pedido pela central de ajuda ou pelo e-mail de contato desta página. Respondemos em até 15 dias.

9. Segurança
As conexões são criptografadas, as senhas são guardadas de forma que nem a equipe consegue lê-las, e sua sessão fica protegida no aparelho. A equipe nunca pede senhas nem códigos de acesso.

10. Crianças e adolescentes
O Orvik Live não é destinado a menores de 18 anos. Contas de menores são encerradas e seus dados, removidos.`;

/**
 * Describes what happens on deletion, so it has to be kept in step with the handlers that are
 * registered through `onAccountDeletion`. The photo in section 2, for example, is covered by the
 * handler that removes the picture file, and the connected devices by the one in `PushDevices`.
 * Section 1 quotes labels of the app, which must match what users see there. It shares its version
 * number with the terms and the privacy policy, so a new version of this text asks users to accept
 * all three again.
 */
export const deletionPolicy = `1. Como excluir
Abra "Privacidade", toque em "Excluir minha conta" e confirme sua identidade. A exclusão começa na hora e não pode ser desfeita.

2. O que é apagado
- nome, foto, e-mail, telefone e formas de acesso;
- mensagens, contatos, pessoas seguidas e preferências;
- notificações, chamados de suporte e aparelhos conectados.
Transmissões e chamadas em andamento são encerradas.

3. Saldo e itens
Diamantes, presentes guardados, molduras e assinaturas deixam de estar disponíveis. Use ou retire o que for seu antes de excluir a conta. Se houver uma compra em análise, fale antes com o suporte.

4. O que precisamos manter
Alguns registros ficam guardados sem seu nome, ligados somente a um identificador substituto:
- comprovantes financeiros, pelo prazo que a lei fiscal exige;
- registros mínimos de segurança e moderação, para proteger outras pessoas;
- a prova dos documentos que você aceitou.
Esses dados não são usados para mais nada e são apagados quando o prazo termina.

5. Comprovante
Ao final, o aplicativo mostra um comprovante com o que foi concluído e o que ainda está em andamento. Etapas pendentes costumam terminar em poucos minutos; cópias de segurança são substituídas em até 30 dias.

6. Não consegue entrar?
Escreva para o e-mail de contato desta página a partir do endereço cadastrado. Vamos confirmar sua identidade antes de excluir qualquer conta.`;
