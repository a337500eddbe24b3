/*
 * Shows a photo under a circular mask and lets the user move and zoom it before a square is cut
 * out. One `PhotoCrop` holds the shared state: buttons, slider, keys and gestures call its
 * methods, and the components read it back through `useSelect` or by repainting the canvas.
 * Confirming runs `cut`, which locks the selection through `busy`. A success closes the route, a
 * failure leaves the dialog open with a notice.
 */
import Add from '@mui/icons-material/AddRounded';
import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import ArrowDownward from '@mui/icons-material/ArrowDownwardRounded';
import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import ArrowUpward from '@mui/icons-material/ArrowUpwardRounded';
import CenterFocus from '@mui/icons-material/CenterFocusStrongRounded';
import Remove from '@mui/icons-material/RemoveRounded';
import { Slider, Tooltip } from '@mui/material';
import { type ComponentType, useEffect, useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { PaintedCanvas, type Painter } from '../../toolkit/painting.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import { maxZoom, PhotoCrop } from './photo_crop.ts';
import styles from './photo_crop_dialog.module.css';
import { followGestures } from './photo_crop_gestures.ts';

interface ProfilePhotoCropDialogProps {
  photo: ImageBitmap;
  /** Whether the page that opened the dialog is still open in the same session. */
  canContinue: () => boolean;
}

/** Lets the user select a square part of a photo. The route closes with the cropped photo, or with `undefined`. */
export function ProfilePhotoCropDialog({ photo, canContinue }: ProfilePhotoCropDialogProps) {
  const tr = useTr();
  const route = useRoute();
  // Created once, so the selection survives new renders. A different `photo` prop in a later
  // render has no effect.
  const [crop] = useState(() => new PhotoCrop(photo));
  const busy = useSelect(crop, (crop) => crop.busy);
  const failed = useSelect(crop, (crop) => crop.failed);
  usePopGuard(!busy);

  const cancel = () => route.close();
  const use = async () => {
    // `busy` also stays set after a successful cut, so a second Enter or click can't start another
    // one while the dialog closes.
    if (crop.busy) return;
    // Asked before the cut to avoid useless encoding, and again after it, because the page or
    // session may have changed during the wait. In both cases the route closes without a photo.
    if (!canContinue()) return cancel();
    const cropped = await crop.cut();
    if (cropped) route.close(canContinue() ? cropped : undefined);
  };
  useKeys(crop, { use: () => void use(), cancel });

  return (
    <div className={styles.content} aria-busy={busy}>
      <h2 className={styles.title}>{tr('Ajustar foto')}</h2>
      <p className={styles.hint}>{tr('Arraste a foto e ajuste o zoom para enquadrar o rosto.')}</p>
      <Viewport crop={crop} />
      <ZoomRow crop={crop} />
      <MoveRow crop={crop} />
      {failed && <InfoNotice text={tr('Não foi possível ajustar esta foto. Escolha outra imagem.')} error />}
      <div className={styles.actions}>
        <Button disabled={busy} onClick={cancel}>
          {tr('Cancelar')}
        </Button>
        <Button variant="contained" busy={busy} busyLabel={tr('Usar foto')} onClick={() => void use()}>
          {tr('Usar foto')}
        </Button>
      </div>
    </div>
  );
}

/** The photo under a circular mask. Paints itself when the crop changes, without rendering React. */
function Viewport({ crop }: { crop: PhotoCrop }) {
  const tr = useTr();
  const box = useRef<HTMLDivElement>(null);
  // The side stays 0 until the observer reports the first size. The width alone is enough, as the
  // canvas is drawn square.
  const [side, setSide] = useState(0);
  // Keeps the same painter object across renders. It reads the selection from `crop` at each
  // paint, so it never holds an old one.
  const [painter] = useState(() => cropPainter(crop));
  const busy = useSelect(crop, (crop) => crop.busy);
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setSide(entry!.contentRect.width));
    observer.observe(box.current!);
    return () => observer.disconnect();
  }, []);
  // The unsubscribe function that `followGestures` returns serves as the cleanup of the effect.
  useEffect(() => followGestures(box.current!, crop), [crop]);
  return (
    <div ref={box} className={styles.viewport} data-busy={busy || undefined} data-testid="profile-crop-viewport">
      <PaintedCanvas painter={painter} width={side} height={side} label={tr('Prévia circular da foto')} />
    </div>
  );
}

/**
 * Draws the selected square over the whole canvas, then darkens the corners and outlines the
 * circle. The mask is only a preview: the exported photo stays square.
 */
function cropPainter(crop: PhotoCrop): Painter {
  return {
    onChange: (repaint) => crop.subscribe(repaint),
    paint(context, width, height) {
      const { x, y, side } = crop.source;
      context.fillStyle = '#171321';
      context.fillRect(0, 0, width, height);
      context.imageSmoothingQuality = 'high';
      context.drawImage(crop.photo, x, y, side, side, 0, 0, width, height);
      const circle = new Path2D();
      // The radius leaves one pixel for the outer half of the outline, which is 2 wide: a width of
      // 300 gives a radius of 149. Without the lower limit, a width of 0 would give -1, and
      // `ellipse` throws for negative radii.
      circle.ellipse(width / 2, height / 2, Math.max(0, width / 2 - 1), Math.max(0, height / 2 - 1), 0, 0, 2 * Math.PI);
      const corners = new Path2D(circle);
      corners.rect(0, 0, width, height);
      context.fillStyle = 'rgb(0 0 0 / 65%)';
      // With the even-odd rule, points in both the circle and the rectangle stay unpainted, so
      // only the area outside the circle gets darker.
      context.fill(corners, 'evenodd');
      context.strokeStyle = '#fff';
      context.lineWidth = 2;
      context.stroke(circle);
    },
  };
}

interface CropButtonProps {
  label: string;
  icon: ComponentType<{ className?: string }>;
  disabled: boolean;
  onPress: () => void;
}

/**
 * `label` is the Portuguese source text, which is translated here for both the tooltip and the
 * accessible name.
 */
function CropButton({ label, icon: Icon, disabled, onPress }: CropButtonProps) {
  const tr = useTr();
  // The span receives the pointer events for the tooltip, since a disabled button doesn't fire
  // them.
  return (
    <Tooltip title={tr(label)}>
      <span>
        <IconButton aria-label={tr(label)} disabled={disabled} onClick={onPress}>
          <Icon className={styles.icon} />
        </IconButton>
      </span>
    </Tooltip>
  );
}

/**
 * The buttons can add or subtract 0.2 without checking the range, because `setZoom` limits the
 * result: 3.9 + 0.2 becomes 4. They read `crop.zoom` when pressed, not the value of the last
 * render.
 */
function ZoomRow({ crop }: { crop: PhotoCrop }) {
  const tr = useTr();
  const zoom = useSelect(crop, (crop) => crop.zoom);
  const busy = useSelect(crop, (crop) => crop.busy);
  return (
    <div className={styles.zoom}>
      <CropButton
        label="Diminuir zoom"
        icon={Remove}
        disabled={busy || zoom <= 1}
        onPress={() => crop.setZoom(crop.zoom - 0.2)}
      />
      <Slider
        aria-label={tr('Zoom da foto')}
        getAriaValueText={(value) => `${Math.round(value * 100)}%`}
        min={1}
        max={maxZoom}
        step={0.01}
        value={zoom}
        disabled={busy}
        onChange={(_, value) => crop.setZoom(value as number)}
      />
      <CropButton
        label="Aumentar zoom"
        icon={Add}
        disabled={busy || zoom >= maxZoom}
        onPress={() => crop.setZoom(crop.zoom + 0.2)}
      />
    </div>
  );
}

/** Always left to right, because the arrows show the direction in which the photo moves. */
function MoveRow({ crop }: { crop: PhotoCrop }) {
  // Only `busy` disables these buttons. At an edge they stay enabled, and a press leaves the
  // selection where it is.
  const busy = useSelect(crop, (crop) => crop.busy);
  const arrow = (label: string, icon: CropButtonProps['icon'], right: number, down: number) => (
    <CropButton label={label} icon={icon} disabled={busy} onPress={() => crop.movePhoto(right, down)} />
  );
  return (
    <div className={styles.moves} dir="ltr">
      {arrow('Mover foto para a esquerda', ArrowBack, -1, 0)}
      {arrow('Mover foto para cima', ArrowUpward, 0, -1)}
      {arrow('Mover foto para baixo', ArrowDownward, 0, 1)}
      {arrow('Mover foto para a direita', ArrowForward, 1, 0)}
      <CropButton label="Centralizar foto" icon={CenterFocus} disabled={busy} onPress={() => crop.recenter()} />
    </div>
  );
}

/**
 * Arrow keys move the photo, plus and minus zoom, Enter confirms and Escape cancels, wherever the focus is in the
 * dialog.
 */
function useKeys(crop: PhotoCrop, { use, cancel }: { use: () => void; cancel: () => void }): void {
  const route = useRoute();
  const latest = useRef({ use, cancel });
  // `use` and `cancel` are new functions in each render. The ref gives the listener the current
  // ones without subscribing again.
  latest.current = { use, cancel };
  useEffect(() => {
    // The equals sign counts as plus, because on many keyboards both share a key and plus needs
    // Shift.
    const keys: Record<string, () => void> = {
      ArrowLeft: () => crop.movePhoto(-1, 0),
      ArrowRight: () => crop.movePhoto(1, 0),
      ArrowUp: () => crop.movePhoto(0, -1),
      ArrowDown: () => crop.movePhoto(0, 1),
      '+': () => crop.setZoom(crop.zoom + 0.2),
      '=': () => crop.setZoom(crop.zoom + 0.2),
      '-': () => crop.setZoom(crop.zoom - 0.2),
      Enter: () => latest.current.use(),
      Escape: () => latest.current.cancel(),
    };
    const onKeyDown = (event: KeyboardEvent) => {
      const press = keys[event.key];
      // Keys with Ctrl, Meta or Alt stay with the browser, such as its own zoom. Shift is allowed,
      // as plus may need it. During a cut even Escape does nothing, and a route on top of the
      // dialog keeps its keys to itself.
      if (!press || crop.busy || !route.isTop || event.ctrlKey || event.metaKey || event.altKey) return;
      // The slider handles arrow keys itself, and Enter presses the focused button.
      const { target } = event;
      if (event.key.startsWith('Arrow') && target instanceof HTMLInputElement) return;
      // Otherwise Enter on the focused cancel button would confirm the crop instead, since
      // `preventDefault` suppresses the button's click.
      if (event.key === 'Enter' && target instanceof HTMLButtonElement) return;
      event.preventDefault();
      press();
    };
    // Listens on the document, so that the keys also work when nothing in the dialog has the
    // focus.
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [crop, route]);
}
