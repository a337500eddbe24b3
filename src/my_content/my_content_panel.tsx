import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import Close from '@mui/icons-material/CloseRounded';
import Inventory from '@mui/icons-material/Inventory2Outlined';
import Lock from '@mui/icons-material/LockRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import type { ReactNode } from 'react';
import { useTr } from '../i18n/locale.ts';
import { Retranslated } from '../i18n/retranslated.tsx';
import { useApi } from '../scopes.tsx';
import { useShownOnPage } from '../session/outcome_snack_bar.ts';
import { Button, IconButton } from '../toolkit/button.tsx';
import { LineProgress } from '../toolkit/progress.tsx';
import { sameShallow, useSelect } from '../toolkit/use_select.ts';
import { ChipStrip } from '../widgets/chip_strip.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { ItemPicture } from './item_picture.tsx';
import type { ContentItem, ContentSection } from './items_and_end_dates.ts';
import styles from './my_content_panel.module.css';
import type { OwnedItems } from './owned_items.ts';

interface ContentPanelProps {
  content: OwnedItems;
  /** Shown in the section "Presentes". */
  gifts: ReactNode;
  backLabel: string;
  onBack: () => void;
  onClose: () => void;
  /** Disables all choices, for example while a gift is being sent. */
  locked?: boolean;
}

/** Lets the user choose which of their frames, bubbles and entrances they wear. */
export function ContentPanel({ content, gifts, backLabel, onBack, onClose, locked = false }: ContentPanelProps) {
  const tr = useTr();
  const section = useSelect(content, (content) => content.section);
  const saving = useSelect(content, (content) => content.saving);
  return (
    <section className={styles.panel}>
      <header className={styles.header}>
        <IconButton title={backLabel} aria-label={backLabel} disabled={locked} onClick={onBack}>
          <ArrowBack />
        </IconButton>
        <h2>{tr('Meu conteúdo')}</h2>
        <IconButton title={tr('Fechar')} aria-label={tr('Fechar')} onClick={onClose}>
          <Close />
        </IconButton>
        {saving && <LineProgress className={styles.progress} />}
      </header>
      <Sections content={content} locked={locked} />
      {section === 'gifts' ? (
        <div className={styles.gifts}>{gifts}</div>
      ) : (
        <>
          <ErrorNotice content={content} />
          <Items content={content} locked={locked} />
        </>
      )}
    </section>
  );
}

function Sections({ content, locked }: { content: OwnedItems; locked: boolean }) {
  const tr = useTr();
  const section = useSelect(content, (content) => content.section);
  const badge = (
    <>
      <Lock className={styles.lock} />
      {tr('Insígnias')}
    </>
  );
  const badgeHint = tr('A insígnia SVIP acompanha automaticamente seu nível ativo.');
  return (
    <ChipStrip<ContentSection>
      label={tr('Categorias')}
      chips={[
        { id: 'frames', label: tr('Molduras') },
        { id: 'bubbles', label: tr('Balões') },
        { id: 'entrances', label: tr('Entradas') },
        { id: 'badges', label: badge, title: badgeHint, disabled: true },
        { id: 'gifts', label: tr('Presentes') },
      ]}
      current={section}
      disabled={locked}
      testId="content-section"
      onChoose={(chosen) => content.choose(chosen)}
    />
  );
}

function ErrorNotice({ content }: { content: OwnedItems }) {
  const tr = useTr();
  const { error, saving, isEmpty } = useSelect(
    content,
    ({ error, saving, items }) => ({ error, saving, isEmpty: items === undefined }),
    sameShallow,
  );
  // Not in the panel itself: its section with gifts shows no errors, so a snack bar does.
  useShownOnPage(content);
  return (
    <div role="alert" className={styles.trouble}>
      {error !== undefined && (
        <>
          <span>
            <Retranslated text={error} />
          </span>
          {!isEmpty && (
            <IconButton
              title={tr('Atualizar')}
              aria-label={tr('Atualizar')}
              disabled={saving}
              onClick={() => void content.load()}
            >
              <Refresh />
            </IconButton>
          )}
        </>
      )}
    </div>
  );
}

function Items({ content, locked }: { content: OwnedItems; locked: boolean }) {
  const tr = useTr();
  const items = useSelect(content, (content) => content.items);
  const section = useSelect(content, (content) => content.section);
  const loading = useSelect(content, (content) => content.loading);
  const busy = useSelect(content, ({ loading, saving }) => loading || saving);
  if (!items) {
    return (
      <div className={styles.middle}>
        {loading ? <LoadingSpinner /> : <Button onClick={() => void content.load()}>{tr('Tentar novamente')}</Button>}
      </div>
    );
  }
  if (items.length === 0) {
    return (
      <div className={styles.middle}>
        <Inventory className={styles.nothing} />
        <p>{tr('Você ainda não possui itens nesta categoria.')}</p>
      </div>
    );
  }
  return (
    <ul key={section} className={styles.items} data-section={section} data-testid={`content-list-${section}`}>
      {items.map((item) => (
        <Item key={item.key} item={item} disabled={busy || locked} onUse={() => void content.wear(item)} />
      ))}
    </ul>
  );
}

function Item({ item, disabled, onUse }: { item: ContentItem; disabled: boolean; onUse: () => void }) {
  const tr = useTr();
  const api = useApi();
  const { key, title, subtitle, preview, inUse } = item;
  return (
    <li className={styles.item} data-worn={inUse || undefined} data-testid={`content-item-${key}`}>
      <span className={styles.picture}>
        <ItemPicture preview={preview} api={api} />
      </span>
      <span className={styles.words}>
        <b dir="auto">{title}</b>
        {subtitle && <small dir="auto">{subtitle}</small>}
      </span>
      {inUse ? (
        <span className={styles.worn}>{tr('Em uso')}</span>
      ) : (
        <Button
          size="small"
          variant="outlined"
          disabled={disabled}
          data-testid={`content-use-${key}`}
          aria-label={`${tr('Usar')}: ${title}`}
          onClick={onUse}
        >
          {tr('Usar')}
        </Button>
      )}
    </li>
  );
}
