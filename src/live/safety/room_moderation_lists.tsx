import PersonRemove from '@mui/icons-material/PersonRemoveRounded';
import { lookUp } from '../../data/look_up.ts';
import { dateAndTime } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { Button, IconButton } from '../../toolkit/button.tsx';
import type { LiveSafety } from './live_safety.ts';
import { moderationActions } from './moderation_rules.ts';
import type { RoomModeration } from './room_moderation.ts';
import styles from './room_moderation_lists.module.css';

/** Source texts for `tr`. */
const states = {
  banned: 'Banido desta live',
  removed: 'Removido por 5 minutos',
  muted: 'Chat silenciado',
};

interface RoomModerationListsProps {
  safety: LiveSafety;
  moderation: RoomModeration;
}

/** Lists moderators, restricted people, and the latest actions. */
export function RoomModerationLists({ safety, moderation }: RoomModerationListsProps) {
  const tr = useTr();
  const { moderators, canManageModerators, restrictions, history } = moderation;
  return (
    <div className={styles.lists}>
      <section>
        <h3>{tr('Moderadores')}</h3>
        {moderators.length === 0 && (
          <p>{tr('Escolha uma pessoa na lista de espectadores para torná-la moderadora.')}</p>
        )}
        <ul>
          {moderators.map((moderator) => (
            <li key={moderator.id}>
              <Entry title={moderator.name} detail={tr('ID {0}', [moderator.publicId])} />
              {canManageModerators && (
                <IconButton
                  title={tr('Retirar moderação')}
                  aria-label={`${tr('Retirar moderação')}: ${moderator.name}`}
                  onClick={() => safety.choose('demote', moderator)}
                >
                  <PersonRemove />
                </IconButton>
              )}
            </li>
          ))}
        </ul>
      </section>
      <section>
        <h3>{tr('Restrições ativas · até 100 recentes')}</h3>
        {restrictions.length === 0 && <p>{tr('Nenhuma restrição ativa.')}</p>}
        <ul>
          {restrictions.map((person) => (
            <li key={person.id}>
              <Entry title={person.name} detail={tr(states[person.kind])} />
              {safety.canRelease(person.id) && (
                <Button
                  aria-label={`${tr('Liberar')}: ${person.name}`}
                  onClick={() => safety.choose(person.kind === 'muted' ? 'unmute' : 'unban', person)}
                >
                  {tr('Liberar')}
                </Button>
              )}
            </li>
          ))}
        </ul>
      </section>
      <section>
        <h3>{tr('Últimas 50 ações')}</h3>
        <ul>
          {history.map(({ action, targetName, actorName, reason, at }, place) => (
            <li key={place}>
              <Entry
                title={`${actionLabel(action, tr)} · ${targetName}`}
                detail={`${reason}\n${tr('Por {0} · {1}', [actorName, dateAndTime(at)])}`}
              />
            </li>
          ))}
        </ul>
      </section>
    </div>
  );
}

function actionLabel(action: string, tr: ReturnType<typeof useTr>): string {
  return tr(lookUp(moderationActions, action) ?? action);
}

function Entry({ title, detail }: { title: string; detail: string }) {
  return (
    <span className={styles.entry}>
      <bdi className={styles.title}>{title}</bdi>
      <span className={styles.detail}>{detail}</span>
    </span>
  );
}
