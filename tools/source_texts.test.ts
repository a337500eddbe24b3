import { expect, test } from 'vitest';
import { parseModule } from './source_modules.ts';
import { conflictText, findSourceTexts, findUntranslated } from './source_texts.ts';

const sources = {
  'src/card.tsx': `
    import { useTr } from './locale.ts';
    export function Card({ title, choices, note = 'usual' }: CardProps) {
      const tr = useTr();
      return <p title={tr(title)}>{choices.map((choice) => tr(choice.label))} {tr(note)}</p>;
    }`,
  'src/page.tsx': `
    import { Card as Tile } from './card.tsx';
    import { tr as translate } from './locale.ts';
    import type { Store } from './store.ts';
    const names = new Map([['key', 'mapped']]);
    const labels = { open: 'table', closed: { text: 'deep' } } as const;
    function reason(code: string) {
      if (code) return 'returned';
      return \`written in a template\`;
    }
    export function Page({ state }) {
      const [error, setError] = useState<string>();
      const { text } = labels.closed;
      const fail = (message: string) => setError(message);
      fail('handed on');
      return <>
        {Object.entries({ key: 'entry' }).map(([id, name]) => translate(name))} {tr(names.get(state) ?? '')}
        <Tile title={state ? 'prop' : labels[state]} choices={[{ label: 'listed' }]} />
        {tr(error ?? lookUp({ key: 'looked up' }, state) ?? reason(state))} {tr(text)} {tr('{0}', ['an argument'])}
        {tr(useSelect(store, ({ failure }) => failure))} <b>Texto esquecido</b>
      </>;
    }`,
  'src/store.ts': `
    export class Store {
      problem = '';
      failure = 'selected';
      load() { this.problem = 'assigned'; throw new ApiFailure('thrown', 'code', 0); }
      get message() { return tr(this.problem); }
    }`,
  'backend/answers.ts': `
    function textOf(body, { refusal = 'refused' } = {}) { throw new ApiError(422, 'INVALID_FIELD', refusal); }
    textOf(body, { refusal: 'refused in other words' });
    const busy = new ApiError(409, 'BUSY', 'busy');`,
};

test('finds texts in all kinds of expressions', () => {
  const modules = new Map(Object.entries(sources).map(([path, source]) => [path, parseModule(path, source)]));
  const expected = [
    ...[
      'assigned',
      'busy',
      'deep',
      'entry',
      'handed on',
      'listed',
      'looked up',
      'mapped',
      'prop',
      'refused',
      'refused in other words',
    ],
    ...['returned', 'selected', 'table', 'thrown', 'usual', 'written in a template'],
  ];
  expect(findSourceTexts(modules).map(({ text }) => text)).toEqual(expected);
  expect(findSourceTexts(modules, conflictText).map(({ text }) => text)).toEqual(['busy']);
  expect(findUntranslated(modules)).toEqual([{ text: 'Texto esquecido', place: 'src/page.tsx:20' }]);
});
