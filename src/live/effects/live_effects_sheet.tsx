import Close from '@mui/icons-material/CloseRounded';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { IconButton } from '../../toolkit/button.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { ChoiceChips } from '../../widgets/choice.tsx';
import type { LiveController } from '../room/live_controller.ts';
import { EffectCatalog } from './effect_catalog.tsx';
import styles from './live_effects_sheet.module.css';

const shown = ({ features: { effects } }: LiveController) => ({
  supported: effects.supported,
  asking: effects.isLoadingCatalog,
  providers: effects.providers,
  provider: effects.provider,
  id: effects.id,
  changing: effects.isChanging,
  message: effects.message,
});

export function LiveEffectsSheet({ live, onClose }: { live: LiveController; onClose: () => void }) {
  const tr = useTr();
  const { supported, asking, providers, provider, id, changing, message } = useSelect(live, shown, sameShallow);
  const { effects } = live.features;
  useShownOnPage(effects);
  return (
    <div className={styles.sheet} data-changes-page>
      <header className={styles.header}>
        <h2 className={styles.title}>{tr('Efeitos')}</h2>
        <IconButton edge="end" aria-label={tr('Fechar')} title={tr('Fechar')} onClick={onClose}>
          <Close />
        </IconButton>
      </header>
      {supported && !provider && asking ? (
        <div className={styles.loading}>
          <LineProgress aria-label={tr('Carregando')} />
        </div>
      ) : !supported || !provider ? (
        <p className={styles.unavailable}>{tr('Os efeitos não estão disponíveis nesta transmissão.')}</p>
      ) : (
        <>
          {providers.length > 1 && (
            <div className={styles.engines}>
              <ChoiceChips
                label={tr('Efeitos')}
                options={providers.map(({ provider }) => [provider, provider === 'open' ? 'Orvik' : 'DeepAR'] as const)}
                current={provider.provider}
                disabled={changing}
                onChoose={(name) => void effects.setEffectProvider(name)}
              />
              <p className={styles.demonstration}>
                {tr(
                  'Esta demonstração inclui Orvik e DeepAR. Na versão distribuída, o administrador ativa uma opção por vez.',
                )}
              </p>
            </div>
          )}
          <p className={styles.note}>{tr('Aparecem também para quem assiste.')}</p>
          <EffectCatalog
            key={provider.provider}
            effects={provider.effects}
            selectedId={id}
            builtInArt={provider.provider === 'open'}
            busy={changing}
            onSelect={(id) => void effects.setEffect(id)}
          />
          <div className={styles.progress}>{changing && <LineProgress aria-label={tr('Carregando')} />}</div>
          {message && (
            <p className={styles.message} role="alert">
              <Retranslated text={message} />
            </p>
          )}
        </>
      )}
    </div>
  );
}
