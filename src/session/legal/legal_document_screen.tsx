/*
 * Shows the legal document that the `document` prop names. On opening, the screen asks the object
 * from `useLegal` to refresh, then follows its loading flag, error and publication, so it redraws
 * as these change. A readable document goes to a second component, which puts the version, date
 * and particulars around either the hosted text or a button for an external address. Without one,
 * the reader sees the error or, once loading has ended without an error, a note that nothing is
 * published.
 */
import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import { useEffect, useState } from 'react';
import { longDate } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { useLegal } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import styles from './legal.module.css';
import { LegalError } from './legal_error.tsx';
import type { LegalDocument, LegalDocumentKind, LegalPublication } from './legal_publication.ts';
import { legalTitle } from './legal_title.ts';

/** One legal document. Doesn't require a session. */
export function LegalDocumentScreen({ document: kind }: { document: string }) {
  const tr = useTr();
  const legal = useLegal();
  const navigator = useNavigator();
  const loading = useSelect(legal, (legal) => legal.loading);
  const error = useSelect(legal, (legal) => legal.error);
  const publication = useSelect(legal, (legal) => legal.publication);
  // `void` discards the promise, because React would take a value returned from the effect for its
  // cleanup function.
  useEffect(() => void legal.refresh(), [legal]);

  // The cast checks nothing. For an unknown kind `readable` finds no document, so the note appears
  // under the title of the terms, which is the fallback of `legalTitle`.
  const document = publication?.readable(kind as LegalDocumentKind);
  return (
    <BarPage title={tr(legalTitle(kind))}>
      {loading && <LineProgress className={styles.progress} />}
      <article className={styles.document}>
        <LegalError />
        {!loading && error === undefined && !document && (
          <p>{tr('Este documento ainda não foi publicado pelo responsável pelo serviço.')}</p>
        )}
        {publication && document && <PublishedDocument publication={publication} document={document} />}
        {kind === 'deletion' && (
          <Button variant="outlined" onClick={() => void navigator.open('/excluir-conta')}>
            {tr('Gerenciar exclusão da conta')}
          </Button>
        )}
      </article>
    </BarPage>
  );
}

/**
 * Expects a document that came from `readable`. One in external mode then has an address, so the
 * text branch is reached by hosted documents alone, and the version is a number.
 */
function PublishedDocument({ publication, document }: { publication: LegalPublication; document: LegalDocument }) {
  const tr = useTr();
  return (
    <>
      <p className={styles.edition}>
        <span className={styles.version}>{tr('Versão {0}', [publication.version])}</span>
        {publication.publishedAt && (
          <time dateTime={publication.publishedAt.toISOString()}>{longDate(publication.publishedAt)}</time>
        )}
      </p>
      {document.url !== undefined && document.mode === 'external' ? (
        <ExternalDocument url={document.url} />
      ) : (
        <div className={styles.text} dir="auto">
          {document.content}
        </div>
      )}
      {publication.particulars.length > 0 && (
        <footer className={styles.particulars} dir="auto">
          {publication.particulars.map((text, index) => (
            <p key={index}>{text}</p>
          ))}
        </footer>
      )}
    </>
  );
}

function ExternalDocument({ url }: { url: string }) {
  const tr = useTr();
  const [failed, setFailed] = useState(false);
  const open = () => {
    // With "noopener", `window.open` returns null even on success.
    const opened = window.open(url, '_blank');
    // Does the work of "noopener" by hand: the opened page keeps no reference to this window,
    // while the return value still tells whether a window opened.
    if (opened) opened.opener = null;
    setFailed(!opened);
  };
  return (
    <>
      <p className={styles.address}>{url}</p>
      <Button variant="contained" startIcon={<OpenInNew />} onClick={open}>
        {tr('Abrir documento')}
      </Button>
      {failed && <p role="alert">{tr('Não foi possível abrir o documento. Tente novamente.')}</p>}
    </>
  );
}
