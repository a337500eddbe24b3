import { gameNameLength } from '../../../contract/text_lengths.ts';
import { jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { pickPhoto } from '../../device/photo_picker.ts';
import { tr } from '../../i18n/locale.ts';
import { OrvikMediaPicker } from '../../people/photo/media_picker.ts';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { searchText } from '../../toolkit/search_text.ts';
import type { LiveController } from '../room/live_controller.ts';
import { coverTooLarge, type LiveCoverImage, readCover } from './cover_size.ts';
import { type FormProblems, LivePreparation } from './live_preparation.ts';

const maxSuggestions = 6;

/** The known games whose names contain `text`. */
export function suggestGames(games: readonly string[], text: string): string[] {
  const part = searchText(text);
  return games.filter((game) => searchText(game).includes(part)).slice(0, maxSuggestions);
}

export class GamePreparation extends LivePreparation {
  game = '';
  /** Suggestions. Any other name can be typed. */
  games: readonly string[] = [];
  cover: LiveCoverImage | undefined;
  coverError: string | undefined;
  pickingCover = false;

  constructor(live: LiveController, navigator: PageNavigator, route: StackRoute) {
    super(live, navigator, route);
    void this.loadGames();
  }

  private async loadGames(): Promise<void> {
    try {
      const { games } = await this.live.api.request('GET', '/lives/games');
      this.games = jsonList(games).flatMap((game) => jsonText(jsonMap(game).name) || []);
      this.notify();
    } catch {
      // Without suggestions, the host can still type the name.
    }
  }

  editGame(game: string): void {
    this.game = game;
    this.forgiveProblem('game');
  }

  async pickCover(open: () => Promise<Blob | undefined> = pickPhoto): Promise<void> {
    if (this.pickingCover || this.live.publishing.starting) return;
    this.pickingCover = true;
    this.coverError = undefined;
    this.notify();
    try {
      const file = await OrvikMediaPicker.pick(open);
      const cover = file && (await readCover(file));
      if (cover) this.cover = cover;
      else if (file) this.coverError = coverTooLarge();
    } catch {
      this.coverError = tr('Não foi possível abrir a imagem. Tente novamente.');
    }
    this.pickingCover = false;
    this.notify();
  }

  removeCover(): void {
    this.cover = undefined;
    this.notify();
  }

  protected override findProblems(): FormProblems {
    const problems = super.findProblems();
    if (this.game.trim().length < gameNameLength.min) problems.game = tr('Informe o jogo ou assunto da live.');
    return problems;
  }

  protected publish(): Promise<boolean> {
    this.coverError = undefined;
    this.notify();
    return this.live.publishing.publishScreen({ title: this.title, gameName: this.game, coverImage: this.cover });
  }
}
