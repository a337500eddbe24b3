// Corrects faults of werift for the whole process.
import type { Socket } from 'node:dgram';
import { GenericNack, RtcpPacketConverter, UdpTransport } from 'werift';

const messageHeader = 4;
const transportFeedback = 205;
const arrivalTimes = 15;

// Without a listener for errors, a port that can't be opened would end the process, for example when too many files are
// open. Now only this viewer gets no media.
const transport = UdpTransport.prototype as unknown as { socket: Socket; init(): Promise<void> };
const { init } = transport;
transport.init = async function () {
  try {
    await new Promise<void>((opened, failed) => {
      this.socket.on('error', failed);
      init.call(this).then(opened, failed);
    });
  } catch (error) {
    // werift only closes sockets that it has opened, so each refused viewer would leave some behind.
    this.socket.close();
    throw error;
  }
};

// werift reads each message of a packet together with all that follow, so a packet with many of them would block the
// relay for seconds. So would an invented list of arrival times, which viewers aren't asked for.
const readMessages = RtcpPacketConverter.deSerialize;
RtcpPacketConverter.deSerialize = (packet) => {
  const messages: ReturnType<typeof readMessages> = [];
  for (let start = 0; start + messageHeader <= packet.length; ) {
    const end = start + messageHeader + packet.readUInt16BE(start + 2) * 4;
    const isUnasked = packet[start + 1] === transportFeedback && (packet[start]! & 0x1f) === arrivalTimes;
    if (!isUnasked) messages.push(...readMessages(packet.subarray(start, end)));
    start = end;
  }
  return messages;
};

// werift doesn't wrap the sequence numbers around, and would send a packet again for each time that it is in the list.
const readNack = GenericNack.deSerialize;
GenericNack.deSerialize = (data, header) => {
  const nack = readNack(data, header);
  nack.lost = [...new Set(nack.lost.map((sequence) => sequence & 0xffff))];
  return nack;
};
