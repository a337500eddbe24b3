/** How the colours of a picture are coded: few media servers tell those who watch. */
const colours = /a=extmap:.*color-space\r\n/g;

/**
 * Plays the media relay in the page, with real connections: it takes what a host sends and gives it to those who
 * watch, as one stream.
 */
export class PageRelay {
  /** What the last host sends. */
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

/** The browser gives a connection up only after half a minute: here it does so at once. */
export function loseConnection(connection: RTCPeerConnection): void {
  Object.defineProperty(connection, 'connectionState', { configurable: true, value: 'failed' });
  connection.dispatchEvent(new Event('connectionstatechange'));
}
