/** The RTP extension for the colour space, which few media servers forward to viewers. */
const colours = /a=extmap:.*color-space\r\n/g;

/**
 * A media relay in the page, with real WebRTC connections. It forwards everything that a host sends to the viewers, as
 * one stream.
 */
export class PageRelay {
  /** The tracks of the last host. */
  readonly incoming = new MediaStream();
  readonly connections: RTCPeerConnection[] = [];

  async answer(offer: string): Promise<string> {
    const connection = new RTCPeerConnection();
    this.connections.push(connection);
    connection.addEventListener('track', ({ track }) => this.incoming.addTrack(track));
    await connection.setRemoteDescription({ type: 'offer', sdp: offer.replace(colours, '') });
    for (const section of connection.getTransceivers()) {
      const outgoing = this.incoming.getTracks().find((track) => track.kind === section.receiver.track.kind);
      if (!outgoing || !offer.includes('a=recvonly')) continue;
      section.direction = 'sendonly';
      section.sender.setStreams(this.incoming);
      await section.sender.replaceTrack(outgoing);
    }
    await connection.setLocalDescription();
    while (connection.iceGatheringState !== 'complete') {
      await new Promise((resolve) => connection.addEventListener('icegatheringstatechange', resolve, { once: true }));
    }
    return connection.localDescription!.sdp;
  }

  close(): void {
    for (const connection of this.connections) connection.close();
    for (const track of this.incoming.getTracks()) track.stop();
  }
}

/** Makes a connection fail immediately. Browsers need half a minute for that. */
export function loseConnection(connection: RTCPeerConnection): void {
  Object.defineProperty(connection, 'connectionState', { configurable: true, value: 'failed' });
  connection.dispatchEvent(new Event('connectionstatechange'));
}
