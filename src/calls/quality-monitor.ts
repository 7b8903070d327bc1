import {
  callLinkIsCongested,
  MAX_VIDEO_BITRATE,
  type PacketSample,
  readCallLinkHealth,
  videoQualityForBandwidth,
} from './call-quality';

const FIRST_SAMPLE_MS = 1000;
const SAMPLE_MS = 2500;
/** So many good samples in a row let the picture grow again. */
const HEALTHY_SAMPLES = 3;

/** Fits the picture of a call to its link, so that the sound always gets through. */
export class QualityMonitor {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private healthySamples = 0;
  private readonly packetSamples = new Map<string, PacketSample>();

  /** Watches for as long as the connection stands; does nothing while it watches already. */
  start(peerConnection: RTCPeerConnection): void {
    this.timer ??= setTimeout(() => void this.sample(peerConnection), FIRST_SAMPLE_MS);
  }

  /** After an interruption the link has to prove itself again. */
  distrust(): void {
    this.healthySamples = 0;
  }

  stop(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }

  private async sample(peerConnection: RTCPeerConnection): Promise<void> {
    if (peerConnection.connectionState !== 'connected') return this.stop();
    try {
      await this.adapt(peerConnection);
    } catch {
      // A browser without these statistics or limits keeps the picture as it is.
    }
    // It may have been stopped meanwhile.
    if (this.timer) this.timer = setTimeout(() => void this.sample(peerConnection), SAMPLE_MS);
  }

  private async adapt(peerConnection: RTCPeerConnection): Promise<void> {
    const health = readCallLinkHealth(await peerConnection.getStats(), this.packetSamples);
    const isHealthy = !callLinkIsCongested(health) && !health.cpuLimited;
    this.healthySamples = isHealthy ? Math.min(HEALTHY_SAMPLES, this.healthySamples + 1) : 0;
    const allowRecovery = this.healthySamples === HEALTHY_SAMPLES;

    for (const sender of peerConnection.getSenders()) {
      if (sender.track?.kind !== 'video') continue;
      const parameters = sender.getParameters();
      const [encoding] = parameters.encodings;
      const current = encoding?.maxBitrate ?? MAX_VIDEO_BITRATE;
      const limits = videoQualityForBandwidth(health.available, current, { ...health, allowRecovery });
      if (!encoding || !limits) continue;
      Object.assign(encoding, limits);
      await sender.setParameters(parameters);
    }
  }
}
