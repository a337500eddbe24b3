import Copy from '@mui/icons-material/ContentCopyRounded';
import Share from '@mui/icons-material/IosShareRounded';
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useEffect, useState } from 'react';
import { copyText } from '../../device/clipboard.ts';
import { canShareLinks, shareLink } from '../../device/sharing.ts';
import { useTr } from '../../i18n/locale.ts';
import { SvipName } from '../../svip/svip_name.tsx';
import { SvipSurface } from '../../svip/svip_surface.tsx';
import { Button } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import type { LiveRoom } from '../room/live_room.ts';
import { RoomAvatar } from '../shared/room_avatar.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import styles from './share_live.module.css';

interface ShareLiveProps {
  page: RoomPage;
  route: StackRoute;
  live: LiveRoom;
  /** Still loading when the dialog opens. */
  link: Promise<string>;
}

/** A dialog that shares the link to a live. */
export function ShareLive({ page, route, live, link }: ShareLiveProps) {
  const tr = useTr();
  const { api } = page.controller;
  const [busy, setBusy] = useState<'share' | 'copy'>();
  useEffect(() => {
    link.catch((error) => {
      if (!route.isActive) return;
      route.close();
      page.notice(error);
    });
  }, [link, route, page]);

  /** Does nothing if the dialog was closed meanwhile. */
  const finish = (message: string) => {
    if (!route.isActive) return;
    route.close();
    showSnackBar(message);
  };
  const copy = async (url: string) => {
    if (!route.isActive) return;
    if (await copyText(url)) finish(tr('Convite da live copiado.'));
    else showSnackBar(tr('Não foi possível copiar o convite.'));
  };
  const share = async (url: string) => {
    try {
      if (await shareLink({ title: live.title, url })) finish(tr('Convite da live compartilhado.'));
    } catch {
      await copy(url);
    }
  };
  const send = async (way: 'share' | 'copy') => {
    setBusy(way);
    // If the link can't be loaded, the effect above closes the dialog.
    await link.then(way === 'share' ? share : copy, () => {});
    setBusy(undefined);
  };
  return (
    <>
      <DialogTitle>{tr('Convide para esta live')}</DialogTitle>
      <DialogContent>
        <SvipSurface api={api} userId={live.host.id} benefit="invitationCard" radius={22}>
          <div className={styles.card}>
            <RoomAvatar page={page} person={live.host} size={92} />
            <SvipName api={api} userId={live.host.id} name={live.host.name} className={styles.host} />
            <bdi className={styles.title}>{live.title}</bdi>
          </div>
        </SvipSurface>
        <p className={styles.hint}>{tr('Compartilhe o link para assistir.')}</p>
      </DialogContent>
      <DialogActions className={styles.actions}>
        <Button onClick={() => route.close()}>{tr('Fechar')}</Button>
        <Button
          variant={canShareLinks() ? 'text' : 'contained'}
          startIcon={<Copy />}
          busy={busy === 'copy'}
          onClick={() => void send('copy')}
        >
          {tr('Copiar link')}
        </Button>
        {canShareLinks() && (
          <Button variant="contained" startIcon={<Share />} busy={busy === 'share'} onClick={() => void send('share')}>
            {tr('Compartilhar')}
          </Button>
        )}
      </DialogActions>
    </>
  );
}
