import { Tab, Tabs } from '@mui/material';
import type { Ref } from 'react';
import { useTr } from '../i18n/locale.ts';
import styles from './profile_tabs.module.css';

const profileTabs = ['overview', 'content', 'settings'] as const;
export type ProfileTab = (typeof profileTabs)[number];

const labels: Record<ProfileTab, string> = {
  overview: 'Visão geral',
  content: 'Meu conteúdo',
  settings: 'Configurações',
};

interface ProfileTabsProps {
  selected: ProfileTab;
  onSelect: (tab: ProfileTab) => void;
  ref: Ref<HTMLDivElement>;
}

export function ProfileTabs({ selected, onSelect, ref }: ProfileTabsProps) {
  const tr = useTr();
  return (
    <Tabs
      ref={ref}
      className={styles.tabs}
      variant="fullWidth"
      aria-label={tr('Meu perfil')}
      value={selected}
      onChange={(_, tab: ProfileTab) => onSelect(tab)}
      // Each tab draws its own line, which also works in right-to-left languages.
      slotProps={{ indicator: { hidden: true } }}
    >
      {profileTabs.map((tab, index) => (
        <Tab
          key={tab}
          id={`profile-tab-${tab}`}
          className={styles.tab}
          value={tab}
          label={tr(labels[tab])}
          data-testid={`profile-tab-${index}`}
          disableRipple
        />
      ))}
    </Tabs>
  );
}
