import { useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { SvipLiveBubbleArt } from '../svip/chat_bubble.tsx';
import { SvipPortrait } from '../svip/svip_portrait.tsx';
import { SvipSurfaceArt } from '../svip/svip_surface.tsx';
import { useOnScreen } from '../toolkit/on_screen.ts';
import { useWideEnough } from '../toolkit/use_wide_enough.ts';
import styles from './chat_preview.module.css';
import { GiftPicture } from './level_gift_picture.tsx';
import { OwnFace } from './own_face.tsx';
import { PageSection } from './page_section.tsx';
import { previewDecoration } from './preview_decoration.ts';

interface SvipWebChatPreviewProps {
  level: number;
  /** The author of the sample messages. */
  name: string;
  /** Whether the level includes coloured names and a border around private messages. */
  nickname: boolean;
  privateBubble: boolean;
}

/** Previews how the user's messages would look in a live at this level. */
export function SvipWebChatPreview({ level, name, nickname, privateBubble }: SvipWebChatPreviewProps) {
  const tr = useTr();
  const animate = useOnScreen();
  const stage = useRef<HTMLDivElement>(null);
  const compact = !useWideEnough(stage, 420);
  return (
    <PageSection title={tr('Prévia na live')} subtitle={tr('Explorar um nível não altera sua aparência em uso.')}>
      <p className={styles.gift}>
        <GiftPicture level={level} className={styles.giftPicture} />
        <span>
          {tr('Presente exclusivo')} · SVIP {level}
        </span>
      </p>
      <div className={styles.previews}>
        <div ref={stage} className={styles.stage} data-appearance="dark" data-testid="svip-web-preview-stage">
          <SvipLiveBubbleArt
            key={level}
            decoration={previewDecoration(level, nickname)}
            name={name}
            text={tr('Que live incrível! 💜')}
            avatar={
              <SvipPortrait level={level} size={compact ? 30 : 48} animate={animate}>
                <OwnFace />
              </SvipPortrait>
            }
            compact={compact}
            animate={animate}
          />
        </div>
        {privateBubble && (
          <div className={styles.privately}>
            <p>{tr('Prévia na conversa privada')}</p>
            <SvipSurfaceArt level={level} radius={18}>
              <p className={styles.said}>{tr('Olá! Que bom estar aqui.')}</p>
            </SvipSurfaceArt>
          </div>
        )}
      </div>
    </PageSection>
  );
}
