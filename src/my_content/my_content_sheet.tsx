import { type ReactNode, useEffect, useState } from 'react';
import { useSession } from '../scopes.tsx';
import { lazyComponent } from '../toolkit/lazy_component.tsx';
import type { ContentSection } from './items_and_end_dates.ts';
import styles from './my_content_sheet.module.css';
import { OwnedItems } from './owned_items.ts';

const ContentPanel = lazyComponent(() => import('./my_content_panel.tsx').then((file) => file.ContentPanel));

interface ContentSheetProps {
  firstSection?: ContentSection;
  gifts: ReactNode;
  backLabel: string;
  locked?: boolean;
  onBack: () => void;
  onClose: () => void;
  onChanged?: () => void;
}

/** The user's own items and gifts, as the content of a sheet. */
export function ContentSheet({ firstSection, onChanged, ...panel }: ContentSheetProps) {
  const session = useSession();
  const [content, setContent] = useState<OwnedItems>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: later values of the other props are ignored
  useEffect(() => {
    const opened = new OwnedItems(session, firstSection, onChanged);
    setContent(opened);
    return () => opened.dispose();
  }, [session]);
  return <div className={styles.place}>{content && <ContentPanel content={content} {...panel} />}</div>;
}
