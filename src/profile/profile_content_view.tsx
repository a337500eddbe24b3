import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import { useTr } from '../i18n/locale.ts';
import type { OrvikUser } from '../people/orvik_user.ts';
import { useApi } from '../scopes.tsx';
import { cosmeticName } from '../shop/entrance_names.ts';
import { useSvipDecoration } from '../svip/decoration.ts';
import { shopBubbleLook } from '../svip/shop_bubble_looks.ts';
import { Button } from '../toolkit/button.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { ChoiceChips } from '../widgets/choice.tsx';
import { LookPreview } from './look_preview.tsx';
import { openCollection } from './open_my_content.tsx';
import styles from './profile_content_view.module.css';
import { ProfilePanel } from './profile_panel.tsx';
import { useWornEntrance } from './worn_entrance.ts';
import { type LookSection, lookSections, wornLook } from './worn_look.ts';

/** Source texts. */
const hints: Readonly<Record<LookSection, string>> = {
  frames: 'A moldura e o balão podem ser escolhidos separadamente.',
  bubbles: 'Personalize suas mensagens sem mudar sua insígnia.',
  entrances: 'Escolha como chegar às lives com os efeitos da sua coleção.',
  badges: 'A insígnia acompanha automaticamente seu maior nível ativo. Usar outra aparência não altera seu SVIP.',
};

interface ProfileContentViewProps {
  user: OrvikUser;
  /** In the public demonstration, the user's appearance can't be changed. */
  isDemo: boolean;
  onOpenSvip: () => void;
  onOpenFrames: () => void;
  onOpenWallet: () => void;
  onChanged: () => void;
}

/** Shows how the user appears in lives: frame, chat bubble, entrance and badge, each with a button to change it. */
export function ProfileContentView({
  user,
  isDemo,
  onOpenSvip,
  onOpenFrames,
  onOpenWallet,
  onChanged,
}: ProfileContentViewProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const [section, setSection] = useKeptState<LookSection>(`section ${user.id}`, 'frames');
  const decoration = useSvipDecoration(useApi(), user.id);
  const look = wornLook(decoration, section);
  const entrance = useWornEntrance();
  // Items from the shop are shown instead of those of the membership.
  const fromShop =
    section === 'bubbles' && decoration.shopBubble
      ? tr(shopBubbleLook(decoration.shopBubble.id).label)
      : section === 'entrances' && entrance && cosmeticName(entrance);
  const sections = Object.entries(lookSections) as Array<[LookSection, string]>;
  return (
    <ProfilePanel>
      <div className={styles.view}>
        <header>
          <h2 className={styles.title}>{tr('Seu estilo nas lives')}</h2>
          <p className={styles.subtitle}>{tr('Insígnia, moldura e balão têm espaços próprios.')}</p>
        </header>
        <div className={styles.sections}>
          <ChoiceChips
            label={tr('Categorias')}
            options={sections.map(([id, label]) => [id, tr(label)])}
            current={section}
            testId="profile-content"
            onChoose={setSection}
          />
        </div>
        <div className={styles.body}>
          <LookPreview
            user={user}
            section={section}
            decoration={decoration}
            styleLevel={look.styleLevel}
            entrance={entrance}
          />
          <div className={styles.details}>
            <h3 className={styles.status}>{fromShop || look.status}</h3>
            <p className={styles.hint}>{tr(hints[section])}</p>
            <div className={styles.actions}>
              {section === 'badges' ? (
                <Button variant="contained" startIcon={<AutoAwesome />} disabled={isDemo} onClick={onOpenSvip}>
                  {tr('Explorar SVIP')}
                </Button>
              ) : (
                <Button
                  variant="contained"
                  startIcon={<AutoAwesome />}
                  disabled={isDemo}
                  onClick={() => void openCollection(navigator, { section, onOpenWallet, onChanged })}
                >
                  {tr('Gerenciar coleção')}
                </Button>
              )}
              {section === 'frames' && (
                <Button startIcon={<OpenInNew />} disabled={isDemo} onClick={onOpenFrames}>
                  {tr('Molduras')}
                </Button>
              )}
            </div>
          </div>
        </div>
      </div>
      <div className={styles.gifts}>
        <Button startIcon={<CardGiftcard />} onClick={onOpenWallet}>
          {tr('Meus presentes')}
        </Button>
      </div>
    </ProfilePanel>
  );
}
