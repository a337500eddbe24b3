/*
 * Lets a member of an agency write an introduction, record a video and send both. A
 * StreamerPresentation holds the text, the number, the video and the progress, and the components
 * here select parts of it and pass edits back. The camera opens as a page of its own and hands its
 * recording over as the result of that page. While sending, the inputs are disabled and leaving is
 * blocked; success closes the page with true, which reaches the caller through the promise of the
 * navigator.
 */
import Videocam from '@mui/icons-material/VideocamRounded';
import { TextField } from '@mui/material';
import { type FormEvent, useEffect, useState } from 'react';
import { introductionLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import { useApi } from '../../scopes.tsx';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { SessionOnly } from '../../session/session_only.tsx';
import { Button } from '../../toolkit/button.tsx';
import { dismissKeyboard } from '../../toolkit/keyboard.ts';
import { type PageNavigator, useNavigator, usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { OutcomeNotice } from '../../widgets/cards_and_notices.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import type { AgencyMembership } from '../agency_membership.ts';
import styles from './introduction_page.module.css';
import { recordedFormat } from './presentation_camera.ts';
import { PresentationCameraPage } from './presentation_camera_page.tsx';
import { StreamerPresentation } from './streamer_presentation.ts';

/**
 * Opens the page on which a member introduces themselves to their agency with a text and a video of ten seconds.
 * Returns true when it was sent.
 */
export function introduceYourself(
  navigator: PageNavigator,
  membership: AgencyMembership,
): Promise<boolean | undefined> {
  // The type argument is the result that the page passes to route.close. Only the branch after a
  // successful send passes one.
  return navigator.push<boolean>({
    render: () => (
      <SessionOnly>
        <PresentationPage membership={membership} />
      </SessionOnly>
    ),
  });
}

function PresentationPage({ membership }: { membership: AgencyMembership }) {
  const tr = useTr();
  const api = useApi();
  const route = useRoute();
  // Created once per mount, so that typed text and the chosen video survive new renders.
  const [presentation] = useState(() => new StreamerPresentation(api, membership));
  const busy = useSelect(presentation, ({ busy }) => busy);
  const notice = useSelect(presentation, ({ notice }) => notice);
  // Blocks leaving while the upload runs, and allows it again as soon as busy is false, also after
  // a failure.
  usePopGuard(!busy);
  useShownOnPage(presentation);
  const send = async (event: FormEvent) => {
    event.preventDefault();
    dismissKeyboard(event);
    // Has to be read before the await: currentTarget is set only while the event is being handled
    // and would be null afterwards.
    const form = event.currentTarget;
    // On failure the page stays open with its input, and the first invalid field gets the focus.
    // If the notice is the only message, there may be no such field.
    if (await presentation.send()) route.close(true);
    else form.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  };
  return (
    <BarPage title={tr('Apresentação do streamer')} locked={busy}>
      <form className={styles.form} onSubmit={(event) => void send(event)} noValidate aria-busy={busy}>
        <p>
          {tr(
            'Grave 10 segundos se apresentando, com seu rosto visível. A agência encaminha seu cadastro para análise da administração em até 15 dias. Não envie documentos.',
          )}
        </p>
        <Fields presentation={presentation} />
        <Video presentation={presentation} />
        {notice !== undefined && <OutcomeNotice text={notice} error />}
        <Button type="submit" variant="contained" busy={busy} busyLabel={tr('Enviando…')}>
          {tr('Enviar para a agência')}
        </Button>
        {busy && <Sending presentation={presentation} />}
      </form>
    </BarPage>
  );
}

/**
 * Each edit passes just the property that changed. The number goes through plainDigits before it
 * is stored, so the field shows the converted text and not necessarily the characters as typed.
 */
function Fields({ presentation }: { presentation: StreamerPresentation }) {
  const tr = useTr();
  const busy = useSelect(presentation, ({ busy }) => busy);
  const message = useSelect(presentation, ({ message }) => message);
  const whatsapp = useSelect(presentation, ({ whatsapp }) => whatsapp);
  const problems = useSelect(presentation, ({ problems }) => problems);
  return (
    <>
      <CountedField
        label={tr('Apresentação')}
        value={message}
        limit={introductionLength.max}
        onEdit={(text) => presentation.edit({ message: text })}
        problem={problems.message}
        disabled={busy}
        multiline
        maxRows={3}
      />
      <TextField
        label={tr('WhatsApp com código do país')}
        placeholder="+55…"
        type="tel"
        value={whatsapp}
        onChange={(event) => presentation.edit({ whatsapp: plainDigits(event.target.value) })}
        error={problems.whatsapp !== undefined}
        helperText={problems.whatsapp && <span role="alert">{problems.whatsapp}</span>}
        disabled={busy}
        slotProps={{ htmlInput: { autoComplete: 'tel' } }}
      />
    </>
  );
}

/** The record button and a preview of the recorded video. */
function Video({ presentation }: { presentation: StreamerPresentation }) {
  const tr = useTr();
  const navigator = useNavigator();
  const busy = useSelect(presentation, ({ busy }) => busy);
  const video = useSelect(presentation, ({ video }) => video);
  // Undefined until the effect below has run, so the player is first rendered without a source.
  const [address, setAddress] = useState<string>();
  // An object URL keeps its file in memory until it is revoked. The cleanup runs when another
  // video is chosen and when the component unmounts, so repeated recordings don't pile up.
  useEffect(() => {
    if (!video) return;
    const made = URL.createObjectURL(video);
    setAddress(made);
    return () => URL.revokeObjectURL(made);
  }, [video]);
  const record = async () => {
    const recorded = await navigator.push<File>({
      render: () => (
        <SessionOnly>
          <PresentationCameraPage />
        </SessionOnly>
      ),
    });
    // Leaving the camera without a recording gives no file, and then the video chosen earlier
    // stays.
    if (recorded) presentation.choose(recorded);
  };
  // The format is put in after translation, so every translation of this sentence must contain
  // "MP4" literally. Without it, replace changes nothing and the actual recording format isn't
  // shown.
  return (
    <>
      <Button variant="outlined" startIcon={<Videocam />} disabled={busy} onClick={() => void record()}>
        {video ? tr('Trocar vídeo selecionado') : tr('Gravar vídeo · 10 segundos')}
      </Button>
      <p className={styles.small}>
        {tr('Vídeo privado, visível apenas para análise da agência e da administração. MP4, até 12 MB.').replace(
          'MP4',
          recordedFormat(),
        )}
      </p>
      {video && (
        <figure className={styles.video}>
          {/* biome-ignore lint/a11y/useMediaCaption: the user has just recorded this video */}
          <video src={address} controls playsInline preload="auto" />
          <figcaption dir="auto">{video.name}</figcaption>
        </figure>
      )}
    </>
  );
}

function Sending({ presentation }: { presentation: StreamerPresentation }) {
  const tr = useTr();
  // sent is a fraction, so 0.456 becomes 46 on the scale of 100. Rounding inside the selector
  // means that tiny steps, such as from 0.451 to 0.454, select the same 45 and need no new render.
  const percent = useSelect(presentation, ({ sent }) => Math.round(sent * 100));
  return <progress className={styles.sent} max={100} value={percent} aria-label={tr('Enviando…')} />;
}
