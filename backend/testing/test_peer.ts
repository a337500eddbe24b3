import { type MediaStreamTrack, type RTCPeerConnection, RtpHeader, RtpPacket } from 'werift';
import { disableStun } from '../lives/relay/peer.ts';

/** Returns an offer for the relay, like that of a browser. */
export async function offerOf(peer: RTCPeerConnection): Promise<{ type: 'offer'; sdp: string }> {
  disableStun(peer);
  await peer.setLocalDescription(await peer.createOffer());
  return { type: 'offer', sdp: peer.localDescription!.sdp };
}

/** Sends packets as often as a microphone. Returns the function that stops it. */
export function speak(track: MediaStreamTrack, payload: () => Buffer): () => void {
  let sequenceNumber = 0;
  const timer = setInterval(() => {
    sequenceNumber += 1;
    track.writeRtp(new RtpPacket(new RtpHeader({ sequenceNumber, timestamp: sequenceNumber * 960 }), payload()));
  }, 20);
  return () => clearInterval(timer);
}
