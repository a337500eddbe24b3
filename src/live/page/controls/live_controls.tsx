/*
 * Builds the panel "more" for a room. `panelState` condenses the controller into a flat set of
 * values, from which `mediaActions` and `roomShortcuts` make lists of entries; what does not apply
 * is `false` and is filtered out before the panel gets it. Switches act at once and leave the
 * panel open, whereas entries that lead to another sheet go through `leadingTo`, which closes the
 * panel first.
 */
import Wallet from '@mui/icons-material/AccountBalanceWalletRounded';
import Bolt from '@mui/icons-material/BoltRounded';
import Cameraswitch from '@mui/icons-material/CameraswitchRounded';
import Face from '@mui/icons-material/FaceRetouchingNaturalRounded';
import Leaderboard from '@mui/icons-material/LeaderboardRounded';
import MicOff from '@mui/icons-material/MicOffRounded';
import Mic from '@mui/icons-material/MicRounded';
import Shield from '@mui/icons-material/ShieldRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import VolumeOff from '@mui/icons-material/VolumeOffRounded';
import VolumeUp from '@mui/icons-material/VolumeUpRounded';
import Supporters from '@mui/icons-material/VolunteerActivismRounded';
import { useTr } from '../../../i18n/locale.ts';
import type { StackRoute } from '../../../toolkit/navigator.tsx';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import { SheetInvitation } from '../../battles/views/invitation_and_result.tsx';
import type { LiveController } from '../../room/live_controller.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { hostSoundLabel } from './media_buttons.tsx';
import { type LiveControlAction, LiveControlPanel } from './panel_layout.tsx';

type Tr = ReturnType<typeof useTr>;

/** Opens the panel "more": switches for sound and picture, and buttons for the room's sheets. */
export function openMorePanel(page: RoomPage): Promise<void> {
  page.dismissChatFocus();
  return page.openSheet((route) => <MorePanel page={page} route={route} />, { compact: true, showsInvitations: true });
}

function MorePanel({ page, route }: { page: RoomPage; route: StackRoute }) {
  const tr = useTr();
  // `panelState` returns a new object on every call, so results have to be compared by their
  // fields. By identity, each one would look like a change.
  const state = useSelect(page.controller, panelState, sameShallow);
  /** Closes the panel before the next sheet opens. */
  const leadingTo = (open: () => void) => () => {
    route.close();
    open();
  };
  return (
    <LiveControlPanel
      news={<SheetInvitation controller={page.controller} onOpen={leadingTo(page.actions.openBattle)} />}
      mediaActions={available(mediaActions(page, state, tr, leadingTo))}
      roomActions={available(roomShortcuts(page, state, tr, leadingTo))}
      onClose={() => route.close()}
    />
  );
}

/**
 * Derived from the function, so a value added there is available to both lists without a second
 * declaration.
 */
type PanelState = ReturnType<typeof panelState>;

function panelState(controller: LiveController) {
  const { isHosting, isSentFromHere, room } = controller;
  // While there is no room, this is false, and the live is treated as one with a picture.
  const audioOnly = room?.audioOnly === true;
  // `sendsCamera` is about this device, `hostsPicture` about the role. A host who shares the
  // screen loses the camera entries but can still open a battle, unless the live is audio only.
  return {
    isHosting,
    isSentFromHere,
    sendsCamera: isSentFromHere && !audioOnly && !controller.media.screenSharing,
    hostsPicture: isHosting && !audioOnly,
    microphone: controller.media.microphoneEnabled,
    camera: controller.media.cameraEnabled,
    sound: controller.media.sound.enabled,
    inDuo: controller.features.battles.inDuo,
    canModerate: controller.chat.canModerate,
    showsRankings: controller.social.rankingPeriods.length > 0,
  };
}

/**
 * An entry is written as `condition && {…}`, which leaves `false` in its place when the condition
 * fails. This keeps the order of the list readable in one piece.
 */
type Offers = Array<LiveControlAction | false>;

const available = (offers: Offers) => offers.filter((offer) => offer !== false);

/**
 * Wraps the opening of a sheet in a tap handler. Nothing opens or closes while the lists are being
 * built.
 */
type LeadingTo = (open: () => void) => () => void;

/**
 * Everyone gets the sound and wallet entries; the rest depends on the role and on what this device
 * sends. A viewer who sends nothing sees just those two.
 */
function mediaActions(page: RoomPage, state: PanelState, tr: Tr, leadingTo: LeadingTo): Offers {
  const { controller, actions } = page;
  const { isHosting, isSentFromHere, sendsCamera, microphone, camera, sound, inDuo } = state;
  return [
    isSentFromHere && {
      id: 'microphone',
      icon: microphone ? Mic : MicOff,
      label: tr('Microfone'),
      active: microphone,
      // Does not close the panel, so the new icon and `active` state show in place once the
      // controller reports the change.
      onTap: () => controller.media.toggleMicrophone(),
    },
    sendsCamera && {
      id: 'camera',
      icon: camera ? Videocam : VideocamOff,
      label: tr('Vídeo'),
      active: camera,
      onTap: () => controller.media.toggleCamera(),
    },
    sendsCamera && {
      id: 'switch-camera',
      icon: Cameraswitch,
      label: tr('Alternar câmera'),
      subtitle: tr('Frontal / traseira'),
      // `void` drops the result of the switch; nothing here waits for it or shows its outcome.
      onTap: () => void controller.media.switchCamera(),
    },
    sendsCamera && { id: 'effects', icon: Face, label: tr('Efeitos'), onTap: leadingTo(actions.openEffects) },
    {
      id: 'sound',
      icon: sound ? VolumeUp : VolumeOff,
      label: isHosting ? hostSoundLabel(tr, inDuo) : tr('Áudio da live'),
      active: sound,
      onTap: () => controller.media.sound.toggle(),
    },
    state.hostsPicture && {
      id: 'pk',
      icon: Bolt,
      label: tr('Batalha PK'),
      subtitle: inDuo ? tr('Gerenciar dupla') : tr('Convidar alguém'),
      onTap: leadingTo(actions.openBattle),
    },
    {
      id: 'wallet',
      icon: Wallet,
      label: isHosting ? tr('Ganhos') : tr('Carteira'),
      subtitle: tr('Consultar saldo'),
      onTap: leadingTo(actions.openWallet),
    },
  ];
}

/**
 * The safety entry is there for everyone and changes only its label: moderators are offered
 * moderation, others reporting. Rankings need at least one ranking period.
 */
function roomShortcuts(page: RoomPage, state: PanelState, tr: Tr, leadingTo: LeadingTo): Offers {
  const { openSupporters, openRankings, openSafety } = page.actions;
  return [
    { id: 'supporters', icon: Supporters, label: tr('Doadores desta sala'), onTap: leadingTo(openSupporters) },
    state.showsRankings && {
      id: 'rank',
      icon: Leaderboard,
      label: tr('Rank por horas'),
      onTap: leadingTo(openRankings),
    },
    {
      id: 'safety',
      icon: Shield,
      label: state.canModerate ? tr('Moderação da sala') : tr('Denunciar e acompanhar'),
      onTap: leadingTo(() => openSafety()),
    },
  ];
}
