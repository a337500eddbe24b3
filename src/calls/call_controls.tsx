/*
 * Draws the buttons below a call and picks the set from its state: one button back to the
 * conversation when it has ended, reject and answer while it rings for this user, and the switches
 * with a hang-up button otherwise. The call itself arrives as a prop, while `accepting`,
 * `canLeaveSeat` and the switches in `media` are read from the controller through `useSelect`.
 * Presses go back to the controller or to its `media`, and the buttons keep no state of their own.
 */
import CallEnd from '@mui/icons-material/CallEndRounded';
import Cameraswitch from '@mui/icons-material/CameraswitchRounded';
import ChatBubble from '@mui/icons-material/ChatBubbleRounded';
import MicOff from '@mui/icons-material/MicOffRounded';
import Mic from '@mui/icons-material/MicRounded';
import Phone from '@mui/icons-material/PhoneRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import VolumeUp from '@mui/icons-material/VolumeUpRounded';
import type { ReactNode } from 'react';
import { useTr } from '../i18n/locale.ts';
import { Button, IconButton } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import type { ChatCallController } from './call_controller.ts';
import styles from './call_controls.module.css';
import type { ChatCall } from './chat_call.ts';

interface CallControlsProps {
  calls: ChatCallController;
  call: ChatCall;
}

export function CallControls({ calls, call }: CallControlsProps) {
  const tr = useTr();
  // Read before the early return below, because React needs the same hooks in the same order in
  // each render, also in the one where the call has just ended.
  const isIncoming = useSelect(calls, (calls) => calls.incoming);
  if (call.isEnded) {
    return (
      <div className={`${styles.controls} appears-unasked`}>
        <Button variant="contained" startIcon={<ChatBubble />} onClick={() => calls.dismiss()}>
          {tr('Voltar à conversa')}
        </Button>
      </div>
    );
  }
  // An outgoing call that still rings isn't `incoming`, so it gets the running controls too.
  // Hanging up there makes `end()` cancel the call instead of ending it.
  return isIncoming ? <IncomingControls calls={calls} call={call} /> : <RunningControls calls={calls} call={call} />;
}

function IncomingControls({ calls, call }: CallControlsProps) {
  const tr = useTr();
  const isAccepting = useSelect(calls, (calls) => calls.accepting);
  // Becomes true only after an attempt to answer has left an error and an audio room holds the
  // microphone. The same button then leaves the seat and answers in one press.
  const isOnSeat = useSelect(calls, (calls) => calls.canLeaveSeat);
  return (
    <div className={`${styles.controls} appears-unasked`} data-choice>
      <CallButton label={tr('Recusar')} tone="end" onPress={() => void calls.end()}>
        <CallEnd />
      </CallButton>
      <CallButton
        label={isAccepting ? tr('Preparando…') : isOnSeat ? tr('Sair do microfone') : tr('Atender')}
        tone="accept"
        // Otherwise, a double tap on the answer button would leave the seat without a question.
        className={isOnSeat ? 'appears-unasked' : ''}
        onPress={isAccepting ? undefined : () => void (isOnSeat ? calls.leaveSeatAndAccept() : calls.accept())}
      >
        {call.video ? <Videocam /> : <Phone />}
      </CallButton>
    </div>
  );
}

function RunningControls({ calls, call }: CallControlsProps) {
  const tr = useTr();
  const media = useSelect(calls, (calls) => calls.media);
  // Without `media`, or before its devices are open, this is false and `control` returns
  // undefined, which disables the switches.
  const isOpen = useSelect(calls, ({ media }) => media?.localStream !== undefined);
  const isMuted = useSelect(calls, ({ media }) => media?.microphoneOn === false);
  // While there is no `media` yet, the camera counts as on, so the button isn't highlighted during
  // preparation. Later, both `video` and `cameraOn` must be true for that.
  const isCameraOff = useSelect(calls, ({ media }) => media !== undefined && !(media.video && media.cameraOn));
  const isLoud = useSelect(calls, ({ media }) => media?.speakerOn === true);
  /** Errors are ignored here, because `media` shows them itself. */
  const control = (action: () => void | Promise<void>) =>
    isOpen ? () => void Promise.resolve(action()).catch(() => {}) : undefined;
  // The hang-up button bypasses `control`, so the user can leave even while the devices are still
  // being opened.
  return (
    <div className={`${styles.controls} appears-unasked`}>
      <CallButton
        label={isMuted ? tr('Ativar áudio|microphone') : tr('Microfone')}
        selected={isMuted}
        onPress={control(() => media?.toggleMicrophone())}
      >
        {isMuted ? <MicOff /> : <Mic />}
      </CallButton>
      {call.video && (
        <>
          <CallButton
            label={isCameraOff ? tr('Ativar vídeo') : tr('Câmera')}
            selected={isCameraOff}
            onPress={control(() => media?.toggleCamera())}
          >
            {isCameraOff ? <VideocamOff /> : <Videocam />}
          </CallButton>
          <CallButton label={tr('Alternar')} onPress={control(() => media?.switchCamera())}>
            <Cameraswitch />
          </CallButton>
        </>
      )}
      <CallButton label={tr('Viva-voz')} selected={isLoud} onPress={control(() => media?.toggleSpeaker())}>
        <VolumeUp />
      </CallButton>
      <CallButton label={tr('Encerrar')} tone="end" onPress={() => void calls.end()}>
        <CallEnd />
      </CallButton>
    </div>
  );
}

interface CallButtonProps {
  label: string;
  /** The button is disabled without it. */
  onPress: (() => void) | undefined;
  tone?: 'end' | 'accept';
  /** Highlights the button, for example while the microphone is muted. */
  selected?: boolean;
  className?: string;
  children: ReactNode;
}

/**
 * The label serves as accessible name, tooltip and visible text. The visible copy is hidden from
 * screen readers, which would otherwise read it twice. A false `selected` becomes undefined, so
 * that React omits the attribute instead of writing "false", which a selector for its mere
 * presence would match.
 */
function CallButton({ label, onPress, tone, selected, className = '', children }: CallButtonProps) {
  return (
    <div className={`${styles.control} ${className}`}>
      <IconButton
        className={styles.button}
        data-tone={tone}
        data-selected={selected || undefined}
        aria-label={label}
        title={label}
        disabled={!onPress}
        onClick={onPress}
      >
        {children}
      </IconButton>
      <span className={styles.label} aria-hidden>
        {label}
      </span>
    </div>
  );
}
