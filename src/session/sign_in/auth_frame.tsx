import type { ReactNode } from 'react';
import { LanguageButton } from '../../i18n/language_picker.tsx';
import { useSession } from '../../scopes.tsx';
import { dismissKeyboard } from '../../toolkit/keyboard.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { AccountDeletionReceipt } from '../deletion/account_deletion_receipt.tsx';
import { LegalLinks } from '../legal/legal_links.tsx';
import { AuthArtwork } from './auth_artwork.tsx';
import styles from './auth_frame.module.css';

/** The layout of all sign-in pages: a narrow column, with the brand's artwork beside it on wide screens. */
export function AuthFrame({ children }: { children: ReactNode }) {
  const receipt = useSelect(useSession(), (session) => session.deletionReceipt);
  return (
    <main className={styles.frame}>
      <div className={styles.split}>
        <AuthArtwork />
        <div className={styles.scroller} onTouchMove={dismissKeyboard}>
          <div className={styles.column}>
            <div className={styles.language}>
              <LanguageButton />
            </div>
            <div className={styles.content}>
              {children}
              {receipt && <AccountDeletionReceipt receipt={receipt} />}
            </div>
            <div className={styles.legal}>
              <LegalLinks />
            </div>
          </div>
        </div>
      </div>
    </main>
  );
}
