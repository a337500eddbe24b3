import ChatBubble from '@mui/icons-material/ChatBubbleOutlineRounded';
import DirectionsCar from '@mui/icons-material/DirectionsCarOutlined';
import FilterFrames from '@mui/icons-material/FilterFramesOutlined';
import HideImage from '@mui/icons-material/HideImageOutlined';
import { useEffect, useState } from 'react';
import { dayCount, localizedInteger, shortDate } from '../i18n/format.ts';
import { useTr } from '../i18n/locale.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import { OutfitCache } from '../people/outfit_cache.ts';
import { RankingGem } from '../rankings/medals_and_crowns.tsx';
import { useApi, useSession } from '../scopes.tsx';
import { useShownOnPage } from '../session/outcome_snack_bar.ts';
import type { CosmeticKind } from '../shop/cosmetic_shop.ts';
import { BubbleShopPanel } from '../shop/shop_panel.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { usePolling } from '../toolkit/on_screen.ts';
import { Spinner } from '../toolkit/progress.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { InfoNotice, SurfaceCard } from '../widgets/cards_and_notices.tsx';
import { ChoiceChips } from '../widgets/choice.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { diamondCount, diamondLabel } from '../widgets/money.ts';
import { RefreshButton } from '../widgets/refresh_button.tsx';
import { FrameCard } from './frame_card.tsx';
import { FrameCollection, type FrameSection } from './frame_collection.ts';
import { showFrameDetails } from './frame_details.tsx';
import styles from './frames_screen.module.css';

type Category = 'frames' | CosmeticKind;

/** The labels are source texts. */
const categoryLabels = {
  frames: { Icon: FilterFrames, label: 'Molduras' },
  bubbles: { Icon: ChatBubble, label: 'Balões' },
  entries: { Icon: DirectionsCar, label: 'Entradas' },
} as const;

const categories = (['frames', 'bubbles', 'entries'] as const).map(
  (category) => [category, <CategoryLabel key={category} category={category} />] as const,
);

/** The user's own frames, those to buy or earn, and the one that is worn. */
export function FramesScreen() {
  const owner = useSelect(useSession(), (session) => session.owner);
  return owner === undefined ? null : <FramesOfMember key={owner} />;
}

function FramesOfMember() {
  const session = useSession();
  const tr = useTr();
  const [collection] = useState(() => new FrameCollection(session));
  const [section, setSection] = useKeptState<FrameSection>('section', 'collection');
  const [category, setCategory] = useKeptState<Category>('category', 'frames');
  const refresh = () => {
    if (collection.busyFrameId === undefined) void collection.load({ quiet: true });
  };
  const revision = useSelect(OutfitCache.revision, ({ value }) => value);
  usePolling(refresh, 30_000, revision);
  useEffect(() => () => collection.dispose(), [collection]);
  const sections = [
    ['collection', tr('Minha coleção')],
    ['shop', tr('Loja')],
    ['achievements', tr('Conquistas')],
  ] as const;
  return (
    <div className={styles.page}>
      <Heading collection={collection} />
      <WornFrameCard collection={collection} />
      <ChoiceChips
        label={tr('Molduras')}
        options={sections}
        current={section}
        testId="frames-section"
        onChoose={setSection}
      />
      {section === 'shop' && category === 'frames' && (
        <p className={styles.note}>
          {tr(
            'Cada moldura informa sua validade. As renovações somam dias ao tempo restante; itens permanentes não expiram.',
          )}
        </p>
      )}
      {section !== 'achievements' && (
        <ChoiceChips
          label={tr('Categorias')}
          options={categories}
          current={category}
          testId="shop-category"
          onChoose={setCategory}
        />
      )}
      {section === 'achievements' || category === 'frames' ? (
        <Frames collection={collection} section={section} />
      ) : (
        <BubbleShopPanel key={`${section}-${category}`} kind={category} ownedOnly={section === 'collection'} />
      )}
    </div>
  );
}

function CategoryLabel({ category }: { category: Category }) {
  const tr = useTr();
  const { Icon, label } = categoryLabels[category];
  return (
    <span className={styles.category}>
      <Icon />
      {tr(label)}
    </span>
  );
}

function Heading({ collection }: { collection: FrameCollection }) {
  const tr = useTr();
  const busy = useSelect(collection, ({ loading, busyFrameId }) => loading || busyFrameId !== undefined);
  return (
    <header className={styles.heading}>
      <h1>{tr('Sua assinatura visual.')}</h1>
      <RefreshButton label={tr('Atualizar coleção')} busy={busy} onRefresh={() => void collection.load()} />
      <p>{tr('Conquiste, escolha e mostre o seu estilo.')}</p>
    </header>
  );
}

function WornFrameCard({ collection }: { collection: FrameCollection }) {
  const tr = useTr();
  const api = useApi();
  const user = useSelect(useSession(), (session) => session.user);
  const isKnown = useSelect(collection, ({ frames }) => frames !== undefined);
  const worn = useSelect(collection, ({ worn }) => worn);
  const loading = useSelect(collection, ({ loading }) => loading);
  const failed = useSelect(collection, ({ wornFailed }) => wornFailed);
  const balance = useSelect(collection, ({ balance }) => balance);
  const error = useSelect(collection, ({ error }) => error);
  if (!user || (!isKnown && error)) return null;
  // Keeps the height free, so that nothing below moves when the data arrives.
  if (!isKnown) return <div className={styles.worn} />;
  const missing = failed ? 'Não foi possível carregar as molduras.' : 'Indisponível';
  return (
    <section className={styles.worn} data-testid="worn-frame">
      <span className={styles.portrait}>
        {worn ? (
          <FramedAvatar api={api} name={user.displayName} avatarUrl={user.avatarUrl} frame={worn} size={108} animate />
        ) : loading ? (
          <Spinner size={28} />
        ) : (
          <HideImage />
        )}
      </span>
      <div className={styles.wornTexts}>
        <p className={styles.caption}>{tr('NO SEU PERFIL')}</p>
        <h2>{worn ? worn.name : tr(loading ? 'Carregando' : missing)}</h2>
        {worn && (
          <p className={styles.validity}>
            {worn.expiresAt === undefined
              ? tr('Sua moldura permanente')
              : tr('Até {0}', [shortDate(new Date(worn.expiresAt))])}
          </p>
        )}
        <p className={styles.balance}>
          <RankingGem size={18} />
          {diamondCount(balance)}
        </p>
      </div>
    </section>
  );
}

function Frames({ collection, section }: { collection: FrameCollection; section: FrameSection }) {
  const tr = useTr();
  const navigator = useNavigator();
  const frames = useSelect(collection, ({ frames }) => frames);
  const loading = useSelect(collection, ({ loading }) => loading);
  const error = useSelect(collection, ({ error }) => error);
  const isBusy = useSelect(collection, ({ busyFrameId }) => busyFrameId !== undefined);
  // Only this part of the page shows errors of a purchase; with bubbles or entrances open, a snack bar does.
  useShownOnPage(collection);
  const listed = collection.listed(section);
  return (
    <div className={styles.frames}>
      {section === 'achievements' && frames && <Progress collection={collection} />}
      {error && <InfoNotice error text={error.message} />}
      {loading && !frames && <LoadingSpinner />}
      {frames && listed.length === 0 && (
        <SurfaceCard className={styles.nothing}>{tr('As suas próximas conquistas vão aparecer aqui.')}</SurfaceCard>
      )}
      <div className={styles.grid}>
        {listed.map((frame) => (
          <FrameCard
            key={frame.id}
            frame={frame}
            disabled={isBusy}
            onOpen={() => void showFrameDetails(navigator, collection, frame)}
          />
        ))}
      </div>
    </div>
  );
}

function Progress({ collection }: { collection: FrameCollection }) {
  const tr = useTr();
  const { liveMinutes, liveDays, giftDiamonds } = useSelect(collection, ({ progress }) => progress);
  const metrics = [
    [tr('{0} min', [localizedInteger(String(liveMinutes))]), tr('Tempo ao vivo válido')],
    [dayCount(liveDays), tr('Dias de transmissão')],
    [diamondLabel(giftDiamonds), tr('Diamantes enviados')],
  ];
  return (
    <SurfaceCard className={styles.progress}>
      {metrics.map(([value, label]) => (
        <div key={label}>
          <strong>{value}</strong>
          <span>{label}</span>
        </div>
      ))}
    </SurfaceCard>
  );
}
