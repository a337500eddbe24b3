import Diamond from '@mui/icons-material/DiamondRounded';
import Gift from '@mui/icons-material/RedeemRounded';
import type { ReactNode } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { Button } from '../../../toolkit/button.tsx';
import type { StackRoute } from '../../../toolkit/navigator.tsx';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import { OrvikCoinMark } from '../../../widgets/coin_mark.tsx';
import { diamondLabel, diamondWorth, orvikCoinLabel } from '../../../widgets/money.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { StatLine } from '../pieces/stat_line.tsx';
import styles from './wallet_sheet.module.css';

const shownGifts = 10;

/** Shows the balance of a viewer, or what the live has earned its host. */
export function openWallet(page: RoomPage): Promise<void> {
  const { controller } = page;
  // The sheet opens with the last known amounts and updates them.
  void controller.sync.refresh();
  return page.openSheet((route) =>
    controller.isHosting ? <HostEarnings page={page} /> : <ViewerWallet page={page} route={route} />,
  );
}

interface AmountCardProps {
  caption: string;
  amount: string;
  mark: ReactNode;
  footer?: string;
}

function AmountCard({ caption, amount, mark, footer }: AmountCardProps) {
  return (
    <div className={styles.card}>
      <span className={styles.caption}>{caption}</span>
      <span className={styles.amount}>
        {mark}
        <span className={styles.number}>{amount}</span>
      </span>
      {footer && <span className={styles.footer}>{footer}</span>}
    </div>
  );
}

const diamondMark = <Diamond className={styles.diamond} />;

function ViewerWallet({ page, route }: { page: RoomPage; route: StackRoute }) {
  const tr = useTr();
  const { openGifts } = page.actions;
  const balance = useSelect(page.controller, (controller) => controller.facts.balance);
  return (
    <div className={styles.sheet}>
      <h2 className={styles.title}>{tr('Sua carteira.')}</h2>
      <p className={styles.intro}>{tr('Transforme seus diamantes em apoio para quem está ao vivo.')}</p>
      <AmountCard caption={tr('SEUS DIAMANTES DISPONÍVEIS')} amount={diamondLabel(balance)} mark={diamondMark} />
      <Button
        variant="contained"
        startIcon={<Gift />}
        onClick={() => {
          route.close();
          openGifts();
        }}
      >
        {tr('Escolher um presente')}
      </Button>
    </div>
  );
}

function HostEarnings({ page: { controller } }: { page: RoomPage }) {
  const tr = useTr();
  const room = useSelect(controller, (controller) => controller.room);
  const balance = useSelect(controller, (controller) => controller.facts.balance);
  const coinBalance = useSelect(controller, (controller) => controller.facts.coinBalance);
  const inDiamonds = room?.diamondRewards ?? false;
  return (
    <div className={styles.sheet}>
      <h2 className={styles.title}>{tr('Seu momento, reconhecido.')}</h2>
      <p className={styles.intro}>{tr('Acompanhe os presentes recebidos durante a transmissão.')}</p>
      <AmountCard
        caption={inDiamonds ? tr('Diamantes') : tr('ORVIKCOIN GANHOS NESTA LIVE')}
        amount={inDiamonds ? diamondLabel(room!.earnedDiamonds) : orvikCoinLabel(room?.earnedCoins)}
        mark={inDiamonds ? diamondMark : <OrvikCoinMark size={36} />}
        footer={tr(room?.giftCount === 1 ? '{0} presente recebido' : '{0} presentes recebidos', [room?.giftCount ?? 0])}
      />
      <div>
        <StatLine
          label={tr('Seus ganhos acumulados')}
          value={inDiamonds ? diamondWorth(balance) : `${orvikCoinLabel(coinBalance)} OrvikCoin`}
        />
        <StatLine label={tr('Diamantes recebidos na live')} value={diamondLabel(room?.receivedDiamonds ?? 0n)} />
      </div>
      {!room?.audioOnly && (
        <p className={styles.note}>
          {tr('O ranking e o PK continuam contando diamantes. Os ganhos são registrados em OrvikCoin.')}
        </p>
      )}
      <LastGifts controller={controller} />
    </div>
  );
}

function LastGifts({ controller }: { controller: RoomPage['controller'] }) {
  const tr = useTr();
  const received = useSelect(controller, (controller) => controller.giftSending.received, sameShallow);
  const gifts = received.slice(-shownGifts).reverse();
  return (
    <section>
      <h3 className={styles.heading}>{tr('ÚLTIMOS PRESENTES')}</h3>
      {gifts.length === 0 && <p className={styles.nothing}>{tr('Os apoios recebidos aparecerão aqui.')}</p>}
      <ul className={styles.gifts}>
        {gifts.map((gift) => (
          <li key={gift.id}>
            <strong dir="auto">{gift.user.name}</strong> {gift.displayText}
          </li>
        ))}
      </ul>
    </section>
  );
}
