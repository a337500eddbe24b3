/*
 * Leads a walker through the app, view by view, and has it look at each one. Most entries of the
 * two lists are built by small factories that open a path, press buttons in turn or do so in a
 * live that the back-end supplies. The caller runs the guest list, signs in and then runs the
 * member list with the same walker, so the order matters. Each entry opens its own address first
 * and doesn't rely on where the one before it stopped.
 */
import type { Backend } from '../bench/backend.ts';
import type { Walker } from './walker.ts';

/**
 * Only ways into a live use the back-end; the others leave out the parameter.
 */
export type Way = (walker: Walker, backend: Backend) => Promise<void>;

/** A page as it opens. */
const page =
  (path: string): Way =>
  async (walker) => {
    await walker.open(path);
    await walker.look(nameOf(path));
  };

/** Presses buttons on a page one after another, and checks each step. */
const pressed =
  (path: string, ...sources: string[]): Way =>
  async (walker) => {
    // The page itself isn't looked at before the first press. If it needs a check, it needs its
    // own `page` entry.
    await walker.open(path);
    await pressAll(walker, nameOf(path), sources);
  };

/**
 * The name grows with each press: "ranking-Riqueza", then "ranking-Riqueza-Mensal". A press
 * depends on the view that the previous one left open, so the order of `sources` counts.
 */
async function pressAll(walker: Walker, name: string, sources: string[]): Promise<void> {
  let at = name;
  for (const source of sources) {
    await walker.press(source);
    at += `-${nameOf(source)}`;
    await walker.look(at);
  }
}

/** Presses buttons in a sample live of this kind. */
const inLive =
  (kind: 'camera' | 'audio' | 'battle', ...sources: string[]): Way =>
  async (walker, backend) => {
    // The live is requested when the way runs, not when the list is built, because no back-end
    // exists at that time.
    await walker.open(`/live/${await backend.liveOf(kind)}`);
    await walker.page.waitForTimeout(1_500);
    // Without buttons `pressAll` does nothing, so the live itself is looked at here.
    if (sources.length === 0) await walker.look(kind);
    await pressAll(walker, kind, sources);
  };

/**
 * "/agencia/solicitar" becomes "agencia_solicitar". Accented letters stay, and "/" would leave
 * nothing, so it is called "home".
 */
const nameOf = (text: string) => text.replace(/[^\p{L}\d]+/gu, '_').replace(/^_|_$/g, '') || 'home';

/**
 * Must run before signing in. Opening "/transmitir" again returns to the same starting point,
 * since each of the last two presses leads elsewhere.
 */
const firstForms: Way = async (walker) => {
  await walker.open('/perfil');
  await walker.look('guest');
  await walker.press('Entrar no Orvik');
  await walker.look('sign_in');
  await walker.press('Criar conta');
  await walker.look('register');
  await walker.open('/transmitir');
  await walker.press('Esqueci minha senha');
  await walker.look('forgotten');
  await walker.open('/transmitir');
  await walker.press('Idioma');
  await walker.look('languages');
};

/** Views that are visible without signing in. */
export const guestWays: Way[] = [page('/'), firstForms];

/** Pages, sheets and dialogs for signed-in users. Those that start a live must come last. */
export const memberWays: Way[] = [
  ...['/', '/streamer', '/seguindo', '/pk', '/buscar', '/notificacoes', '/bloqueados', '/denuncias', '/pay-acesso'].map(
    (path) => page(path),
  ),
  pressed('/ranking', 'Prêmios'),
  pressed('/ranking', 'Riqueza', 'Mensal'),
  pressed('/ranking', 'Streamers', 'Regras'),
  pressed('/mensagens', 'Nova conversa'),
  pressed('/perfil', 'Meu conteúdo', 'Entradas'),
  pressed('/perfil', 'Configurações', 'Idioma'),
  pressed('/perfil', 'Editar perfil', 'Informações públicas'),
  pressed('/perfil', 'Editar meu card'),
  pressed('/perfil', 'Recarregar', 'Total a receber'),
  pressed('/molduras', 'Balões'),
  pressed('/molduras', 'Entradas'),
  pressed('/molduras', 'Loja', 'Aurora'),
  pressed('/molduras', 'Conquistas', 'Ver conquista'),
  pressed('/svip', 'Moldura exclusiva'),
  pressed('/svip', 'Escolher plano'),
  page('/privacidade'),
  page('/excluir-conta'),
  pressed('/suporte', 'Abrir chamado'),
  pressed('/carteira', 'Detalhes da carteira'),
  pressed('/carteira', 'Presentes'),
  pressed('/carteira', 'Histórico', 'OrvikCoin'),
  pressed('/carteira', 'Extrato completo', 'USD'),
  pressed('/saques', 'Sacar'),
  pressed('/saques', 'Histórico'),
  page('/agencia'),
  page('/agencia/solicitar'),
  pressed('/agencia/jornada', 'Conhecer e aceitar', 'Concordar e entrar', 'Falar com a agência'),
  pressed('/agencia', 'Sair da agência'),
  inLive('camera'),
  inLive('camera', 'Presente'),
  inLive('camera', 'Mais', 'Moderação da sala', 'Denunciar esta live'),
  inLive('camera', 'Mais', 'Carteira'),
  inLive('camera', 'Mais', 'Doadores desta sala'),
  inLive('camera', 'Ver espectadores'),
  inLive('camera', 'Rank por horas'),
  inLive('camera', 'Explorar'),
  inLive('camera', 'Festival de Presentes'),
  inLive('audio', 'Pedir para falar'),
  inLive('battle'),
  page('/transmitir'),
  pressed('/transmitir/camera', 'Efeitos'),
  pressed('/transmitir/jogo', 'Jogo ou assunto'),
  async (walker) => {
    await walker.open('/transmitir/audio');
    // The form must still be there for the second title, so this short one must not open a room.
    // The look after the press shows how the app responds to it.
    await walker.fill('Título da sala', 'Oi');
    await pressAll(walker, 'room', ['Abrir sala de áudio']);
    await walker.fill('Título da sala', 'Boa noite');
    await pressAll(walker, 'room', ['Abrir sala de áudio', 'Música e playlist']);
  },
];
