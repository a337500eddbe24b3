import { localizedInteger, mediumDate } from '../i18n/format.ts';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { diamondLabel } from '../widgets/money.ts';
import styles from './level_card.module.css';
import { LevelStage } from './level_stage.tsx';
import type { MembershipController } from './membership_controller.ts';
import { hasPrivilege, Privileges } from './privilege_list.tsx';
import type { SvipState } from './svip_state.ts';

interface LevelCardProps {
  controller: MembershipController;
  svip: SvipState;
  level: number;
  /** The signed-in user's name. */
  name: string;
}

/** Previews a level. If the user owns it, it can be worn. */
export function LevelCard({ controller, svip, level, name }: LevelCardProps) {
  const tr = useTr();
  const busy = useSelect(controller, ({ busy }) => busy);
  const style = svip.styles.find((style) => style.level === level);
  const isWorn = svip.equippedLevel === level;
  return (
    <article className={styles.card} aria-label={`SVIP ${level}`}>
      <LevelStage level={level} name={name} nickname={hasPrivilege(svip, 'nickname', level)} />
      <h2 className={styles.level}>SVIP {level}</h2>
      {svip.mode === 'recharge' && <Goal svip={svip} level={level} />}
      {style && (
        <p className={styles.end}>{tr('Aparência disponível até {0}', [mediumDate(style.expiresAt) || '—'])}</p>
      )}
      <Button
        variant="contained"
        fullWidth
        disabled={controller.isDemo || busy || !style || isWorn}
        onClick={() => void controller.equip({ level })}
      >
        {tr(isWorn ? 'Aparência em uso' : style ? 'Usar esta aparência' : 'Nível ainda não conquistado')}
      </Button>
      <Privileges svip={svip} level={level} />
    </article>
  );
}

/** The recharges that a level requires and the bonus it gives, while levels are earned with recharges. */
function Goal({ svip, level }: { svip: SvipState; level: number }) {
  const tr = useTr();
  const { points: goal, monthlyDiamonds, discountPercent } = svip.goals[level - 1]!;
  const own = svip.points;
  const part = goal > 0n ? Math.min(Number((own * 1000n) / goal) / 1000, 1) : 0;
  return (
    <div className={styles.goal}>
      <p>{tr('Meta mensal: {0} pontos', [diamondLabel(goal)])}</p>
      <progress value={part} aria-label={tr('Meta mensal: {0} pontos', [diamondLabel(goal)])} />
      <p className={styles.points}>
        <bdi dir="ltr">
          {diamondLabel(own)} / {diamondLabel(goal)}
        </bdi>
      </p>
      <p>{tr('Bônus mensal: {0} diamantes', [diamondLabel(monthlyDiamonds)])}</p>
      <p>{tr('Desconto em recargas web: {0}%', [localizedInteger(discountPercent)])}</p>
    </div>
  );
}
