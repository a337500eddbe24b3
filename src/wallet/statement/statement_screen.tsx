/*
 * Shows the movements of a wallet, with filters above and the list below. `openStatement` pushes
 * the screen, which creates one `Statement` and passes it to both halves. `Filters` sends choices
 * to it and `Entries` asks it for more rows, while each part reads back just what it selects. So
 * the `Statement` is the only shared state, and the two halves never talk to each other directly.
 */
import { useCallback, useEffect, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useApi } from '../../scopes.tsx';
import { SessionOnly } from '../../session/session_only.tsx';
import { Button } from '../../toolkit/button.tsx';
import { type PageNavigator, useNavigator } from '../../toolkit/navigator.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { ChoiceChips } from '../../widgets/choice.tsx';
import { statementCurrencies } from '../../widgets/money.ts';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import { ChoiceField } from '../recharge/choice_field.tsx';
import { Statement, type StatementEntry } from './statement.ts';
import { showStatementDetails } from './statement_details.tsx';
import { kinds, periods } from './statement_filters.ts';
import { StatementRow } from './statement_row.tsx';
import styles from './statement_screen.module.css';

/** Opens the movements of one currency, or of "all". */
export function openStatement(navigator: PageNavigator, currency: string): void {
  // The wrapper goes inside the route, so that the dialog's page beneath is also bound to the
  // session that opened it.
  void navigator.push({
    render: () => (
      <SessionOnly>
        <StatementScreen currency={currency} />
      </SessionOnly>
    ),
  });
}

function StatementScreen({ currency }: { currency: string }) {
  const tr = useTr();
  const api = useApi();
  // The initializer runs on mount only, so the statement survives later renders. For the same
  // reason `currency` is just the starting filter: a changed prop would have no effect, and later
  // changes go through `choose`.
  const [statement] = useState(() => new Statement(api, currency));
  const loading = useSelect(statement, (statement) => statement.loading);
  useEffect(() => {
    void statement.load();
    // Leaving the screen ends the statement, so nothing may use it after that.
    return () => statement.dispose();
  }, [statement]);
  return (
    <BarPage
      title={tr('Extrato')}
      actions={<RefreshButton label={tr('Atualizar extrato')} busy={loading} onRefresh={() => void statement.load()} />}
    >
      <div className={styles.body}>
        <Filters statement={statement} />
        <Entries statement={statement} />
      </div>
    </BarPage>
  );
}

/**
 * Each control passes only the filter it changes, such as `{ kind }`. "all" is put before the
 * known currencies, since it isn't one of them. The `!` marks hold as long as the filters contain
 * ids from `kinds` and `periods`, which is where the options come from.
 */
function Filters({ statement }: { statement: Statement }) {
  const tr = useTr();
  const { currency, kind, period } = useSelect(statement, (statement) => statement.filters);
  return (
    <div className={styles.filters}>
      <ChoiceChips
        label={tr('Saldo')}
        options={[
          ['all', tr('Tudo')],
          ...Object.entries(statementCurrencies).map(([id, { label }]) => [id, tr(label)] as const),
        ]}
        current={currency}
        onChoose={(currency) => void statement.choose({ currency })}
      />
      <div className={styles.menus}>
        <ChoiceField
          label={tr('Tipo')}
          value={kind}
          options={Object.keys(kinds)}
          nameOf={(kind) => tr(kinds[kind]!)}
          onChoose={(kind) => void statement.choose({ kind })}
        />
        <ChoiceField
          label={tr('Período')}
          value={period}
          options={periods.map(({ days }) => days)}
          nameOf={(period) => tr(periods.find(({ days }) => days === period)!.label)}
          onChoose={(period) => void statement.choose({ period })}
        />
      </div>
    </div>
  );
}

/**
 * Failure, rows, the button for more and the empty note are decided separately, so rows already
 * shown stay in place while loading or after an error. The button for more gives way to the retry
 * button when something failed. Retrying appends if rows are shown and starts over if there are
 * none.
 */
function Entries({ statement }: { statement: Statement }) {
  const tr = useTr();
  const navigator = useNavigator();
  const entries = useSelect(statement, (statement) => statement.entries);
  const loading = useSelect(statement, (statement) => statement.loading);
  const error = useSelect(statement, (statement) => statement.error);
  const next = useSelect(statement, (statement) => statement.next);
  // An empty list alone doesn't tell "nothing loaded yet" from "loaded, but nothing there".
  // Without this, the empty note could show before the first answer.
  const isLoaded = useSelect(statement, (statement) => statement.value !== undefined);
  const isEmpty = entries.length === 0;
  // Kept stable, because a new function on each render would make every memoized row render again,
  // for example whenever `loading` changes.
  const open = useCallback((entry: StatementEntry) => showStatementDetails(navigator, entry), [navigator]);
  return (
    <>
      <div className={styles.progress}>{loading && <LineProgress aria-label={tr('Carregando')} />}</div>
      {error !== undefined && (
        <div className={styles.failure} role="alert">
          <p>{error}</p>
          <Button onClick={() => void statement.load({ append: !isEmpty })}>{tr('Tentar novamente')}</Button>
        </div>
      )}
      {!isEmpty && (
        <ul className={styles.list}>
          {entries.map((entry, index) => (
            <li key={index}>
              <StatementRow entry={entry} onOpen={open} />
            </li>
          ))}
        </ul>
      )}
      {next !== undefined && error === undefined && (
        <Button className={styles.more} disabled={loading} onClick={() => void statement.load({ append: true })}>
          {tr('Carregar mais')}
        </Button>
      )}
      {isLoaded && isEmpty && !loading && error === undefined && (
        <p className={styles.empty}>{tr('Nenhuma movimentação neste período.')}</p>
      )}
    </>
  );
}
