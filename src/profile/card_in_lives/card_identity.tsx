/*
 * Draws the upper part of the card: the portrait with the level's badge, and a panel with name, ID
 * and tags. What it shows comes from the controller's `data`, and the online state also from its
 * `now`. The only action is copying the ID, whose outcome goes through the card's dialogs. The
 * size of the portrait follows the width of the window.
 */
import Copy from '@mui/icons-material/ContentCopyRounded';
import Flag from '@mui/icons-material/FlagOutlined';
import Place from '@mui/icons-material/PlaceOutlined';
import type { ReactNode } from 'react';
import { copyText } from '../../device/clipboard.ts';
import { useTr } from '../../i18n/locale.ts';
import { FramedAvatar } from '../../people/framed_avatar.tsx';
import { SvipLiveBadge } from '../../svip/svip_live_badge.tsx';
import { SvipLiveName } from '../../svip/svip_live_name.tsx';
import { IconButton } from '../../toolkit/button.tsx';
import { useMediaQuery } from '../../toolkit/media_queries.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { useCountryName } from '../country_names.ts';
import type { CardDialogs } from './card_dialogs.tsx';
import styles from './card_identity.module.css';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';
import card from './svip_profile_card.module.css';

/** From this width on, the card is 460 pixels wide. */
const wideCard = matchMedia('(width >= 480px)');
/** The face's share of a framed picture. */
const faceShare = 0.62;

interface CardIdentityProps {
  controller: LiveProfileCardController;
  dialogs: CardDialogs;
}

/** The portrait in the ring of the card's art, and below it name, ID and places. */
export function CardIdentity({ controller, dialogs }: CardIdentityProps) {
  const data = useSelect(controller, ({ data }) => data);
  // The size must fit the ring in the art. A frame takes part of the picture, so the face alone is
  // drawn larger: 126 / 0.62 is about 203 pixels on narrow cards, and 146 / 0.62 about 235 on wide
  // ones.
  const size = useMediaQuery(wideCard) ? 146 : 126;
  return (
    <>
      <div className={styles.portrait}>
        <span className={styles.face} style={{ width: size, height: size }}>
          <FramedAvatar
            api={controller.api}
            name={data.displayName}
            avatarUrl={data.avatarUrl}
            frame={data.frame}
            // Without a frame, the face is enlarged to fill the ring.
            size={data.frame ? size : size / faceShare}
            animate
          />
        </span>
        <SvipLiveBadge decoration={data.svip} />
      </div>
      <section className={`${card.glass} ${styles.identity}`}>
        <h2 className={styles.name}>
          <SvipLiveName decoration={data.svip} name={data.displayName} maxLines={2} />
        </h2>
        <PublicId id={data.publicId} dialogs={dialogs} />
        <Tags controller={controller} />
      </section>
    </>
  );
}

function PublicId({ id, dialogs }: { id: string; dialogs: CardDialogs }) {
  const tr = useTr();
  // Copying is asynchronous, so the card may be covered or closed by the time it ends; `notice`
  // then shows nothing.
  const copy = async () => {
    const copied = await copyText(id);
    dialogs.notice(copied ? tr('ID copiado.') : tr('Não foi possível copiar. Tente novamente.'));
  };
  // An empty ID can't be copied, so its button is disabled.
  return (
    <div className={styles.id}>
      <span>{tr('ID {0}', [id])}</span>
      <IconButton
        className={styles.copy}
        title={tr('Copiar ID')}
        aria-label={tr('Copiar ID')}
        disabled={id === ''}
        onClick={() => void copy()}
      >
        <Copy />
      </IconButton>
    </div>
  );
}

function Tags({ controller }: { controller: LiveProfileCardController }) {
  const tr = useTr();
  const countryName = useCountryName();
  // A missing `onlineUntil` counts as 0 and thus as offline. The end itself is exclusive: when
  // `now` equals `onlineUntil`, the user is offline.
  const isOnline = useSelect(controller, ({ data, now }) => (data.onlineUntil ?? 0) > now);
  const { registrationCountry, residence } = useSelect(controller, ({ data }) => data);
  // Blank parts are dropped before joining, so no stray comma remains: "Recife" and "Brasil" give
  // "Recife, Brasil", and a blank city gives just "Brasil". Without a country, `countryName` isn't
  // called. If both are blank, the result is empty and the tag is left out.
  const home = [residence.city, residence.country && countryName(residence.country)]
    .filter((part) => part.trim() !== '')
    .join(', ');
  // An unknown country of registration still gets its tag, with a text that says so, unlike an
  // unknown residence.
  return (
    <ul className={styles.tags}>
      <Tag icon={<span className={styles.dot} data-online={isOnline || undefined} />}>
        {isOnline ? tr('Online') : tr('Offline')}
      </Tag>
      <Tag icon={<Flag />} title={tr('País de criação da conta')}>
        {registrationCountry === undefined ? tr('País não informado') : countryName(registrationCountry)}
      </Tag>
      {home && <Tag icon={<Place />}>{home}</Tag>}
    </ul>
  );
}

/**
 * `bdi` isolates the direction of the text, so a name written from right to left doesn't reorder
 * what is around it.
 */
function Tag({ icon, title, children }: { icon: ReactNode; title?: string; children: ReactNode }) {
  return (
    <li className={styles.tag} title={title}>
      {icon}
      <bdi>{children}</bdi>
    </li>
  );
}
