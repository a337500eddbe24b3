import { readDate } from '../data/instant.ts';
import { type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { localizedInteger, mediumDate } from '../i18n/format.ts';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { diamondLabel } from '../widgets/money.ts';
import styles from './level_card.module.css';
import { LevelStage } from './level_stage.tsx';
import { type MembershipController, styleOf } from './membership_controller.ts';
import { hasPrivilege, Privileges } from './privilege_list.tsx';
import { svipAcquisitionMode } from './svip_acquisition.ts';

interface LevelCardProps {
  controller: MembershipController;
  svip: JsonMap;
  level: number;
  /** The signed-in user's name. */
  name: string;
}

/** Previews a level. If the user owns it, it can be worn. */
export function LevelCard({ controller, svip, level, name }: LevelCardProps) {
  const tr = useTr();
  const busy = useSelect(controller, ({ busy }) => busy);
  const style = styleOf(svip, level);
  const isWorn = jsonInt(svip.equippedLevel) === level;
  const end = readDate(style?.expiresAt);
  return (
    <article className={styles.card} aria-label={`SVIP ${level}`}>
      <LevelStage level={level} name={name} nickname={hasPrivilege(svip, 'nickname', level)} />
      <h2 className={styles.level}>SVIP {level}</h2>
      {svipAcquisitionMode(svip) === 'recharge' && <Goal svip={svip} level={level} />}
      {style && <p className={styles.end}>{tr('Aparência disponível até {0}', [end ? mediumDate(end) : '—'])}</p>}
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
function Goal({ svip, level }: { svip: JsonMap; level: number }) {
  const tr = useTr();
  const { points, monthlyDiamonds, discountPercent } = jsonMap(jsonList(svip.levels)[level - 1]);
  const [own, goal] = [jsonAmount(svip.points), jsonAmount(points)];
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
      <p>{tr('Bônus mensal: {0} diamantes', [diamondLabel(jsonAmount(monthlyDiamonds))])}</p>
      <p>{tr('Desconto em recargas web: {0}%', [localizedInteger(jsonText(discountPercent) ?? '0')])}</p>
    </div>
  );
}
