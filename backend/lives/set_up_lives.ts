import { serveGiftFiles } from '../gifts/gift_files.ts';
import type { Service } from '../service.ts';
import { AudioRooms } from './audio/audio_rooms.ts';
import { setUpMusicCatalog } from './audio/music_catalog.ts';
import { createSampleRooms } from './audio/sample_rooms.ts';
import { simulateSpeakers } from './audio/sample_speakers.ts';
import { addSeatRoutes } from './audio/seat_routes.ts';
import { persistSeats } from './audio/seats_after_restart.ts';
import { addBattleRoutes } from './battles/battle_routes.ts';
import { Battles } from './battles/battles.ts';
import { persistBattles } from './battles/battles_after_restart.ts';
import { setUpOpponentMedia } from './battles/opponent_media.ts';
import { simulateBattles } from './battles/sample_battles.ts';
import { setUpCameraEffects } from './camera_effects.ts';
import { setUpLookUpdates } from './entrances_and_looks.ts';
import { setUpFollowersAndSupporters } from './followers_and_supporters.ts';
import { setUpGiftSending } from './gift_sending.ts';
import { setUpGoingLive } from './going_live.ts';
import { setUpLikes } from './likes.ts';
import { setUpListsOfLives } from './lists_of_lives.ts';
import { setUpLiveChat } from './live_chat.ts';
import { Lives } from './lives.ts';
import { persistLives } from './lives_after_restart.ts';
import { PastLives } from './past_lives.ts';
import { PresenceChecks } from './presence_checks.ts';
import { setUpRoomSocket } from './room_socket.ts';
import { addModerationRoutes } from './safety/moderation_routes.ts';
import { setUpReports } from './safety/reports.ts';
import { Audience } from './sample_audience.ts';
import { createSampleLives } from './sample_lives.ts';
import { simulateViewers } from './sample_viewers.ts';
import { setUpStreamerOverview } from './streamer_overview.ts';
import { addVisitRoutes } from './visit_routes.ts';

/** Sets up lives, battles and audio rooms. */
export function setUpLives(service: Service): void {
  const lives = service.provide(new Lives(service));
  const battles = service.provide(new Battles(lives));
  const audioRooms = new AudioRooms(lives);
  const past = service.provide(new PastLives(lives));
  setUpListsOfLives(lives);
  setUpGoingLive(lives);
  addBattleRoutes(battles);
  setUpOpponentMedia(battles);
  addVisitRoutes(lives, battles, audioRooms, new PresenceChecks(lives));
  setUpLookUpdates(lives);
  setUpFollowersAndSupporters(lives);
  setUpStreamerOverview(service, past);
  setUpRoomSocket(lives);
  setUpGiftSending(lives, battles);
  setUpCameraEffects(lives);
  addSeatRoutes(audioRooms);
  setUpMusicCatalog(audioRooms);
  serveGiftFiles(service.media);
  persistLives(lives);
  persistBattles(battles);
  persistSeats(audioRooms);

  addModerationRoutes(lives);
  setUpReports(lives);

  createSampleLives(lives);
  simulateViewers(lives);
  simulateBattles(battles);
  createSampleRooms(audioRooms);
  simulateSpeakers(audioRooms);
  const audience = new Audience(lives, battles);
  setUpLiveChat(lives, (room) => audience.answer(room));
  setUpLikes(lives);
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
