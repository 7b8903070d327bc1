import { type CallPayload, readRemoteCandidate } from './call-payload';

const MAX_EARLY_DESCRIPTIONS = 8;
const MAX_WAITING_CANDIDATES = 256;
/** A microphone sends something every few milliseconds, even while it is muted. */
const LONGEST_SILENCE_MS = 1500;
const SPEECH_BITRATE = 48_000;
const VIDEO_BITRATE = 1_800_000;
const VIDEO_FRAMERATE = 30;
/** Codecs that almost all devices support, best first. */
const PREFERRED_CODECS = ['audio/opus', 'video/vp8', 'video/h264'];

interface NegotiationRoles {
  /** The caller makes the first offer. */
  isCaller: boolean;
  /** When both sides make an offer at the same time, the polite side withdraws its own. */
  isPolite: boolean;
  /** Whether this is a video call. A side without a free camera can still switch one on later. */
  hasVideo: boolean;
}

interface ConnectionWatcher {
  /** Sends a message to the other side through the service. */
  onSend: (event: string, payload: CallPayload) => void;
  onRemoteStream: (stream: MediaStream) => void;
  onConnectionState: (state: RTCPeerConnectionState) => void;
  onFailure: (error: unknown) => void;
  /** The other side has hung up. The service may be away and unable to tell of it. */
  onHangUp: () => void;
}

/**
 * The peer connection of a call, and the exchange of offers and answers. Messages from the other side are handled one
 * at a time, in their order. Early messages wait until this side is ready.
 */
export class CallNegotiation {
  peerConnection: RTCPeerConnection | null = null;
  private isReady = false;
  private isClosed = false;
  private ignoreOffer = false;
  private remoteStream = new MediaStream();
  /** What this side sends, by kind. */
  private readonly ownTracks = new Map<string, MediaStreamTrack>();
  private earlyDescriptions: RTCSessionDescriptionInit[] = [];
  private pendingCandidates: (RTCIceCandidateInit | null)[] = [];
  private descriptionQueue: Promise<void> = Promise.resolve();
  private watcher: ConnectionWatcher | null = null;

  constructor(private readonly roles: NegotiationRoles) {}

  /** Whether both sides can hear each other now. */
  get isConnected(): boolean {
    return this.peerConnection?.connectionState === 'connected';
  }

  /** Whether the other side is still sending sound. Unlike the state of the connection, this shows a dead device at once. */
  get isHeard(): boolean {
    const now = performance.timeOrigin + performance.now();
    const sources = this.peerConnection?.getReceivers().flatMap((receiver) => receiver.getSynchronizationSources());
    return sources?.some(({ timestamp }) => now - timestamp < LONGEST_SILENCE_MS) ?? false;
  }

  /** Creates the connection. No data is sent before `start`. */
  open(localStream: MediaStream, iceServers: RTCIceServer[], watcher: ConnectionWatcher): void {
    if (this.isClosed) return;
    const peerConnection = new RTCPeerConnection({
      iceServers,
      iceCandidatePoolSize: 0,
      bundlePolicy: 'max-bundle',
      rtcpMuxPolicy: 'require',
    });
    this.peerConnection = peerConnection;
    this.watcher = watcher;
    peerConnection.ontrack = ({ track }) => this.takeTrack(track);
    peerConnection.onicecandidate = ({ candidate }) =>
      watcher.onSend('call:ice-candidate', { candidate: candidate?.toJSON() ?? null });
    peerConnection.onnegotiationneeded = () => {
      // The called side waits for the first offer before it makes its own.
      if (this.roles.isCaller || peerConnection.remoteDescription) this.negotiate();
    };
    peerConnection.onconnectionstatechange = () => {
      peerConnection.getReceivers().forEach((receiver) => this.watchHangUp(receiver));
      watcher.onConnectionState(peerConnection.connectionState);
    };
    for (const track of localStream.getTracks()) peerConnection.addTrack(track, localStream);
    const { isCaller, hasVideo } = this.roles;
    // The first offer must have a place for the video of both sides. The called side takes this place over.
    if (isCaller && hasVideo && localStream.getVideoTracks().length === 0) peerConnection.addTransceiver('video');
    preferSpeechAndVideoCodecs(peerConnection);
    void tuneSenders(peerConnection);
  }

  /** Called when both sides have accepted the call. From now on, offers and answers are exchanged. */
  start(): void {
    this.isReady = true;
    for (const description of this.earlyDescriptions.splice(0)) this.receiveDescription(description);
    if (this.roles.isCaller) this.negotiate();
  }

  /**
   * Sends this track from now on, in place of the present one of the same kind. The called side has no place for a first
   * camera before the first offer, so such a camera waits for it.
   */
  async sendTrack(track: MediaStreamTrack): Promise<void> {
    this.ownTracks.set(track.kind, track);
    const { peerConnection } = this;
    const place = peerConnection?.getTransceivers().find(({ receiver }) => receiver.track.kind === track.kind);
    if (!peerConnection || !place) return;
    await place.sender.replaceTrack(track);
    await tuneSenders(peerConnection);
  }

  receiveDescription(description: RTCSessionDescriptionInit): void {
    if (this.isReady) this.enqueue((peerConnection) => this.applyDescription(peerConnection, description));
    else if (this.earlyDescriptions.length < MAX_EARLY_DESCRIPTIONS) this.earlyDescriptions.push(description);
  }

  receiveCandidate(payload: unknown): void {
    const candidate = readRemoteCandidate(payload);
    if (candidate === undefined) return;
    if (!this.isReady) return this.keepCandidate(candidate);
    this.enqueue(async (peerConnection) => {
      if (this.ignoreOffer) return;
      if (belongsTo(peerConnection, candidate)) await addCandidate(peerConnection, candidate);
      else this.keepCandidate(candidate);
    });
  }

  /**
   * Looks for a new network path. The sound continues on the old path as long as possible. Both sides notice the
   * interruption, but only the caller acts. Otherwise one of two offers would have to be withdrawn, and Chromium plays
   * no sound after that.
   */
  restartIce(): void {
    if (this.roles.isCaller) this.peerConnection?.restartIce();
  }

  /** Sends an unanswered offer again. The other side may have missed it while a socket was disconnected. */
  repeatOffer(): void {
    this.enqueue(async ({ signalingState, localDescription }) => {
      if (signalingState === 'have-local-offer') this.sendDescription(localDescription);
    });
  }

  close(): void {
    this.isClosed = true;
    const { peerConnection } = this;
    this.peerConnection = null;
    if (peerConnection) {
      peerConnection.ontrack = null;
      peerConnection.onicecandidate = null;
      peerConnection.onnegotiationneeded = null;
      peerConnection.onconnectionstatechange = null;
      peerConnection.close();
    }
    for (const track of this.remoteStream.getTracks()) track.stop();
  }

  /**
   * Makes an offer, unless one is still unanswered. If that one does not cover the latest changes, the browser asks
   * again.
   */
  private negotiate(): void {
    if (!this.isReady) return;
    this.enqueue(async (peerConnection) => {
      if (peerConnection.signalingState !== 'stable') return;
      await peerConnection.setLocalDescription(await peerConnection.createOffer());
      this.sendDescription(peerConnection.localDescription);
    });
  }

  private async applyDescription(
    peerConnection: RTCPeerConnection,
    description: RTCSessionDescriptionInit,
  ): Promise<void> {
    const isOffer = description.type === 'offer';
    const isStable = peerConnection.signalingState === 'stable';
    if (isSameDescription(description, peerConnection.remoteDescription)) {
      // A repeated offer means that the other side has not received the answer.
      if (isOffer && isStable) this.sendDescription(peerConnection.localDescription);
      return;
    }
    if (!isOffer && isStable) return;
    this.ignoreOffer = isOffer && !isStable && !this.roles.isPolite;
    if (this.ignoreOffer) return;

    // If both sides have made an offer, this call withdraws the own one.
    await peerConnection.setRemoteDescription(description);
    await this.flushCandidates(peerConnection);
    if (isOffer) {
      // Without a camera, the browser would only receive video and would have no place for a camera that opens later.
      for (const place of peerConnection.getTransceivers()) {
        if (place.direction === 'recvonly') place.direction = 'sendrecv';
        const track = this.ownTracks.get(place.receiver.track.kind);
        if (track && !place.sender.track) await place.sender.replaceTrack(track);
      }
      await peerConnection.setLocalDescription(await peerConnection.createAnswer());
      this.sendDescription(peerConnection.localDescription);
    }
    await tuneSenders(peerConnection);
  }

  private sendDescription(description: RTCSessionDescription | null): void {
    if (description) this.watcher?.onSend(`call:${description.type}`, { description: description.toJSON() });
  }

  /** The encrypted transport closes at once when the other side ends its connection, but not when the network fails. */
  private watchHangUp({ transport }: RTCRtpReceiver): void {
    if (!transport) return;
    transport.onstatechange = () => {
      if (transport.state === 'closed' && !this.isClosed) this.watcher?.onHangUp();
    };
  }

  private takeTrack(track: MediaStreamTrack): void {
    const [others, replaced] = [[] as MediaStreamTrack[], [] as MediaStreamTrack[]];
    for (const other of this.remoteStream.getTracks()) {
      if (other !== track) (other.kind === track.kind ? replaced : others).push(other);
    }
    for (const other of replaced) other.stop();
    this.remoteStream = new MediaStream([...others, track]);
    this.watcher?.onRemoteStream(this.remoteStream);
  }

  private keepCandidate(candidate: RTCIceCandidateInit | null): void {
    if (this.pendingCandidates.length < MAX_WAITING_CANDIDATES) this.pendingCandidates.push(candidate);
  }

  /** Adds the candidates that have waited for this description. Candidates of an earlier description are dropped. */
  private async flushCandidates(peerConnection: RTCPeerConnection): Promise<void> {
    for (const candidate of this.pendingCandidates.splice(0)) {
      if (belongsTo(peerConnection, candidate)) await addCandidate(peerConnection, candidate);
    }
  }

  private enqueue(step: (peerConnection: RTCPeerConnection) => Promise<void>): void {
    this.descriptionQueue = this.descriptionQueue.then(async () => {
      try {
        if (this.peerConnection) await step(this.peerConnection);
      } catch (error) {
        if (!this.isClosed) this.watcher?.onFailure(error);
      }
    });
  }
}

/**
 * Whether the other side has sent this description before. Every new description has a new version or new credentials.
 */
function isSameDescription(one: RTCSessionDescriptionInit, other: RTCSessionDescription | null): boolean {
  const versionOf = ({ type, sdp = '' }: RTCSessionDescriptionInit) =>
    `${type} ${sdp.match(/^(?:o=|a=ice-ufrag:).*$/gm)?.join() ?? sdp}`;
  return other !== null && versionOf(one) === versionOf(other);
}

/** Whether a candidate belongs to the present description. Candidates contain its credentials. */
function belongsTo({ remoteDescription }: RTCPeerConnection, candidate: RTCIceCandidateInit | null): boolean {
  if (!remoteDescription) return false;
  const name = candidate?.usernameFragment;
  return !name || remoteDescription.sdp.split(/\r?\n/).includes(`a=ice-ufrag:${name}`);
}

/** A failed candidate does not matter, since there are others. */
const addCandidate = (peerConnection: RTCPeerConnection, candidate: RTCIceCandidateInit | null): Promise<void> =>
  peerConnection.addIceCandidate(candidate).catch(() => {});

function preferSpeechAndVideoCodecs(peerConnection: RTCPeerConnection): void {
  const rank = ({ mimeType }: RTCRtpCodec) => {
    const index = PREFERRED_CODECS.indexOf(mimeType.toLowerCase());
    return index < 0 ? PREFERRED_CODECS.length : index;
  };
  for (const transceiver of peerConnection.getTransceivers()) {
    const codecs = RTCRtpReceiver.getCapabilities?.(transceiver.receiver.track.kind)?.codecs;
    try {
      if (codecs) transceiver.setCodecPreferences(codecs.toSorted((one, other) => rank(one) - rank(other)));
    } catch {
      // The browser's default order works too.
    }
  }
}

/** Gives speech priority over video. The limits that were set for a slow connection stay. */
async function tuneSenders(peerConnection: RTCPeerConnection): Promise<void> {
  for (const sender of peerConnection.getSenders()) {
    if (!sender.track) continue;
    const parameters = sender.getParameters();
    if (parameters.encodings.length === 0) parameters.encodings = [{}];
    const [encoding = {}] = parameters.encodings;
    if (sender.track.kind === 'audio') {
      Object.assign(encoding, { maxBitrate: SPEECH_BITRATE, priority: 'high', networkPriority: 'high' });
    } else {
      encoding.maxBitrate ??= VIDEO_BITRATE;
      encoding.maxFramerate ??= VIDEO_FRAMERATE;
      Object.assign(encoding, { priority: 'low', networkPriority: 'low' });
      Object.assign(parameters, { degradationPreference: 'balanced' });
    }
    await sender.setParameters(parameters).catch(() => {}); // Browsers support different parameters.
  }
}
