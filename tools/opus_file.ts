import { ffmpeg } from './ffmpeg.ts';

export const opusPacketsPerSecond = 50;

/** Encodes sound and returns its packets of 20 ms each. `input` describes the format of the samples for ffmpeg. */
export async function opusPackets(samples: Uint8Array, input: readonly string[], kilobits: number): Promise<Buffer[]> {
  const format = ['-c:a', 'libopus', '-b:a', `${kilobits}k`, '-frame_duration', '20', '-f', 'ogg', '-'];
  return oggPackets(await ffmpeg([...input, '-i', '-', ...format], samples)).slice(2);
}

function oggPackets(file: Buffer): Buffer[] {
  const packets: Buffer[] = [];
  let begun: Buffer[] = [];
  for (let offset = 0; offset < file.length; ) {
    const pieces = file[offset + 26]!;
    const lengths = file.subarray(offset + 27, offset + 27 + pieces);
    offset += 27 + pieces;
    for (const length of lengths) {
      begun.push(file.subarray(offset, offset + length));
      offset += length;
      if (length === 255) continue;
      packets.push(Buffer.concat(begun));
      begun = [];
    }
  }
  return packets;
}

/** Writes an IVF file, a simple container that the back-end reads for films and sounds. */
export function opusFile(packets: readonly Buffer[]): Buffer {
  const header = Buffer.alloc(32);
  header.write('DKIF\0\0\x20\0OPUS', 'latin1');
  header.writeUInt32LE(opusPacketsPerSecond, 16);
  header.writeUInt32LE(1, 20);
  header.writeUInt32LE(packets.length, 24);
  const parts = packets.flatMap((packet, index) => {
    const packetHeader = Buffer.alloc(12);
    packetHeader.writeUInt32LE(packet.length, 0);
    packetHeader.writeUInt32LE(index, 4);
    return [packetHeader, packet];
  });
  return Buffer.concat([header, ...parts]);
}
