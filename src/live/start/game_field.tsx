import { Autocomplete, TextField } from '@mui/material';
import { gameNameLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './game_field.module.css';
import { type GamePreparation, suggestGames } from './game_preparation.ts';

/** Suggests known games. The host can also type any other name. */
export function GameField({ preparation, disabled }: { preparation: GamePreparation; disabled: boolean }) {
  const tr = useTr();
  const game = useSelect(preparation, (preparation) => preparation.game);
  const games = useSelect(preparation, (preparation) => preparation.games);
  const problem = useSelect(preparation, (preparation) => preparation.problems.game);
  return (
    <Autocomplete
      className={styles.field}
      freeSolo
      disableClearable
      openOnFocus
      options={games}
      filterOptions={(games) => suggestGames(games, game)}
      inputValue={game}
      onInputChange={(_, text) => preparation.editGame(text)}
      disabled={disabled}
      slotProps={{
        popper: { placement: 'bottom-start', style: {}, className: styles.place },
        paper: { elevation: 6, className: styles.card },
        listbox: { className: styles.list },
      }}
      renderInput={(params) => (
        <TextField
          {...params}
          label={tr('Jogo ou assunto')}
          placeholder={tr('Escolha ou escreva o nome')}
          error={problem !== undefined}
          helperText={problem && <span role="alert">{problem}</span>}
          slotProps={{
            ...params.slotProps,
            htmlInput: { ...params.slotProps.htmlInput, maxLength: gameNameLength.max, enterKeyHint: 'done' },
          }}
        />
      )}
    />
  );
}
