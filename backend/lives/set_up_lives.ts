import { serveGiftFiles } from '../gifts/gift_files.ts';
import type { Service } from '../service.ts';
import { AudioRooms } from './audio/audio_rooms.ts';
import { musicCatalog } from './audio/music_catalog.ts';
import { sampleRooms } from './audio/sample_rooms.ts';
import { speakingCompany } from './audio/sample_speakers.ts';
import { seatRoutes } from './audio/seat_routes.ts';
import { keepSeats } from './audio/seats_after_restart.ts';
import { battleRoutes } from './battles/battle_routes.ts';
import { Battles } from './battles/battles.ts';
import { keepBattles } from './battles/battles_after_restart.ts';
import { opponentMedia } from './battles/opponent_media.ts';
import { sampleBattles } from './battles/sample_battles.ts';
import { cameraEffects } from './camera_effects.ts';
import { newLooks } from './entrances_and_looks.ts';
import { followersAndSupporters } from './followers_and_supporters.ts';
import { giftSending } from './gift_sending.ts';
import { goingLive } from './going_live.ts';
import { likes } from './likes.ts';
import { listsOfLives } from './lists_of_lives.ts';
import { liveChat } from './live_chat.ts';
import { Lives } from './lives.ts';
import { keepRooms } from './lives_after_restart.ts';
import { PastLives } from './past_lives.ts';
import { PresenceChecks } from './presence_checks.ts';
import { roomSocket } from './room_socket.ts';
import { moderationRoutes } from './safety/moderation_routes.ts';
import { reports } from './safety/reports.ts';
import { Audience } from './sample_audience.ts';
import { sampleLives } from './sample_lives.ts';
import { sampleViewers } from './sample_viewers.ts';
import { streamerOverview } from './streamer_overview.ts';
import { visitRoutes } from './visit_routes.ts';

/** Sets up lives, battles and audio rooms. */
export function setUpLives(service: Service): void {
  const lives = service.provide(new Lives(service));
  const battles = service.provide(new Battles(lives));
  const audioRooms = new AudioRooms(lives);
  const past = service.provide(new PastLives(lives));
  listsOfLives(lives);
  goingLive(lives);
  battleRoutes(battles);
  opponentMedia(battles);
  visitRoutes(lives, battles, audioRooms, new PresenceChecks(lives));
  newLooks(lives);
  followersAndSupporters(lives);
  streamerOverview(service, past);
  roomSocket(lives);
  giftSending(lives, battles);
  cameraEffects(lives);
  seatRoutes(audioRooms);
  musicCatalog(audioRooms);
  serveGiftFiles(service.media);
  keepRooms(lives);
  keepBattles(battles);
  keepSeats(audioRooms);

  moderationRoutes(lives);
  reports(lives);

  sampleLives(lives);
  sampleViewers(lives);
  sampleBattles(battles);
  sampleRooms(audioRooms);
  speakingCompany(audioRooms);
  const audience = new Audience(lives, battles);
  liveChat(lives, (room) => audience.answer(room));
  likes(lives);
  service.dev.on(
    'POST',
    '/dev/audience',
    'turns simulated users in lives, chats and calls on or off: {enabled}',
    (call) => {
      service.audience = call.body.enabled !== false;
      return { enabled: service.audience };
    },
  );
}
