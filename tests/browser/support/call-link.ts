import { createSocket, type RemoteInfo, type Socket } from 'node:dgram';
import { isIPv4 } from 'node:net';
import { networkInterfaces } from 'node:os';
import type { BrowserContext } from '@playwright/test';

type Candidate = { candidate?: string } | null | undefined;
type Setter = (this: RTCPeerConnection, description: RTCSessionDescriptionInit) => Promise<void>;
type LinkedWindow = typeof window & { throughLink: (line: string) => Promise<string> };

/**
 * The connection for sound and video between two browsers on this machine. A test can interrupt it or drop some of the
 * packets. Browsers have no setting for this in calls.
 */
export class CallLink {
  /** The share of lost packets, from 0 to 1. */
  loss = 0;
  private readonly relays = new Map<string, Promise<number>>();
  private readonly sockets: Socket[] = [];

  /** Sends the calls of a browser through this link. Call this before the page opens. */
  async carry(context: BrowserContext): Promise<void> {
    await context.exposeFunction('throughLink', (line: string) => this.redirect(line));
    await context.addInitScript(() => {
      const { prototype } = RTCPeerConnection;
      const add = prototype.addIceCandidate as (this: RTCPeerConnection, ice: Candidate) => Promise<void>;
      const set = prototype.setRemoteDescription as typeof add & Setter;
      const { throughLink } = window as LinkedWindow;
      prototype.addIceCandidate = async function (this: RTCPeerConnection, ice: Candidate) {
        const candidate = ice?.candidate && (await throughLink(ice.candidate));
        if (candidate) await add.call(this, { ...ice, candidate });
        else if (!ice?.candidate) await add.call(this, ice);
      };
      prototype.setRemoteDescription = async function (this: RTCPeerConnection, { type, sdp = '' }) {
        const lines = sdp.split('\r\n').map(async (line) => {
          if (!line.startsWith('a=candidate:')) return [line];
          const redirected = await throughLink(line.slice(2));
          return redirected ? [`a=${redirected}`] : [];
        });
        await set.call(this, { type, sdp: (await Promise.all(lines)).flat().join('\r\n') });
      };
    });
  }

  close(): void {
    for (const socket of this.sockets) socket.close();
  }

  /** Replaces the browser's port by one of this link. Other kinds of connections are removed. */
  private async redirect(line: string): Promise<string> {
    const [, head, name = '', port = '', rest] = /^(candidate:\S+ \d+ udp \d+) (\S+) (\d+) (.*)$/i.exec(line) ?? [];
    if (!head || name.includes(':')) return '';
    // Browsers can hide their address behind a name.
    const address = isIPv4(name) ? name : ownAddress();
    const key = `${address}:${port}`;
    const relay = this.relays.get(key) ?? this.relay(address, Number(port));
    this.relays.set(key, relay);
    return `${head} ${address} ${await relay} ${rest}`;
  }

  /** Opens a port that forwards packets to a browser and returns the answers. */
  private async relay(address: string, port: number): Promise<number> {
    const ways = new Map<string, Promise<Socket>>();
    const front = await this.open(address, async (packet, sender) => {
      const key = `${sender.address}:${sender.port}`;
      const way = ways.get(key) ?? this.open(address, (answer) => front.send(answer, sender.port, sender.address));
      ways.set(key, way);
      (await way).send(packet, port, address);
    });
    return front.address().port;
  }

  private async open(address: string, onPacket: (packet: Buffer, sender: RemoteInfo) => void): Promise<Socket> {
    const socket = createSocket('udp4');
    this.sockets.push(socket);
    socket.on('message', (packet, sender) => {
      if (Math.random() >= this.loss) onPacket(packet, sender);
    });
    await new Promise<void>((resolve) => socket.bind(0, address, resolve));
    return socket;
  }
}

const ownAddress = (): string =>
  Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .find(({ family, internal }) => family === 'IPv4' && !internal)?.address ?? '127.0.0.1';
