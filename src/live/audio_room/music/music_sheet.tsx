import Close from '@mui/icons-material/CloseRounded';
import GraphicEq from '@mui/icons-material/GraphicEqRounded';
import MusicNote from '@mui/icons-material/MusicNoteRounded';
import Play from '@mui/icons-material/PlayArrowRounded';
import PlaylistRemove from '@mui/icons-material/PlaylistRemoveRounded';
import QueueMusic from '@mui/icons-material/QueueMusicRounded';
import SkipNext from '@mui/icons-material/SkipNextRounded';
import Stop from '@mui/icons-material/StopRounded';
import { useEffect, useState } from 'react';
import { tr as translate, useTr } from '../../../i18n/locale.ts';
import { Retranslated } from '../../../i18n/retranslated.tsx';
import { Button, IconButton } from '../../../toolkit/button.tsx';
import { LineProgress } from '../../../toolkit/progress.tsx';
import { showSnackBar } from '../../../toolkit/snack_bar.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { ChoiceChips } from '../../../widgets/choice.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import type { AudioRoomMusicController } from './music_player.ts';
import styles from './music_sheet.module.css';
import type { AudioMusicTrack } from './music_track.ts';
import { TrackList } from './track_list.tsx';

/** Opens the sheet in which the host chooses the room's music. The music keeps playing after the sheet is closed. */
export function openMusic(page: RoomPage): Promise<void> {
  const { music } = page.controller.features.seats.audio;
  page.dismissChatFocus();
  return page.openSheet((route) => <AudioRoomMusicSheet music={music} onClose={() => route.close()} />, {
    compact: true,
  });
}

type Tab = 'catalog' | 'device' | 'playlist';

/** Shows a snack bar for errors that the controller doesn't put into `message`. */
const attempt = (action: Promise<unknown>) =>
  action.then(
    () => {},
    () => showSnackBar(translate('Não foi possível concluir. Tente novamente.')),
  );

const canPlay = ({ output, closed }: AudioRoomMusicController) => output !== undefined && !closed;

interface MusicProps {
  music: AudioRoomMusicController;
}

function AudioRoomMusicSheet({ music, onClose }: MusicProps & { onClose: () => void }) {
  const tr = useTr();
  const [tab, setTab] = useState<Tab>('catalog');
  const [ticked, setTicked] = useState<ReadonlyMap<string, AudioMusicTrack>>(new Map());
  const [catalogLoads, setCatalogLoads] = useState(true);
  const [deviceLoads, setDeviceLoads] = useState(false);
  useEffect(() => {
    void attempt(music.loadCatalog()).then(() => setCatalogLoads(false));
  }, [music]);
  const { catalog, library, queue, playing, starting, message } = useMusic(music);
  const isReady = useSelect(music, canPlay);

  const choose = (next: Tab) => {
    setTab(next);
    if (next !== 'device') return;
    setDeviceLoads(true);
    void attempt(music.loadDeviceLibrary()).then(() => setDeviceLoads(false));
  };
  const tick = (track: AudioMusicTrack) => {
    const next = new Map(ticked);
    if (!next.delete(track.key)) next.set(track.key, track);
    setTicked(next);
  };
  const playTicked = () => {
    music.enqueueAll([...ticked.values()]);
    setTicked(new Map());
    setTab('playlist');
    void attempt(music.play());
  };

  const tracks = { catalog, device: library, playlist: queue }[tab];
  const isBusy = starting || { catalog: catalogLoads, device: deviceLoads, playlist: false }[tab];
  return (
    <div className={styles.sheet}>
      <header className={styles.header}>
        <QueueMusic className={styles.mark} />
        <h2>{tr('Música e playlist')}</h2>
        <IconButton title={tr('Fechar')} aria-label={tr('Fechar')} onClick={onClose}>
          <Close />
        </IconButton>
      </header>
      <NowPlaying music={music} />
      <Volume music={music} label={tr('Volume da voz')} of="voiceVolume" />
      <Volume music={music} label={tr('Volume da música')} of="musicVolume" />
      <ChoiceChips<Tab>
        label={tr('Música e playlist')}
        options={[
          ['catalog', tr('Catálogo')],
          ['device', tr('Biblioteca do dispositivo')],
          ['playlist', tr('Playlist')],
        ]}
        current={tab}
        busy={deviceLoads ? 'device' : undefined}
        onChoose={choose}
      />
      {isBusy && <LineProgress aria-label={tr('Carregando')} />}
      {message && (
        <p role="alert" className={styles.error}>
          <Retranslated text={message} />
        </p>
      )}
      {!isBusy && tracks.length === 0 && (
        <p className={styles.nothing}>
          {tab === 'playlist' ? tr('Selecione músicas para montar sua playlist.') : tr('Nenhuma música disponível.')}
        </p>
      )}
      <TrackList
        key={tab}
        tracks={tracks}
        ticked={tab === 'playlist' ? undefined : ticked}
        disabled={!isReady}
        playing={playing}
        onTick={tick}
        onRemove={(index) => void attempt(music.removeAt(index))}
      />
      {tab !== 'playlist' && ticked.size > 0 && (
        <Button variant="contained" fullWidth startIcon={<Play />} disabled={!isReady || starting} onClick={playTicked}>
          {tr('Adicionar e reproduzir')}
        </Button>
      )}
      {tab === 'playlist' && queue.length > 0 && (
        <Button startIcon={<PlaylistRemove />} onClick={() => void attempt(music.clearQueue())}>
          {tr('Limpar playlist')}
        </Button>
      )}
    </div>
  );
}

function useMusic(music: AudioRoomMusicController) {
  return {
    catalog: useSelect(music, ({ catalog }) => catalog),
    library: useSelect(music, ({ library }) => library),
    queue: useSelect(music, ({ queue }) => queue),
    playing: useSelect(music, ({ playing }) => playing),
    starting: useSelect(music, ({ starting }) => starting),
    message: useSelect(music, ({ message }) => message),
  };
}

function NowPlaying({ music }: MusicProps) {
  const tr = useTr();
  const current = useSelect(music, ({ current }) => current);
  const playing = useSelect(music, ({ playing }) => playing);
  const isReady = useSelect(music, canPlay);
  if (!current) return null;
  const toggle = playing ? tr('Parar música') : tr('Reproduzir');
  const Mark = playing ? GraphicEq : MusicNote;
  return (
    <div className={styles.current} data-playing={playing}>
      <Mark className={styles.mark} />
      <strong dir="auto">{current.title}</strong>
      <IconButton
        title={toggle}
        aria-label={toggle}
        disabled={!isReady}
        onClick={() => void attempt(playing ? music.stop() : music.play())}
      >
        {playing ? <Stop /> : <Play />}
      </IconButton>
      <IconButton
        title={tr('Próxima música')}
        aria-label={tr('Próxima música')}
        disabled={!isReady}
        onClick={() => void attempt(music.next())}
      >
        <SkipNext />
      </IconButton>
    </div>
  );
}

interface VolumeProps extends MusicProps {
  label: string;
  of: 'voiceVolume' | 'musicVolume';
}

function Volume({ music, label, of }: VolumeProps) {
  const volume = useSelect(music, (music) => music[of]);
  const isReady = useSelect(music, canPlay);
  const set = (value: number) =>
    void attempt(of === 'voiceVolume' ? music.setVoiceVolume(value) : music.setMusicVolume(value));
  return (
    <label className={styles.volume}>
      <span>{label}</span>
      <input
        type="range"
        min={0}
        max={1}
        step={0.01}
        value={volume}
        disabled={!isReady}
        onChange={(event) => set(event.currentTarget.valueAsNumber)}
      />
      <span>{Math.round(volume * 100)}%</span>
    </label>
  );
}
