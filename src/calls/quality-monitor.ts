import {
  callLinkIsCongested,
  MAX_VIDEO_BITRATE,
  type PacketSample,
  readCallLinkHealth,
  videoQualityForBandwidth,
} from './call-quality';

const FIRST_SAMPLE_MS = 1000;
const SAMPLE_MS = 2500;
/** After this many good samples in a row, the video quality may rise. */
const HEALTHY_SAMPLES = 3;

/** Adapts the video quality to the connection, so that the sound always gets through. */
export class QualityMonitor {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private healthySamples = 0;
  private readonly packetSamples = new Map<string, PacketSample>();

  /** Checks the connection until it breaks. Does nothing if the checks are already running. */
  start(peerConnection: RTCPeerConnection): void {
    this.timer ??= setTimeout(() => void this.sample(peerConnection), FIRST_SAMPLE_MS);
  }

  /** After an interruption, the quality rises only after new good samples. */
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
      // Some browsers lack these statistics or limits. Then the quality stays the same.
    }
    // The monitor may have been stopped during the check.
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
