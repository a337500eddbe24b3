/*
 * Runs the menu of the less common actions, from the choice to its result. `chooseMore` shows the
 * menu as a dialog, waits for the value that its route closes with, and then starts moderation,
 * the report form or the question before blocking. Dialogs stay open for as long as the user
 * likes, so the controller's `active` is checked again after the menu and after the question.
 */
import Block from '@mui/icons-material/BlockRounded';
import Flag from '@mui/icons-material/FlagOutlined';
import Shield from '@mui/icons-material/ShieldOutlined';
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import type { ComponentType } from 'react';
import type { ChatController } from '../../chat/chat_controller.ts';
import { useTr } from '../../i18n/locale.ts';
import { Button, PressArea } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { CardDialogs } from './card_dialogs.tsx';
import styles from './card_menu.module.css';
import { CardReport } from './card_report.tsx';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';

/**
 * `onModerate` is undefined if the user may not moderate here; the menu then leaves out that
 * entry.
 */
interface CardMenu {
  controller: LiveProfileCardController;
  dialogs: CardDialogs;
  chat: ChatController;
  onModerate: (() => void) | undefined;
}

/**
 * These are the values that the menu closes with. The records below are keyed by this type, so a
 * new choice doesn't compile until it has a label, an icon and a condition.
 */
type Choice = 'block' | 'report' | 'moderate';

/** Source texts, in the order of the menu. */
const choices: Readonly<Record<Choice, { label: string; icon: ComponentType }>> = {
  block: { label: 'Bloquear pessoa', icon: Block },
  report: { label: 'Denunciar', icon: Flag },
  moderate: { label: 'Moderação da live', icon: Shield },
};

/** Opens the menu with the less common actions and runs the chosen one. */
export async function chooseMore({ controller, dialogs, chat, onModerate }: CardMenu): Promise<void> {
  // Worked out once, before the menu opens. An open menu doesn't follow later changes of these
  // permissions.
  const offered: Record<Choice, boolean> = {
    block: !chat.demoReadOnly,
    report: controller.data.viewer.canReport,
    moderate: onModerate !== undefined,
  };
  // Closing the menu without a choice gives undefined and ends here.
  const choice = await dialogs.show<Choice>((route) => <Menu route={route} offered={offered} />);
  if (!choice || !controller.active) return;
  if (choice === 'moderate') onModerate?.();
  if (choice === 'report') await dialogs.show((route) => <CardReport controller={controller} route={route} />);
  if (choice === 'block') await block(controller, dialogs, chat);
}

/**
 * Asks first, then blocks and reloads the card. Cancelling gives `false` and dismissing gives
 * undefined, and both stop here. If `chat.block` fails, the card isn't refreshed and `refusal`
 * shows the reason, even if another page covers the card by then.
 */
async function block(controller: LiveProfileCardController, dialogs: CardDialogs, chat: ChatController) {
  const { displayName } = controller.data;
  const agreed = await dialogs.show<boolean>((route) => <BlockQuestion route={route} name={displayName} />);
  if (!agreed || !controller.active) return;
  try {
    await chat.block(controller.targetId, true);
    // Blocking changes which actions are allowed.
    await controller.refresh();
  } catch (error) {
    dialogs.refusal(error);
  }
}

function Menu({ route, offered }: { route: StackRoute; offered: Record<Choice, boolean> }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Mais opções')}</DialogTitle>
      <div className={styles.choices}>
        {(Object.keys(choices) as Choice[])
          .filter((choice) => offered[choice])
          .map((choice) => {
            // The icon gets a capitalized name because JSX takes lowercase names for HTML
            // elements.
            const { label, icon: Icon } = choices[choice];
            return (
              <PressArea key={choice} className={styles.choice} onClick={() => route.close(choice)}>
                <Icon />
                {tr(label)}
              </PressArea>
            );
          })}
      </div>
    </>
  );
}

/**
 * Only the button that confirms closes the route with `true`, which `block` requires.
 */
function BlockQuestion({ route, name }: { route: StackRoute; name: string }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Bloquear {0}?', [name])}</DialogTitle>
      <DialogContent>
        {tr('Vocês não poderão trocar mensagens, chamadas ou presentes. O histórico da conversa será mantido.')}
      </DialogContent>
      <DialogActions>
        <Button onClick={() => route.close(false)}>{tr('Cancelar')}</Button>
        <Button variant="contained" onClick={() => route.close(true)}>
          {tr('Bloquear')}
        </Button>
      </DialogActions>
    </>
  );
}
