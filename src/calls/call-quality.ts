/** Judges the connection of a call by its statistics, and decides how much video it can carry. */

interface CallLinkHealth {
  /** Estimated outgoing bandwidth in bit/s; 0 when the browser has no estimate. */
  available: number;
  /** The highest loss that the other side reports, from 0 to 1. */
  packetLoss: number;
  /** In seconds, like the jitter. */
  roundTripTime: number;
  jitter: number;
  /** Whether the processor is too slow for the video. */
  cpuLimited: boolean;
}

interface VideoEncodingLimits {
  maxBitrate: number;
  maxFramerate: number;
  scaleResolutionDownBy: number;
}

export interface PacketSample {
  received: number;
  lost: number;
  timestamp: number;
}

/** The fields of the standard statistics that are used here. */
interface Report {
  id: string;
  type: string;
  timestamp: number;
  kind?: string;
  state?: string;
  nominated?: boolean;
  selectedCandidatePairId?: string;
  qualityLimitationReason?: string;
  availableOutgoingBitrate?: number;
  currentRoundTripTime?: number;
  fractionLost?: number;
  packetsReceived?: number;
  packetsLost?: number;
  roundTripTime?: number;
  jitter?: number;
}

export const MAX_VIDEO_BITRATE = 1_800_000;
const MIN_VIDEO_BITRATE = 32_000;
/** The bandwidth that is reserved for the sound. */
const SPEECH_SHARE = 80_000;
/** After this time, the last report of the other side no longer counts. */
const STALE_MS = 10_000;

/** Reads the statistics. `samples` keeps the packet counts between two calls. */
export function readCallLinkHealth(stats: RTCStatsReport, samples: Map<string, PacketSample>): CallLinkHealth {
  const reports = [...stats.values()] as Report[];
  const health = { available: 0, packetLoss: 0, roundTripTime: 0, jitter: 0, cpuLimited: isCpuLimited(reports) };
  let latest = 0;
  for (const pair of selectedPairs(reports)) {
    latest = Math.max(latest, pair.timestamp);
    health.available = positive(pair.availableOutgoingBitrate) ?? health.available;
    health.roundTripTime = positive(pair.currentRoundTripTime) ?? health.roundTripTime;
  }

  const seen = new Set<string>();
  for (const report of reports) {
    if (report.type !== 'remote-inbound-rtp' || report.timestamp < latest - STALE_MS) continue;
    seen.add(report.id);
    const loss = positive(report.fractionLost) ?? lossSince(report, samples);
    health.packetLoss = Math.min(1, Math.max(health.packetLoss, loss));
    health.roundTripTime = Math.max(health.roundTripTime, positive(report.roundTripTime) ?? 0);
    health.jitter = Math.max(health.jitter, positive(report.jitter) ?? 0);
  }
  for (const id of samples.keys()) if (!seen.has(id)) samples.delete(id);
  return health;
}

export const callLinkIsCongested = ({ packetLoss, roundTripTime, jitter }: CallLinkHealth): boolean =>
  packetLoss >= 0.04 || roundTripTime >= 0.55 || jitter >= 0.045;

/**
 * The new limits for the video, or null when the present ones can stay. The quality drops at once, so that the sound
 * does not suffer. It rises slowly, after the connection has been good for a while (`allowRecovery`).
 */
export function videoQualityForBandwidth(
  available: number,
  current = MAX_VIDEO_BITRATE,
  health: CallLinkHealth & { allowRecovery: boolean },
): VideoEncodingLimits | null {
  const { packetLoss, roundTripTime, jitter, cpuLimited, allowRecovery } = health;
  const isSevere = packetLoss >= 0.12 || roundTripTime >= 1 || jitter >= 0.1;
  const isCongested = isSevere || callLinkIsCongested(health);
  const isEstimated = available > 0;
  if (!isEstimated && !isCongested && !cpuLimited && !allowRecovery) return null;

  const mayGrow = allowRecovery && !cpuLimited;
  let target = mayGrow ? MAX_VIDEO_BITRATE : current;
  if (isEstimated) target = clamp((available - SPEECH_SHARE) * 0.75, MIN_VIDEO_BITRATE, MAX_VIDEO_BITRATE);
  if (packetLoss >= 0.04 || jitter >= 0.045) {
    target = Math.min(target, Math.max(MIN_VIDEO_BITRATE, current * (isSevere ? 0.55 : 0.8)));
  } else if (isCongested) {
    target = Math.min(target, isSevere ? 350_000 : 700_000);
  }
  const maxBitrate = Math.round(Math.min(target, mayGrow ? current * 1.2 : current));
  return { maxBitrate, ...pictureFor(maxBitrate, cpuLimited) };
}

function pictureFor(bitrate: number, cpuLimited: boolean): Omit<VideoEncodingLimits, 'maxBitrate'> {
  if (bitrate < 120_000) return { maxFramerate: 8, scaleResolutionDownBy: 4 };
  if (bitrate < 350_000) return { maxFramerate: 15, scaleResolutionDownBy: 2 };
  if (cpuLimited) return { maxFramerate: 20, scaleResolutionDownBy: 2 };
  if (bitrate < 700_000) return { maxFramerate: 24, scaleResolutionDownBy: 1.5 };
  return { maxFramerate: 30, scaleResolutionDownBy: 1 };
}

const isCpuLimited = (reports: Report[]): boolean =>
  reports.some(
    ({ type, kind, qualityLimitationReason }) =>
      type === 'outbound-rtp' && kind === 'video' && qualityLimitationReason === 'cpu',
  );

/** The address pair in use. Some browsers do not name it. Then the nominated pair counts. */
function selectedPairs(reports: Report[]): Report[] {
  const selectedId = reports.findLast(({ type }) => type === 'transport')?.selectedCandidatePairId;
  return reports.filter(
    ({ id, type, state, nominated }) =>
      type === 'candidate-pair' && state === 'succeeded' && (selectedId ? id === selectedId : nominated),
  );
}

/** Computes the loss from packet counts, for browsers that do not report it. */
function lossSince(report: Report, samples: Map<string, PacketSample>): number {
  const { id, timestamp, packetsReceived: received, packetsLost: lost } = report;
  if (!Number.isFinite(received) || !Number.isFinite(lost)) return 0;
  const sample = { received: received ?? 0, lost: lost ?? 0, timestamp };
  const before = samples.get(id);
  samples.set(id, sample);
  if (!before || before.timestamp >= timestamp || before.received > sample.received) return 0;
  const lostSince = Math.max(0, sample.lost - before.lost);
  const all = sample.received - before.received + lostSince;
  return all > 0 ? lostSince / all : 0;
}

const positive = (value: number | undefined): number | undefined =>
  value !== undefined && Number.isFinite(value) ? Math.max(0, value) : undefined;

const clamp = (value: number, min: number, max: number): number => Math.min(max, Math.max(min, value));
