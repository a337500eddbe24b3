import ArrowDownward from '@mui/icons-material/ArrowDownwardRounded';
import ArrowUpward from '@mui/icons-material/ArrowUpwardRounded';
import Lock from '@mui/icons-material/LockOutlined';
import MilitaryTech from '@mui/icons-material/MilitaryTechOutlined';
import Verified from '@mui/icons-material/VerifiedOutlined';
import WorkspacePremium from '@mui/icons-material/WorkspacePremiumOutlined';
import { Checkbox } from '@mui/material';
import { type MouseEvent, useId } from 'react';
import { flushSync } from 'react-dom';
import { useTr } from '../../i18n/locale.ts';
import { useApi } from '../../scopes.tsx';
import { SvipLiveBadge } from '../../svip/svip_live_badge.tsx';
import { IconButton } from '../../toolkit/button.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import styles from './badge_form.module.css';
import type { CardEditing } from './card_editing.ts';
import { FormHeading } from './form_heading.tsx';
import type { EventBadge, OwnCard } from './own_card.ts';

interface BadgeFormProps {
  editing: CardEditing;
  card: OwnCard;
}

/** Selects which of the user's badges the card shows, and in which order. */
export function BadgeForm({ editing, card }: BadgeFormProps) {
  const tr = useTr();
  const chosen = useSelect(editing, (editing) => editing.badgeIds, sameIds);
  if (!card.canEditBadges) {
    return <InfoNotice text={tr('É necessário ter SVIP ativo para editar as insígnias do card.')} />;
  }
  const badges = [
    ...chosen.flatMap((id) => card.ownedBadges.filter((badge) => badge.id === id)),
    ...card.ownedBadges.filter(({ id }) => !chosen.includes(id)),
  ];
  return (
    <>
      <FormHeading
        icon={Verified}
        title={tr('Insígnias do meu card')}
        text={tr('Escolha as insígnias conquistadas e a ordem em que aparecem.')}
      />
      {card.svipLevel > 0 && (
        <div className={styles.mandatory}>
          <div className={styles.line}>
            <SvipLiveBadge decoration={{ level: card.svipLevel, benefits: { title: true } }} compact />
            <strong className={styles.grow}>{tr('Insígnia obrigatória')}</strong>
            <Lock className={styles.lock} />
          </div>
          <p className={styles.hint}>{tr('Sua insígnia SVIP acompanha o nível ativo e permanece visível.')}</p>
        </div>
      )}
      <div>
        <h3 className={styles.label}>{tr('Insígnias conquistadas')}</h3>
        <p className={styles.hint}>{tr('Até {0} insígnias de eventos, além do SVIP.', [card.badgeLimit])}</p>
      </div>
      {badges.length === 0 ? (
        <div className={styles.empty}>
          <MilitaryTech />
          <p>{tr('Você ainda não possui insígnias de eventos disponíveis.')}</p>
        </div>
      ) : (
        <ul className={styles.list}>
          {badges.map((badge) => (
            <BadgeRow
              key={badge.id}
              editing={editing}
              badge={badge}
              place={chosen.indexOf(badge.id)}
              count={chosen.length}
              isFull={chosen.length >= card.badgeLimit}
            />
          ))}
        </ul>
      )}
    </>
  );
}

interface BadgeRowProps {
  editing: CardEditing;
  badge: EventBadge;
  /** The position among the chosen badges; -1 if it isn't chosen. */
  place: number;
  count: number;
  isFull: boolean;
}

function BadgeRow({ editing, badge, place, count, isFull }: BadgeRowProps) {
  const tr = useTr();
  const saving = useSelect(editing, (editing) => editing.saving);
  const id = useId();
  const isChosen = place >= 0;
  const move = (step: -1 | 1) => (event: MouseEvent<HTMLButtonElement>) => {
    const pressed = event.currentTarget;
    flushSync(() => editing.moveBadge(badge.id, step));
    // The first badge can't move up and the last one can't move down. Moves the focus to the other button when the
    // pressed one is disabled.
    const other = pressed.previousElementSibling ?? pressed.nextElementSibling;
    if (pressed.disabled && other instanceof HTMLElement) other.focus();
  };
  return (
    <li className={styles.badge} data-chosen={isChosen || undefined}>
      <label className={styles.choice} htmlFor={id}>
        <Checkbox
          id={id}
          checked={isChosen}
          disabled={saving || (!isChosen && isFull)}
          onChange={(_, on) => editing.toggleBadge(badge.id, on)}
        />
        <BadgePicture badge={badge} />
        <span className={styles.grow}>
          <bdi id={`${id}-name`} className={styles.name}>
            {badge.name}
          </bdi>
          {isChosen && <span className={styles.place}>{tr('Posição {0}', [place + 1])}</span>}
        </span>
      </label>
      {isChosen && (
        <span className={styles.moves}>
          <IconButton
            aria-label={tr('Mover insígnia para cima')}
            title={tr('Mover insígnia para cima')}
            disabled={saving || place === 0}
            aria-describedby={`${id}-name`}
            onClick={move(-1)}
          >
            <ArrowUpward />
          </IconButton>
          <IconButton
            aria-label={tr('Mover insígnia para baixo')}
            title={tr('Mover insígnia para baixo')}
            disabled={saving || place === count - 1}
            aria-describedby={`${id}-name`}
            onClick={move(1)}
          >
            <ArrowDownward />
          </IconButton>
        </span>
      )}
    </li>
  );
}

function BadgePicture({ badge: { imageUrl } }: { badge: EventBadge }) {
  const api = useApi();
  return (
    <span className={styles.picture}>
      <Picture src={imageUrl && api.mediaUrl(imageUrl)} placeholder={<WorkspacePremium />} />
    </span>
  );
}

function sameIds(a: readonly string[], b: readonly string[]): boolean {
  return a.join('\n') === b.join('\n');
}
